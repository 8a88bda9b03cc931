import { type FormErrors, useForm } from "@mantine/form";
import { readPageState, writePageState } from "../../common/typed/page-state";

interface Options<Values> {
  validate?(values: Values): FormErrors;
  /** The attributes of a field besides its value. */
  attributes?(field: string, error: string | undefined): object;
  /** Blanks for what must not lie in the browser's history. */
  secrets?: Partial<Values>;
}

/** A form whose values outlast a reload. */
export function usePageForm<Values extends object>(
  blank: Values,
  { validate, attributes, secrets }: Options<Values> = {},
) {
  const form = useForm<Values>({
    initialValues: { ...blank, ...readPageState<Values>("typed") },
    onValuesChange: (values) => writePageState("typed", { ...values, ...secrets }),
    validate,
    enhanceGetInputProps: ({ inputProps, field }) => attributes?.(String(field), inputProps.error),
  });
  return { ...form, empty: () => form.setValues(blank) };
}
