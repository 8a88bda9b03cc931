/*
 * Edits an escalation method, which is a name and an ordered list of steps, and saves it after a
 * confirmation. The form object belongs to the caller, so another part of the page can load a
 * method into it. Steps live in the form as an array of string fields, and sentMethod turns them
 * into comma-separated columns just before saving. After a successful save or a cancel, the form
 * is filled with a blank method, ready for the next one.
 */
import { Button, NativeSelect, TextInput, VisuallyHidden } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { IconTrash } from "@tabler/icons-react";
import { maxEscalationSteps } from "../../../../contract/notices/constants";
import { asOperation } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { confirmation } from "../../../common/screen/dialogs";
import { contextAsNumbers } from "../../../common/signed-in/user";
import type { Option } from "../../../parts/form/options";
import { toOptions } from "../../../parts/form/options";
import { openRecord, RecordForm } from "../../../parts/form/record-form";
import { IconButton } from "../../../parts/icon-button";
import { QueryError } from "../../../parts/not-loaded";
import classes from "../notices.module.css";

/** No field shows the days. */
type Step = Record<"method" | "order" | "maxAttempts" | "intervalDays", string>;
export interface Method {
  /** 0 for a new method. */
  id: number;
  name: string;
  /**
   * A step is known by its position alone; it has no id of its own.
   */
  steps: Step[];
  active: "Y" | "N";
}

const root = "restConfigurationWsUrl";
/**
 * The days have no field, so the "0" set here is what a new step sends.
 */
const blankStep = (): Step => ({ method: "1", order: "", maxAttempts: "", intervalDays: "0" });
/**
 * A function and not a constant, so that each blank method gets its own steps array. It starts
 * with one step, so the table has a row to fill in.
 */
export const blankMethod = (): Method => ({ id: 0, name: "", steps: [blankStep()], active: "Y" });

function sentMethod({ id, name, steps, active }: Method) {
  // Collects one field of all steps into one string. Steps with attempts 3 and 5 give "3,5", and
  // an empty second field gives "3,", so the nth place in each string belongs to the nth step.
  const joined = (field: keyof Step) => steps.map((step) => step[field]).join(",");
  const escalationDetail = {
    contactMethodName: joined("method"),
    order: joined("order"),
    maxAttempts: joined("maxAttempts"),
    intervalDays: joined("intervalDays"),
  };
  return { escalationHeader: { headerId: id, headerName: name, active }, escalationDetail };
}

/**
 * The question needs both versions: the name is the one just typed, while update or activate
 * depends on the state before editing. An id of 0 asks about inserting instead.
 */
function onSaveEscalation(method: Method, before: Method) {
  const { userId, clientId } = contextAsNumbers();
  const { id, name } = method;
  // A saved method is active, whatever it was when the form got it.
  const change = before.active === "Y" ? "update" : "activate";
  const ask = confirmation(
    `Do you want to ${id ? change : "insert new"} escalation method ${name} ?`,
    "Confirm",
  );
  // Sends the method as active, and for a saved one also its state before editing, in the same
  // shape. A new method has no such state, so loaded is undefined.
  const sent = { ...sentMethod({ ...method, active: "Y" }), loaded: id ? sentMethod(before) : undefined };
  return save(
    root,
    "saveEscalationDetail",
    { userId, clientId, ...sent },
    { ask, ...asOperation("onSaveEscalation") },
  );
}

function StepRow({
  form,
  index: i,
  methods,
}: {
  form: UseFormReturnType<Method>;
  index: number;
  methods?: Option[];
}) {
  // Binds an input to its step by position. Ids count from 0 and spoken labels from 1, so the
  // first row has contactMethodList0 and "Contact Method 1".
  const field = (name: keyof Step, id: string, label: string) => ({
    id: `${id}${i}`,
    "aria-label": `${label} ${i + 1}`,
    ...form.getInputProps(`steps.${i}.${name}`),
  });
  return (
    <tr id={`newRow${i}`}>
      <td>
        <NativeSelect data={methods} {...field("method", "contactMethodList", "Contact Method")} />
      </td>
      <td>
        <TextInput
          inputMode="numeric"
          maxLength={20}
          {...field("order", "escalationOrder", "Escalation Order")}
        />
      </td>
      <td>
        <TextInput
          inputMode="numeric"
          maxLength={20}
          {...field("maxAttempts", "maxAttempts", "Max Attempts")}
        />
      </td>
      <td>
        <IconButton
          icon={IconTrash}
          label="Delete"
          subject={`step ${i + 1}`}
          onClick={({ currentTarget }) => {
            // The last row takes its button with it; the others move up.
            const before = currentTarget.closest("tr")?.previousElementSibling?.querySelector("button");
            // Rows are keyed by index, so React always drops the last one. Of three rows, deleting
            // the second keeps its button, which now serves the former third step, and focus can
            // stay. Deleting the third would lose focus, so it moves to the second row's button
            // first, or to the name field if there is no row above.
            if (i === form.values.steps.length - 1)
              (before ?? document.getElementById("escalationName"))?.focus();
            form.removeListItem("steps", i);
          }}
        />
      </td>
    </tr>
  );
}

const StepTable = ({ form, methods }: { form: UseFormReturnType<Method>; methods?: Option[] }) => (
  <table className={classes.rows}>
    <thead>
      <tr>
        <th>Contact Method</th>
        <th>Escalation Order</th>
        <th>Max Attempts</th>
        <th>
          <VisuallyHidden>Delete</VisuallyHidden>
        </th>
      </tr>
    </thead>
    <tbody>
      {form.values.steps.map((_, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a step is its position, and its fields are controlled.
        <StepRow key={i} form={form} index={i} methods={methods} />
      ))}
    </tbody>
  </table>
);

/**
 * The caller creates the form, so its initial values and validation are not set here.
 */
export function EscalationForm({ form }: { form: UseFormReturnType<Method> }) {
  const body = { userId: -1, clientId: contextAsNumbers().clientId, projectId: -1 };
  const methods = useService(root, "getContactMethodList", body, asOperation("getContactMethodList"));
  // The id is the value that a step stores as its method, and the code is the text shown.
  const choices = toOptions(methods.data?.contactMethods, ({ methodId, methodCode }) => [
    methodId,
    methodCode,
  ]);
  const { steps } = form.values;
  // Serves both cancel and a successful save; if saving yields nothing truthy, the typed values
  // stay.
  const clear = () => openRecord(form, blankMethod());

  return (
    <RecordForm
      form={form}
      onSave={async (values, before) => (await onSaveEscalation(values, before)) && clear()}
      onCancel={clear}
      faultInDialog
      buttons={
        <Button
          variant="light"
          disabled={steps.length >= maxEscalationSteps}
          onClick={() => form.insertListItem("steps", blankStep())}
        >
          Add
        </Button>
      }
    >
      <TextInput
        id="escalationName"
        label="Escalation Method"
        required
        maxLength={200}
        {...form.getInputProps("name")}
      />
      <StepTable form={form} methods={choices} />
      <QueryError of={methods} />
    </RecordForm>
  );
}
