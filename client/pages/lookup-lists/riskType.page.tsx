import { Checkbox, TextInput } from "@mantine/core";
import { isNotEmpty, useForm } from "@mantine/form";
import { IconPlus } from "@tabler/icons-react";
import { useState } from "react";
import { operationFailed } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { useService } from "../../common/request/use-service";
import { requestContext } from "../../common/user";
import { openInnerPage } from "../../frame/inner-page";
import { focusField, RecordForm } from "../../parts/form/record-form";
import { DataGrid, rowActions } from "../../parts/grid";
import { IconButton } from "../../parts/icon-button";
import { ListPage, Panel } from "../../parts/list-page";

const root = "restConfigurationWsUrl";
const blank = { id: 0, name: "" };
type RiskType = typeof blank & { active: "Y" | "N" };

const question = (verb: string, name: string) => ({
  title: "Confirm Message",
  message: `Do you want to ${verb} risk type ${name} ?`,
});

function RiskTypes() {
  const { userId, clientId } = requestContext();
  const [showsInactive, setShowsInactive] = useState(false);
  const list = useService(
    root,
    "getRiskTypeList",
    { userId: -1, clientId, projectId: -1, active: "-1" },
    { texts: { failure: operationFailed("getRiskTypesList") } },
  );
  const form = useForm({ initialValues: blank, validate: { name: isNotEmpty("Please enter risk type.") } });
  const edit = ({ id, name }: typeof blank) => {
    form.setValues({ id, name });
    focusField("riskTypeName");
  };
  const store = async ({ id, name }: typeof blank) => {
    const ask = question(id ? "update" : "insert new", name);
    const texts = { failure: operationFailed("onSaveRiskTypes") };
    if (
      await save(
        root,
        "saveRiskType",
        { userId, clientId, riskType: { id, name, active: "Y" } },
        { ask, texts },
      )
    )
      form.setFieldValue("id", 0);
  };
  const toggle = ({ id, name, active }: RiskType) =>
    save(
      root,
      "statusUpdateRiskType",
      { userId, clientId, riskTypeId: id, active },
      {
        ask: question(active === "Y" ? "deactivate" : "activate", name),
        texts: { failure: operationFailed("statusChangeRiskType") },
      },
    );

  return (
    <ListPage title="Risk Type" breadcrumb={["Orvix", "Risk Type"]} split>
      <Panel
        title="Type List"
        actions={
          <Checkbox
            id="isActiveRisk"
            label="Show Inactive Type"
            checked={showsInactive}
            onChange={() => setShowsInactive(!showsInactive)}
          />
        }
      >
        <DataGrid
          label="Type List"
          query={list}
          rows={(answer) => answer.riskTypes.filter((row) => showsInactive || row.active === "Y")}
          rowKey={(row) => row.id}
          current={form.values.id}
          pageSize={5}
          search={{ hasButton: true }}
          texts={{ search: "Search Risk Type" }}
          columns={[
            { header: "Name", value: (row) => row.name },
            rowActions<RiskType>({
              header: <IconButton icon={IconPlus} label="Add New Risk Type" onClick={() => edit(blank)} />,
              name: (row) => row.name,
              edit,
              toggle: { isActive: (row) => row.active === "Y", onClick: toggle },
            }),
          ]}
        />
      </Panel>
      <Panel title="Type Details">
        <RecordForm form={form} onSave={store} onCancel={form.reset} faultInDialog>
          <TextInput id="riskTypeName" label="Type Name" withAsterisk {...form.getInputProps("name")} />
        </RecordForm>
      </Panel>
    </ListPage>
  );
}

openInnerPage(<RiskTypes />, "Orvix - Type");
