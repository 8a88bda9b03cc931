/*
 * Renders the selects that narrow the inbox. The project and category pickers keep no value of
 * their own: they show what inbox.list.query holds and send each choice through inbox.show, which
 * is given only the fields that change. Both also set userId back to the one from requestFields.
 */
import { NativeSelect } from "@mantine/core";
import { useEffect } from "react";
import { isStakeholder } from "../../../common/signed-in/user";
import { labels, text, withColon } from "../../../common/texts/labels";
import { keyedOptions, type Option, projectOptions, withPlaceholder } from "../../../parts/form/options";
import { QueryError } from "../../../parts/not-loaded";
import type { InboxState } from "../use-inbox";
import { ReportToList } from "./report-to-list";
import { ALL, type Query, requestFields } from "./worklist";

const withAll = (entries: Option[]) => withPlaceholder(text("default_all", "All"), entries);

/** For people with several projects. Another project also leads back to the manager's own inbox. */
function ProjectPicker({ inbox }: { inbox: InboxState }) {
  const { data } = inbox.projects;
  const projects = data && projectOptions(data.projects);
  const { projectId } = inbox.list.query;
  // Stays undefined until the projects have come, so a query is not reset too early. With projects
  // 3 and 5, a query for 7 is foreign and goes to ALL; an empty list makes any single project
  // foreign.
  const isForeign = projects && projectId !== ALL && projects.every(({ value }) => value !== projectId);
  const { show } = inbox;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the projects have come
  useEffect(() => {
    if (isForeign) void show({ projectId: ALL });
  }, [isForeign]);
  // With fewer than two projects there is nothing to choose, and only a failed load may have
  // something to show. The hooks stand above this return because React needs them in each render.
  if (!projects || projects.length < 2) return <QueryError of={inbox.projects} />;
  return (
    <div id="manageDashboardByProjects">
      <NativeSelect
        id="projectId"
        label={withColon(text("default_ClientRealName", "Company Name"))}
        data={withAll(projects)}
        value={projectId}
        onChange={(event) =>
          inbox.show({
            projectId: event.currentTarget.value,
            returnsTo: undefined,
            userId: requestFields().userId,
          })
        }
      />
    </div>
  );
}

/** Stakeholders see positive concerns only and have nothing to choose. */
function CategoryTypePicker({ inbox }: { inbox: InboxState }) {
  // Hiding the picker leaves the query's categoryType as it is.
  if (isStakeholder()) return null;
  return (
    <NativeSelect
      id="categoryTypeSelect"
      label={withColon(text("categoryType", "Category Type"))}
      data={withAll(keyedOptions(labels().categoryTypes))}
      value={inbox.list.query.categoryType}
      onChange={(event) => {
        // The select gives a plain string and the cast checks nothing, so its options have to stay
        // within what Query allows.
        const categoryType = event.currentTarget.value as Query["categoryType"];
        void inbox.show({ categoryType, userId: requestFields().userId });
      }}
    />
  );
}

/** What narrows all four lists. */
export const Filters = ({ inbox }: { inbox: InboxState }) => (
  <div className="inbox-filters">
    <ReportToList inbox={inbox} />
    <ProjectPicker inbox={inbox} />
    <CategoryTypePicker inbox={inbox} />
  </div>
);
