/*
 * Registers a model or changes a stored one through a single form. `ModelForm` loads the managers
 * to choose from, and on saving `addManager` turns the form's values into a record with `modelOf`
 * and sends it. The form state comes in as a prop shaped by `blank`, and `modelId` decides whether
 * the save counts as new or as a change.
 */
import { FileInput, NativeSelect, TextInput } from "@mantine/core";
import { isNotEmpty, type UseFormReturnType, useForm } from "@mantine/form";
import { asOperation, operationFailed } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { contextAsNumbers, contextAsTexts } from "../../../common/signed-in/user";
import { option } from "../../../parts/form/options";
import { RecordForm } from "../../../parts/form/record-form";
import { chosen, pleaseSelect, root, select } from "../common";

/**
 * "-1" stands for nothing chosen in both selects, null for no file. Cancelling writes these same
 * values back.
 */
export const blank = {
  managerId: "-1",
  lang: "-1",
  modelName: "",
  modelFile: null as File | null,
  supportingFile: null as File | null,
  modelDescription: "",
};
const languages = [select, option("Python"), option("R"), option("Php", "PHP"), option("Perl")];

/**
 * `isNotEmpty` trims text before it looks, so a name of spaces fails here and the `trim` in
 * `modelOf` cannot leave an empty name.
 */
export const useModelForm = () =>
  useForm({
    initialValues: blank,
    validate: {
      managerId: chosen("Please Select manager."),
      lang: chosen("Please Select Language."),
      modelName: isNotEmpty("Please Eneter Model name."),
      modelFile: (file) => (file ? null : "Please Select model file."),
      modelDescription: isNotEmpty("Please Select Model Description."),
    },
  });

/**
 * The new and the earlier values both go through here, so the two records have the same shape and
 * can be compared field by field. Without a file the file name becomes "".
 */
function modelOf(modelId: number, values: typeof blank) {
  const { userId, clientId } = contextAsTexts();
  return {
    modelId,
    managerId: values.managerId,
    managerName: "",
    modelName: values.modelName.trim(),
    modelFilePath: "",
    modelFileName: values.modelFile?.name.trim() ?? "",
    srcPath: "",
    targetPath: "",
    lang: values.lang,
    active: "Y" as const,
    modelDescription: values.modelDescription.trim(),
    userId,
    clientId,
  };
}

function addManager(modelId: number, values: typeof blank, before: typeof blank) {
  const model = modelOf(modelId, values);
  // Id 0 is falsy, so a new model has no earlier record and `loaded` is undefined. With id 12 it
  // holds the earlier values under the same id 12.
  const loaded = modelId ? { model: modelOf(modelId, before) } : undefined;
  const texts = {
    failure: operationFailed(),
    100: "Record has been saved successfull",
    refused: "Record isn't save Successfully.",
  };
  return save(root, "saveOrUpdate", { ...contextAsNumbers(), model, loaded }, { texts });
}

interface Props {
  form: UseFormReturnType<typeof blank>;
  /** 0 registers a new model. */
  modelId: number;
  onSaved(modelId: number): void;
}

export function ModelForm({ form, modelId, onSaved }: Props) {
  const body = { ...contextAsTexts(), userId: "-1", mode: "2" };
  // Until the managers arrive the select offers only its prompt. A loading error is shown at that
  // select in place of its validation error.
  const modules = useService("restAdminWsUrl", "loadManagers", body, asOperation());
  const managers = modules.data?.managers.map((one) => option(one.managerId, one.managerName)) ?? [];
  const onSave = async (values: typeof blank, before: typeof blank) => {
    const answer = await addManager(modelId, values, before);
    // Runs only when the save gave an answer, so a failed one leaves the parent's model id alone.
    if (answer) onSaved(answer.updateRecordCount);
    return answer;
  };
  return (
    // The model stays open, so its next save is still compared with what is stored.
    <RecordForm form={form} onSave={onSave} onCancel={() => form.setValues(blank)} columns faultInDialog>
      <NativeSelect
        id="managerId"
        label="Manager"
        required
        data={[pleaseSelect, ...managers]}
        {...form.getInputProps("managerId")}
        error={modules.error ?? form.errors.managerId}
      />
      <NativeSelect label="Language" required data={languages} {...form.getInputProps("lang")} />
      <TextInput label="Model Name" required maxLength={200} {...form.getInputProps("modelName")} />
      <FileInput
        label="Model File"
        required
        placeholder="Choose a file"
        {...form.getInputProps("modelFile")}
      />
      <FileInput
        label="Model Supporting File"
        placeholder="Choose a file"
        {...form.getInputProps("supportingFile")}
      />
      <TextInput
        label="Model Description"
        required
        maxLength={2000}
        {...form.getInputProps("modelDescription")}
      />
    </RecordForm>
  );
}
