/*
 * Assigns a model to a project of a client. The caller creates the form with useAssignmentForm and
 * passes it in, so code outside this component can put a record into it. Three queries fill the
 * drop-downs, each failing on its own, and the description of the chosen model is shown beside
 * them. A successful save or a cancel returns the form to the blank record.
 */
import { Input, NativeSelect } from "@mantine/core";
import { type UseFormReturnType, useForm } from "@mantine/form";
import { asOperation, operationFailed, timedOut } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { type Query, useService } from "../../../common/request/use-service";
import { contextAsNumbers, contextAsTexts } from "../../../common/signed-in/user";
import type { Option } from "../../../parts/form/options";
import { clientOptions, option, projectOptions } from "../../../parts/form/options";
import { openRecord, RecordForm } from "../../../parts/form/record-form";
import { Note } from "../../../parts/note";
import { chosen, root, select } from "../common";

/**
 * The "-1" values match the first entry of each drop-down, and the validators refuse them, so a
 * save needs all three choices.
 */
export const blank = { modelDetailId: 0, clientId: "-1", projectId: "-1", modelId: "-1" };

export const useAssignmentForm = () =>
  useForm({
    initialValues: blank,
    validate: {
      clientId: chosen("Please Select Client."),
      projectId: chosen("Please Select Project."),
      modelId: chosen("Please Select Model."),
    },
  });

export function AssignmentForm({ form }: { form: UseFormReturnType<typeof blank> }) {
  const context = contextAsNumbers();
  const projects = useService("restAdminWsUrl", "loadProjects", context, {
    texts: { failure: timedOut },
  });
  const clients = useService("restAdminWsUrl", "loadClients", context, asOperation("getClient"));
  const models = useService(
    root,
    "getModelList",
    { ...contextAsTexts(), active: "-1" },
    asOperation("getModel"),
  );
  // The description comes from the model list already loaded, with no further request. The select
  // yields text, so model 7 is matched as "7"; with no match a dash is shown.
  const model = models.data?.modelLists.find(({ modelId }) => String(modelId) === form.values.modelId);
  // Joins the form's binding with the state of the query that fills the list. The order matters:
  // error comes after the spread, so a failed load shows its message in the box ahead of a
  // validation message. Until entries arrive, the box offers just the unchosen entry.
  const dropDown = (name: keyof typeof blank, { error }: Query<unknown>, entries: Option[] = []) => ({
    ...form.getInputProps(name),
    id: name,
    required: true,
    data: [select, ...entries],
    error: error ?? form.errors[name],
  });
  // The ids go out as the form holds them, as text, together with the numeric user id and the
  // earlier values under loaded. The form is cleared only if save reports success, so a refused
  // assignment stays on screen to be corrected.
  const customModelAssignDetails = async (values: typeof blank, loaded: typeof blank) => {
    const texts = {
      failure: operationFailed("customModelAssignDetails"),
      100: "Model assigned successfully.",
      404: "Models can only be assigned to the projects of your own organisation.",
    };
    const body = { ...values, userId: context.userId, loaded };
    if (await save(root, "saveModelDetail", body, { texts })) openRecord(form, blank);
  };
  return (
    <RecordForm
      form={form}
      onSave={customModelAssignDetails}
      onCancel={() => openRecord(form, blank)}
      saveLabel="Assign"
      columns
      faultInDialog
    >
      <NativeSelect label="Client" {...dropDown("clientId", clients, clientOptions(clients.data?.clients))} />
      <NativeSelect
        label="Project"
        {...dropDown("projectId", projects, projectOptions(projects.data?.projects))}
      />
      <NativeSelect
        label="Model"
        {...dropDown(
          "modelId",
          models,
          models.data?.modelLists.map((one) => option(one.modelId, one.modelName)),
        )}
      />
      <Input.Wrapper label="Model Description" labelElement="div">
        <Note>{model?.modelDescription ?? "–"}</Note>
      </Input.Wrapper>
    </RecordForm>
  );
}
