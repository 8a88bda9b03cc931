/*
 * Lists the custom models and holds the form that creates or changes one, with a dialog for
 * downloading a model's test result. The page keeps the id of the model being worked on outside
 * the form, where 0 stands for a new one. ModelForm reports an id through onSaved, and the next
 * save then applies to that model until the button above the list resets it. The dialog depends on
 * a separate state and leaves the form untouched.
 */
import { IconDownload } from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import { asOperation, operationFailed } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { confirmation } from "../../../common/screen/dialogs";
import { contextAsTexts } from "../../../common/signed-in/user";
import { openInnerPage } from "../../../frame/inner-page";
import { namedByMenu } from "../../../frame/side-menu-entries";
import { DialogFrame } from "../../../parts/dialog-frame";
import { focusField, openRecord } from "../../../parts/form/record-form";
import { rowActions, type SearchedColumn } from "../../../parts/grid";
import { IconButton } from "../../../parts/icon-button";
import { ListPage, Panel } from "../../../parts/list-page";
import { Note } from "../../../parts/note";
import { isActive, type RowOf, root, SearchableList, statusVerb } from "../common";
import { CurrentId } from "./current-id";
import { blank, ModelForm, useModelForm } from "./model-form";
import { ModelTestForm } from "./model-test";

type Model = RowOf<typeof root, "loadManagers", "modelLists">;

const labels = {
  grid: "Custom Model List",
  showInactive: "Show Inactive Custom Model",
  search: "Search Custom Model",
};
const columns: SearchedColumn<Model>[] = [
  { header: "Manager", value: (model) => model.managerName, minWidth: 70, stays: false },
  { header: "Model Name", value: (model) => model.modelName, minWidth: 90, stays: true },
  { header: "Language", value: (model) => model.lang },
  {
    header: "Created On",
    value: (model) => model.createdOn,
    // Sorts by time instead of by the text shown: as text, "12/31/2023" would come after
    // "01/01/2024", though it is the earlier day.
    sortValue: (model) => Date.parse(model.createdOn),
  },
  { header: "Model File Name", value: (model) => model.modelFileName },
];

/**
 * Sends the state the model should get, so an active model sends "N" and an inactive one "Y". The
 * question and the success message are both chosen from the row as it was before the change.
 */
const changeStatus = (model: Model) =>
  save(
    root,
    "activeDeactive",
    { ...contextAsTexts(), modelId: String(model.modelId), activeStatusValue: isActive(model) ? "N" : "Y" },
    {
      ask: confirmation(`Do you want to ${statusVerb(model)} the '${model.modelName}'`),
      texts: {
        failure: operationFailed("getActions"),
        100: isActive(model)
          ? "Record inactivated has been saved successfull"
          : "Record activated successfully.",
        refused: "Record isnot activated successfully.",
      },
    },
  );

/**
 * SearchableList supplies the header, which is the button that opens the search; the page supplies
 * onDownload. The button itself fetches nothing: it picks the model for the dialog.
 */
const actionColumn = (header: ReactNode, onDownload: (model: Model) => void) =>
  rowActions<Model>({
    header,
    name: (model) => model.modelName,
    more: (model) => (
      <IconButton
        icon={IconDownload}
        label="Download Result"
        subject={model.modelName}
        onClick={() => onDownload(model)}
      />
    ),
    toggle: { isActive, onClick: changeStatus },
  });

function CustomModels() {
  const list = useService(root, "loadManagers", { ...contextAsTexts(), managerId: "-1" }, asOperation());
  const form = useModelForm();
  // A nonzero id comes only from onSaved, as the rows offer no edit button here. It marks the row
  // in the grid and tells ModelForm which model to save.
  const [modelId, setModelId] = useState(0);
  // Both the open flag of the dialog and its content come from this one state. Closing it unmounts
  // the test form, so the next model starts with a new one.
  const [tested, setTested] = useState<Model>();
  // Found only once the list contains the saved model; until then the note about what the next
  // save changes is left out.
  const current = list.data?.modelLists.find((model) => model.modelId === modelId);
  // The form and the id have to be reset together. With the id left at 7, the emptied form would
  // still be saved as model 7 instead of as a new one.
  const clearData = () => {
    openRecord(form, blank);
    setModelId(0);
    focusField("managerId");
  };
  return (
    <ListPage {...namedByMenu("Models")} add={{ label: "Add New Custom Model", onClick: clearData }}>
      <Panel title="Custom Model List">
        <SearchableList
          query={list}
          rows={(answer) => answer.modelLists}
          rowKey={(model) => model.modelId}
          current={modelId}
          labels={labels}
          mode="some"
          searched={columns}
          moreColumns={(header) => [actionColumn(header, setTested)]}
        />
      </Panel>
      <Panel title="Custom Model Detail" actions={<CurrentId label="Model id" id={modelId} />}>
        {current && (
          <Note>
            Save now changes '{current.modelName}'. For another model, use the button above the list.
          </Note>
        )}
        <ModelForm form={form} modelId={modelId} onSaved={setModelId} />
      </Panel>
      <DialogFrame
        id="modelTest"
        title="Download Model Test Result"
        opened={Boolean(tested)}
        onClose={() => setTested(undefined)}
      >
        {tested && <ModelTestForm modelId={tested.modelId} />}
      </DialogFrame>
    </ListPage>
  );
}

openInnerPage(<CustomModels />, "Orvix - Custom Model");
