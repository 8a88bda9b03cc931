/*
 * Lists the customer segments beside a form that adds, renames and reactivates them. The form in
 * CustomerSegments is the shared state: a click on edit or add copies a segment into it, and its
 * customerGroupId tells the list which row is current. Saving and the status toggle each build a
 * question and hand it to save together with the request. A truthy result of saving empties the
 * form again.
 */
import { TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { IconSearch } from "@tabler/icons-react";
import { useState } from "react";
import { foldWords } from "../../../contract/fold-words";
import { asOperation } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { useService } from "../../common/request/use-service";
import { confirmation } from "../../common/screen/dialogs";
import { requestContext } from "../../common/signed-in/user";
import { text } from "../../common/texts/labels";
import { openInnerPage } from "../../frame/inner-page";
import { focusField, openRecord, RecordForm } from "../../parts/form/record-form";
import { DataGrid, rowActions, useInactiveFilter } from "../../parts/grid";
import { IconButton } from "../../parts/icon-button";
import { ListPage, Panel } from "../../parts/list-page";

const root = "restConfigurationWsUrl";
/**
 * The id 0 marks a segment that is not stored yet: onSaveCustomerSegment tests the id for truth to
 * choose between inserting and changing. The cast on active keeps the Segment type open for "N",
 * which a plain "Y" would not allow for.
 */
const blank = { customerGroupId: 0, customerGroupName: "", active: "Y" as "Y" | "N" };
type Segment = typeof blank;

const question = (id: string, verb: string, name: string) =>
  confirmation(`Do you want to ${verb} customer segment ${name} ?`, id);
/**
 * Returns the message for a name that is blank or reads "null" once trimmed, so " null " is
 * refused too. For other names it returns null, which the form takes as valid.
 */
const validateData = (name: string) =>
  ["", "null"].includes(name.trim()) ? "Please enter customer segment." : null;

/** Rules find a segment by its name, also in other capitals or without its accents. */
const isOtherName = (name: string, earlier: string) => foldWords(name.trim()) !== foldWords(earlier);
/**
 * The earlier name is put into the text, because that is the name the rules still hold.
 */
const renameHint = (earlier: string) =>
  text(
    "segment_renamesRules",
    "Rules that name “{earlier}” will no longer find its customers. Please correct them.",
    { earlier },
  );

/** A saved segment is active, whatever it was when the form got it. */
function onSaveCustomerSegment(segment: Segment, before: Segment) {
  const { userId, clientId } = requestContext();
  // An inactive segment is activated by saving it, so the question has to say so in place of
  // "update".
  const change = before.active === "Y" ? "update" : "activate";
  const { customerGroupId: id, customerGroupName: name } = segment;
  const earlier = before.customerGroupName;
  // A new segment has id 0 and gets no hint. For a stored one, "Gold" changed to "gold" gives none
  // either, as both fold to the same words, while "Gold" changed to "Silver" does.
  const hint = id && isOtherName(name, earlier) ? renameHint(earlier) : undefined;
  const ask = { ...question("Confirm", id ? change : "insert new", name), hint };
  const customerGroup = { ...segment, active: "Y" as const };
  // The request carries the edited segment and, under loaded, the one the form was opened with.
  return save(
    root,
    "saveCustomerGroup",
    { userId, clientId, customerGroup, loaded: { customerGroup: before } },
    { ask, ...asOperation("onSaveCustomerSegment") },
  );
}

/**
 * The question names the status to come, but the request carries the present one: for an active
 * segment it asks about "deactivate" and sends "Y". Whoever changes one of the two must keep this
 * difference.
 */
function onActivateInactivate({ customerGroupId, customerGroupName, active }: Segment) {
  const { userId, clientId } = requestContext();
  const ask = question("Confirm_msg", active === "Y" ? "deactivate" : "activate", customerGroupName);
  return save(
    root,
    "statusUpdateCustomerGroup",
    { userId, clientId, customerGroupId, active },
    { ask, ...asOperation("statusUpdateCustomerGroup") },
  );
}

function SegmentList({ current, onEdit }: { current: number; onEdit(segment: Segment): void }) {
  const [showsSearch, setShowsSearch] = useState(false);
  // The request does not depend on the checkbox. Which rows appear is decided afterwards by
  // inactive.isShown, applied to the answer in the grid's rows.
  const list = useService(
    root,
    "getCustomerGroupList",
    { userId: -1, clientId: requestContext().clientId, projectId: -1, active: "-1" },
    asOperation("getCustomerGroupList"),
  );
  const inactive = useInactiveFilter({
    id: "isActiveCustomerSegment",
    label: "Show Inactive Customer Segment",
    onChange: list.reload,
  });
  // This button stands in the header of the actions column and toggles the search field. While
  // showsSearch is false the grid gets false in place of the search settings.
  const searchButton = (
    <IconButton
      icon={IconSearch}
      label="Search Customer Segment"
      aria-expanded={showsSearch}
      onClick={() => setShowsSearch(!showsSearch)}
    />
  );
  return (
    <Panel id="divGridData">
      <DataGrid
        label="Customer Segment"
        query={list}
        rows={(answer) => answer.customerGroup.filter(inactive.isShown)}
        toolbar={inactive.checkbox}
        rowKey={(row) => row.customerGroupId}
        current={current}
        pageSize={6}
        search={showsSearch && { id: "searchTextBox", hasButton: true }}
        texts={{ search: "Search Customer Segment", empty: "No Records Found", noMatch: "No Records Found" }}
        columns={[
          { header: "Customer Segment", value: (row) => row.customerGroupName },
          rowActions<Segment>({
            header: searchButton,
            name: (row) => row.customerGroupName,
            edit: onEdit,
            toggle: { isActive: (row) => row.active === "Y", onClick: onActivateInactivate },
          }),
        ]}
      />
    </Panel>
  );
}

function CustomerSegments() {
  // The blank segment serves as the initial value, as the record behind "Add" and as the state
  // after a reset, so these three cannot drift apart.
  const form = useForm({ initialValues: blank, validate: { customerGroupName: validateData } });
  // The record goes into the form before the focus moves to the name field. The id given here must
  // match that of the TextInput below.
  const edit = (segment: Segment) => {
    openRecord(form, segment);
    focusField("customerSegmentName");
  };
  const clear = () => openRecord(form, blank);
  // When onSaveCustomerSegment resolves to something falsy, the form keeps what was typed.
  const store = async (segment: Segment, before: Segment) => {
    if (await onSaveCustomerSegment(segment, before)) clear();
  };
  return (
    <ListPage
      title="Customer Segment"
      breadcrumb={["Orvix", "Customer Segment"]}
      add={{ label: "Add New Customer Segment", onClick: () => edit(blank) }}
      split
    >
      <SegmentList current={form.values.customerGroupId} onEdit={edit} />
      <Panel title="Customer Segment Details">
        <RecordForm
          form={form}
          onSave={store}
          onCancel={clear}
          saveLabel="Upload"
          cancelLabel="Reset"
          faultInDialog
        >
          <TextInput
            id="customerSegmentName"
            label="Customer Segment"
            required
            maxLength={200}
            {...form.getInputProps("customerGroupName")}
          />
        </RecordForm>
      </Panel>
    </ListPage>
  );
}

openInnerPage(<CustomerSegments />, "Orvix - Customer Segment");
