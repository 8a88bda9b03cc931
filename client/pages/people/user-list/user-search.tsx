import { Pill, TextInput } from "@mantine/core";
import { IconChevronDown, IconChevronUp, IconRefresh, IconSearch } from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import { timedOut } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { leaveFor } from "../../../common/screen/busy";
import { showError } from "../../../common/screen/dialogs";
import { ownProjectsRequest, requestContext } from "../../../common/signed-in/user";
import { shownDay } from "../../../common/texts/days";
import { text, withColon } from "../../../common/texts/labels";
import { isEnter } from "../../../common/typed/composed-words";
import type { Option } from "../../../parts/form/options";
import { labelOf, projectOptions } from "../../../parts/form/options";
import { IconButton } from "../../../parts/icon-button";
import { QueryError } from "../../../parts/not-loaded";
import { onDemand } from "../../../parts/on-demand";
import { caption, genderOptions } from "../captions";
import { administration } from "../messages";
import classes from "../people.module.css";
import type { PickLists } from "../pick-lists";
import { companyOf, noSearch, type Search } from "./criteria";

const AdvancedSearch = onDemand(async () => (await import("./advanced-search")).AdvancedSearch);

interface Props {
  search: Search;
  lists: PickLists;
  canSend: boolean;
  onSearch(criteria: Partial<Search>): void;
  onWord(word: string): void;
  /** What can be done with the ticked rows. */
  children: ReactNode;
}

/** The panel forgets some criteria when it closes, and they stay in force: here they can be seen and dropped. */
function CriteriaInForce({
  search,
  projects,
  onSearch,
}: Pick<Props, "search" | "onSearch"> & { projects: Option[] }) {
  const criteria: [keyof Search, string, string | false | undefined][] = [
    ["firstName", caption("firstName"), search.firstName],
    ["lastName", caption("lastName"), search.lastName],
    ["gender", caption("gender"), labelOf(genderOptions(), search.gender)],
    ["classText", caption("classId"), search.classText],
    [
      "projectId",
      caption("project"),
      search.projectId !== requestContext().projectId && labelOf(projects, search.projectId),
    ],
    ["createdOn", caption("createdOn"), shownDay(search.createdOn)],
    ["grades", caption("grade"), search.grades.join(", ")],
  ];
  const inForce = criteria.filter(([, , value]) => value);
  if (inForce.length === 0) return null;
  return (
    <Pill.Group size="md">
      {inForce.map(([key, name, value]) => (
        <Pill
          key={key}
          withRemoveButton
          removeButtonProps={{
            "aria-label": text("people_remove", "Remove: {name}", { name }),
            "aria-hidden": false,
            tabIndex: 0,
          }}
          onRemove={() => onSearch({ [key]: noSearch[key] })}
        >
          {withColon(name)} {value}
        </Pill>
      ))}
    </Pill.Group>
  );
}

function WordField({ search, onWord, children }: Pick<Props, "search" | "onWord" | "children">) {
  const [typed, setTyped] = useState(search.word);
  const [word, setWord] = useState(search.word);
  if (word !== search.word) {
    setWord(search.word);
    if (typed.trim() !== search.word) setTyped(search.word);
  }
  const searchAndSetFilteredGrid = () => {
    const wanted = typed.trim() === "-1" ? "" : typed.trim();
    if (!wanted) void showError(text("default_searchvalue", "Please enter search value"));
    onWord(wanted);
  };
  return (
    <TextInput
      className={classes.word}
      aria-label={text("default_search", "Search")}
      placeholder={text("default_search", "Search")}
      enterKeyHint="search"
      maxLength={200}
      value={typed}
      onChange={({ currentTarget: { value } }) => {
        setTyped(value);
        if (!value) onWord("");
      }}
      onKeyDown={(event) => {
        if (!isEnter(event)) return;
        // Or the same key would close the dialog that it may open.
        event.preventDefault();
        searchAndSetFilteredGrid();
      }}
      leftSectionWidth={44}
      leftSectionPointerEvents="all"
      leftSection={
        <IconButton
          icon={IconSearch}
          label={text("default_search", "Search")}
          data-button-name="userSetUpPageSearch"
          onClick={searchAndSetFilteredGrid}
        />
      }
      rightSectionWidth={44}
      rightSection={children}
    />
  );
}

export function UserSearch({ search, lists, canSend, onSearch, onWord, children }: Props) {
  // Undefined until the panel is first opened, which loads its code.
  const [isOpen, setOpen] = useState<boolean>();
  const found = useService(administration, "loadProjects", ownProjectsRequest(), {
    texts: { failure: timedOut },
  });
  const projects = projectOptions(found.data?.projects);
  return (
    <>
      <div className={classes.bar}>
        <WordField search={search} onWord={onWord}>
          <IconButton
            icon={isOpen ? IconChevronUp : IconChevronDown}
            label={text("inbox_advancedSearch", "Advanced search")}
            aria-expanded={Boolean(isOpen)}
            onClick={() => setOpen(!isOpen)}
          />
        </WordField>
        <IconButton
          icon={IconRefresh}
          label={text("default_refresh", "Refresh")}
          data-button-name="userSetUpPageRefresh"
          onClick={() => leaveFor("poi")}
        />
        <div className={classes.tickedActions}>{children}</div>
      </div>
      <QueryError of={found} />
      {isOpen !== undefined && (
        <AdvancedSearch
          company={companyOf(search)}
          isOpen={isOpen}
          lists={lists}
          projects={projects}
          canSend={canSend}
          onSearch={onSearch}
          onClose={() => setOpen(false)}
        />
      )}
      <CriteriaInForce search={search} projects={projects} onSearch={onSearch} />
    </>
  );
}
