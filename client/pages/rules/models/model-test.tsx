/*
 * Uploads one test file for the model given by `modelId` and shows the status text that comes
 * back. The form checks the file with `fileFault`, `processModelTestFile` encodes and sends it,
 * and a failure on the way passes through `dropFile` before it reaches the form.
 */
import { FileInput, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { asOperation } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { onShowMsgDialog } from "../../../common/screen/dialogs";
import { contextAsTexts } from "../../../common/signed-in/user";
import { asBase64, isTooLarge } from "../../../parts/encode-attachment";
import { RecordForm } from "../../../parts/form/record-form";
import { root } from "../common";

function fileFault(file: File | null) {
  if (!file) return "Please select file to upload";
  return isTooLarge(file.size) ? "The file is larger than 10 MB." : null;
}

/**
 * The file is encoded before `save` is called, so one that cannot be read rejects without a
 * request being made. The status is shown only when there is an answer.
 */
async function processModelTestFile(modelId: number, file: File) {
  const body = {
    ...contextAsTexts(),
    byteData: await asBase64(file),
    fileName: file.name,
    modelId: String(modelId),
  };
  const answer = await save(root, "uploadModelRelatedFiles", body, { ...asOperation(), reload: false });
  if (answer) await onShowMsgDialog(answer.fileUploadStatus);
}

export function ModelTestForm({ modelId }: { modelId: number }) {
  const form = useForm({
    initialValues: { file: null as File | null, email: "" },
    validate: { file: fileFault, email: (typed) => (typed ? null : "Please enter notification email") },
  });
  // Choosing an unreadable file again counts as a change only once the field is empty.
  const dropFile = (error: unknown) => {
    // Only the file is cleared. The error is thrown again so that `RecordForm` still learns of the
    // failure.
    form.setFieldValue("file", null);
    throw error;
  };
  return (
    <RecordForm
      form={form}
      onSave={({ file }) => file && processModelTestFile(modelId, file).catch(dropFile)}
      saveLabel="Process"
      faultInDialog
    >
      <FileInput
        label="Model Test File"
        required
        placeholder="Choose a file"
        {...form.getInputProps("file")}
      />
      <TextInput label="Email" required inputMode="email" {...form.getInputProps("email")} />
    </RecordForm>
  );
}
