import type { ReactNode } from "react";
import type { ListedPerson, PersonRecord } from "../../../../contract/people";
import { companyName, hasSeveralCompanies } from "../../../common/signed-in/company";
import { text, withColon } from "../../../common/texts/labels";
import { DialogFrame } from "../../../parts/dialog-frame";
import { QueryError } from "../../../parts/not-loaded";
import { Note } from "../../../parts/note";
import { onDemand } from "../../../parts/on-demand";
import { caption } from "../captions";
import { type PickLists, sessionScope, usePickList } from "../pick-lists";

const AddForm = onDemand(async () => (await import("./person-forms")).AddForm);
const EditForm = onDemand(async () => (await import("./person-forms")).EditForm);
const ListImport = onDemand(async () => (await import("../import/import-forms")).ListImport);
const MultiChange = onDemand(async () => (await import("./multi-change")).MultiChange);
const ViewUser = onDemand(async () => (await import("./view-user")).ViewUser);

export type Shown =
  | { kind: "add"; projectId: string }
  | { kind: "import" }
  | { kind: "view" | "edit"; record: PersonRecord }
  | { kind: "change"; people: ListedPerson[]; leftOut: string | false };

interface Props {
  shown: Shown | undefined;
  lists: PickLists;
  canEdit: boolean;
  show(shown?: Shown): void;
}

const titles = (): Record<Shown["kind"], string> => ({
  add: text("default_newuser", "New User"),
  import: text("default_import", "Bulk User Import"),
  view: text("default_viewuser", "View User"),
  edit: text("default_edituser", "Edit User"),
  change: text("default_multiuserchanges", "Multiple User Changes"),
});

/** Where people are entered, for those who work in several companies. */
const Company = ({ projectId }: { projectId: string }) =>
  hasSeveralCompanies() && (
    <Note>
      {withColon(caption("project"))} {companyName(projectId)}
    </Note>
  );

/** The dialogs of the user list. One is open at a time. */
export function UserDialogs({ shown, lists, canEdit, show }: Props) {
  const statuses = usePickList("getLoginStatus", sessionScope());
  const onClose = () => show(undefined);
  const withLists = (form: ReactNode) => {
    const failed = lists.failed ?? (statuses.error ? statuses : undefined);
    if (failed) return <QueryError of={failed} />;
    // The forms take their initial values from the lists.
    return lists.isLoaded && statuses.data ? form : <div aria-busy="true" />;
  };
  const content = () => {
    switch (shown?.kind) {
      case "add":
        return withLists(
          <AddForm
            projectId={shown.projectId}
            lists={lists}
            onImport={() => show({ kind: "import" })}
            onClose={onClose}
          />,
        );
      case "import":
        return <ListImport onClose={onClose} />;
      case "edit":
        return withLists(<EditForm record={shown.record} lists={lists} onClose={onClose} />);
      case "change":
        return withLists(
          <MultiChange {...shown} lists={lists} statuses={statuses.options} onClose={onClose} />,
        );
      case "view":
        return (
          <ViewUser
            record={shown.record}
            onEdit={canEdit ? () => show({ ...shown, kind: "edit" }) : undefined}
          />
        );
    }
  };
  return Object.entries(titles()).map(([kind, title]) => (
    <DialogFrame
      key={kind}
      id={`${kind}-user`}
      title={title}
      size={kind === "change" || kind === "import" ? "sm" : "md"}
      persistent={kind !== "view"}
      opened={kind === shown?.kind}
      onClose={onClose}
    >
      {shown?.kind === "add" && <Company {...shown} />}
      {content()}
    </DialogFrame>
  ));
}
