/*
 * Lists the alerts of the current company and lets the user search, add, edit and switch them on
 * or off. The service decides whether inactive alerts are included, while the search keys filter
 * the loaded rows in the browser. A single state value, edited, drives the dialog: a row or the
 * add button fills it, and closing clears it. Status changes bypass that form and go straight to
 * the service after a confirmation. Loading the module opens the page.
 */
import { TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { IconRefresh, IconSearch } from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import type { ListedAlert } from "../../../../contract/notices";
import { trackOutcome } from "../../../common/analytics";
import { timedOut } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { confirmation } from "../../../common/screen/dialogs";
import { contextAsNumbers, ownProjectsRequest, requestContext } from "../../../common/signed-in/user";
import { shownDay } from "../../../common/texts/days";
import { text, textUnlessEnglish, withColon } from "../../../common/texts/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { DialogFrame } from "../../../parts/dialog-frame";
import { DateField } from "../../../parts/form/date-field";
import { type Column, DataGrid, rowActions, useInactiveFilter } from "../../../parts/grid";
import { IconButton } from "../../../parts/icon-button";
import { ListPage, Panel } from "../../../parts/list-page";
import classes from "../notices.module.css";
import { AlertForm, type EditedAlert } from "./alert-form";
import { matcher, root } from "./alerts";

const title = text("default_holidaynoticelists", "Alerts");

/**
 * Switches an alert to the opposite state. The question follows the present state: Y asks about
 * deactivating and sends N, and any other value asks about activating and sends Y.
 */
function statusChangeHolidayMessage({ holidayId, active }: ListedAlert) {
  const { userId, clientId } = contextAsNumbers();
  const message =
    active === "Y"
      ? text(
          "default_doyouwanttodeactivatemessage",
          "Do you want to deactivate message. Once done, this alert will no longer appear in the Alert List",
        )
      : text("default_doyouwanttoactivatemessage", "Do you want to activate message?");
  // Only the id and the new flag are sent, so the text and days of the alert play no part here. A
  // 204 tells that the date range is already taken.
  return save(
    root,
    "changeStatus",
    { userId, clientId, holidayMessage: { holidayId, active: active === "Y" ? "N" : "Y" } },
    {
      ask: confirmation(message, "Confirm_msg"),
      texts: {
        204: text("userlist_daterangealreadyexists", "Selected date range already exists."),
        failure: "Something went wrong or server side issue",
      },
      onSettled: trackOutcome("alertPageChangeStatus"),
    },
  );
}

/**
 * Each data cell becomes a button that hands its row to edit, the same callback that the row
 * actions get.
 */
function columnsOf(edit: (row: ListedAlert) => void): Column<ListedAlert>[] {
  // For the pointer. Keys have the pencil.
  const opensForm = (
    header: string,
    shown: (row: ListedAlert) => ReactNode,
    layout: Partial<Column<ListedAlert>>,
  ) => ({
    header,
    ...layout,
    // Left out of the tab order: with several such buttons in a row, keyboard users would
    // otherwise stop at each of them for one and the same action.
    cell: (row: ListedAlert) => (
      <button
        type="button"
        tabIndex={-1}
        title={text("default_edit", "Edit")}
        className={classes.cellButton}
        onClick={() => edit(row)}
      >
        {shown(row)}
      </button>
    ),
  });
  // Both day columns may fold away, as stays is false; the message column stays and so carries the
  // end date.
  const day = { narrow: true, minWidth: 110, stays: false };
  // Used as the column header and again inside the message cell, so that the folded copy bears the
  // same words.
  const endDate = text("default_enddate", "End Date");
  const endDay = (row: ListedAlert) => (
    <span className={classes.endDate}>{shownDay(row.holidayEndDate)}</span>
  );
  // Where the column of the end date folds away, an alert that is over would look active.
  const messageAndEnd = (row: ListedAlert) => (
    <>
      {row.message}
      <small className={classes.foldedEnd}>
        {withColon(endDate)} {shownDay(row.holidayEndDate)}
      </small>
    </>
  );
  return [
    opensForm(text("default_startdate", "Start Date"), (row) => shownDay(row.holidayStartDate), day),
    opensForm(endDate, endDay, day),
    opensForm(text("default_project", "Company"), (row) => row.projectName, { minWidth: 160 }),
    opensForm(text("default_message", "Message"), messageAndEnd, { stays: true, minWidth: 200 }),
    rowActions<ListedAlert>({
      // Alerts have no title, so the start day names the row for its actions.
      name: (row) => shownDay(row.holidayStartDate),
      edit,
      toggle: {
        isActive: (row) => row.active === "Y",
        onClick: statusChangeHolidayMessage,
        labels: [
          textUnlessEnglish("default_active", "Active"),
          textUnlessEnglish("default_inactive", "InActive"),
        ],
      },
    }),
  ];
}

/**
 * The search fields have no visible label, so one text serves as the placeholder and as the
 * accessible name.
 */
const named = (name: string) => ({ "aria-label": name, placeholder: name });

/**
 * Typing alone filters nothing; the keys reach the page only on submit, by Enter or the search
 * button. The refresh button reloads the whole page, which also drops the keys and the inactive
 * filter's current state in memory.
 */
function SearchRow({ onSearch }: { onSearch(keys: string[]): void }) {
  const form = useForm({ initialValues: { start: "", end: "", message: "" } });
  // The three values become a plain list of keys. The matcher does not know which field a key came
  // from, so a day entered as the start also finds alerts that end on it.
  const search = form.onSubmit(({ start, end, message }) => onSearch([start, end, message]));
  return (
    <form className={classes.searchRow} onSubmit={search}>
      <DateField
        {...named(textUnlessEnglish("default_startdate", "Start Date"))}
        clearable
        {...form.getInputProps("start")}
      />
      <DateField
        {...named(textUnlessEnglish("default_enddate", "End Date"))}
        clearable
        {...form.getInputProps("end")}
      />
      <TextInput
        {...named(textUnlessEnglish("default_message", "Message"))}
        {...form.getInputProps("message")}
      />
      <IconButton
        icon={IconSearch}
        label={textUnlessEnglish("default_search", "Search")}
        onClick={() => search()}
      />
      <IconButton
        icon={IconRefresh}
        label={textUnlessEnglish("default_refresh", "Refresh")}
        onClick={() => location.reload()}
      />
    </form>
  );
}

function useAlerts(showsInactive: boolean) {
  // The list is limited to the company that the page is on, which is why the form hints at
  // switching after saving for another one.
  const { projectId } = contextAsNumbers();
  const languageId = Number(requestContext().languageId);
  // Ticking the inactive filter changes active from "Y" to "-1" and so the request. With
  // keepPrevious the old rows stay in view until the new answer arrives.
  const list = useService(
    root,
    "getHolidayMessageDetailList",
    { userId: -1, languageId, projectId, active: showsInactive ? "-1" : "Y" },
    {
      keepPrevious: true,
      texts: { failure: "Your session has timed out or Something went wrong please login again" },
      onSettled: trackOutcome("alertPageLoad"),
    },
  );
  // Fetched with the page and not when the dialog opens; both adding and editing use it for the
  // company drop-down.
  const projects = useService("restAdminWsUrl", "loadProjects", ownProjectsRequest(), {
    texts: { failure: timedOut },
  });
  return { list, projects };
}

function Alerts() {
  const inactive = useInactiveFilter({
    id: "isActiveHolidayMessage",
    label: text("default_showinactiveholidaynotice", "Show Inactive alert message"),
  });
  // Empty at first, and every on an empty list is true, so all loaded alerts are shown until the
  // first search.
  const [keys, setKeys] = useState<string[]>([]);
  // Undefined means that the dialog is closed. The form is rendered only while this is set, so it
  // mounts anew after each closing and takes its initial values from the alert chosen then.
  const [edited, setEdited] = useState<EditedAlert>();
  const { list, projects } = useAlerts(inactive.showsInactive);
  const close = () => setEdited(undefined);
  // A new alert is an ordinary one with holidayId 0, which the form takes as the sign to insert.
  // The company starts as the current one, so by default the saved alert belongs to this list.
  const onAddNewRecord = () =>
    setEdited({
      holidayId: 0,
      holidayStartDate: "",
      holidayEndDate: "",
      message: "",
      projectId: contextAsNumbers().projectId,
      active: "Y",
    });
  const add = {
    label: textUnlessEnglish("default_addnewholidaynotice", "Add Message"),
    event: "alertPageAddMessage",
    onClick: onAddNewRecord,
  };
  return (
    <ListPage title={title} add={add}>
      <Panel>
        <DataGrid
          label={title}
          query={list}
          rows={(answer) => answer.holidayMessageLists.filter((row) => matcher(row, keys))}
          rowKey={(row) => row.holidayId}
          columns={columnsOf(setEdited)}
          toolbar={
            <>
              <SearchRow onSearch={setKeys} />
              {inactive.checkbox}
            </>
          }
        />
      </Panel>
      <DialogFrame
        id="alertDetails"
        title={textUnlessEnglish("default_holidaymessagedetails", "Alert Message Details")}
        persistent
        opened={Boolean(edited)}
        onClose={close}
      >
        {edited && <AlertForm alert={edited} projects={projects} onClose={close} />}
      </DialogFrame>
    </ListPage>
  );
}

// Runs as soon as the module is loaded, so importing it anywhere else would open the page too.
openInnerPage(<Alerts />, title);
