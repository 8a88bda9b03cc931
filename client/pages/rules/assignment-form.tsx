import { Input, NativeSelect } from "@mantine/core";
import { type UseFormReturnType, useForm } from "@mantine/form";
import { failing } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { type Query, useService } from "../../common/request/use-service";
import { contextAsNumbers } from "../../common/user";
import type { Choice } from "../../parts/form/multi-choice";
import { RecordForm } from "../../parts/form/record-form";
import { chosen, option, root, ruleContext, select } from "./common";
import classes from "./rules.module.css";

const blank = { modelDetailId: 0, clientId: "-1", projectId: "-1", modelId: "-1" };
const projectsFailed = "Your session has timed out OR Something went wrong please login again";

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
  const { userId, clientId, projectId } = contextAsNumbers();
  const context = { userId, clientId, projectId };
  const projects = useService("restAdminWsUrl", "loadProjects", context, {
    texts: { failure: projectsFailed },
  });
  const clients = useService("restAdminWsUrl", "loadClients", context, { texts: failing("getClient") });
  const models = useService(
    root,
    "getModelList",
    { ...ruleContext(), active: "-1" },
    { texts: failing("getModel") },
  );
  const model = models.data?.modelLists.find(({ modelId }) => String(modelId) === form.values.modelId);
  const dropDown = (name: keyof typeof blank, { error }: Query<unknown>, entries: Choice[] = []) => ({
    ...form.getInputProps(name),
    id: name,
    withAsterisk: true,
    data: [select, ...entries],
    error: error ?? form.errors[name],
  });
  const customModelAssignDetails = async (values: typeof blank) => {
    const texts = {
      ...failing("customModelAssignDetails"),
      100: "Model assigned successfully.",
      404: "Models can only be assigned to the projects of your own organisation.",
    };
    if (await save(root, "saveModelDetail", { ...values, userId }, { texts })) form.reset();
  };
  return (
    <RecordForm
      form={form}
      onSave={customModelAssignDetails}
      onCancel={form.reset}
      saveLabel="Assign"
      columns
      faultInDialog
    >
      <NativeSelect
        label="Client"
        {...dropDown(
          "clientId",
          clients,
          clients.data?.clients.map((one) => option(one.clientId, one.clientName)),
        )}
      />
      <NativeSelect
        label="Project"
        {...dropDown(
          "projectId",
          projects,
          projects.data?.projects.map((one) => option(one.projectId, one.projectName)),
        )}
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
        <p className={classes.note}>{model?.modelDescription ?? "–"}</p>
      </Input.Wrapper>
    </RecordForm>
  );
}
