import type { Project } from "../navigation/menus";
import { local, session } from "../stores";
import { currentUser } from "./user";

/** With the company stands whose it is, since after a lost session somebody else may sign in here. */
export const companyKey = "company";
type Kept = { userId: number; projectId: string };

const keptIn = (store: typeof local) => {
  const kept = store.read<Kept>(companyKey);
  return kept?.userId === currentUser().userId ? kept.projectId : undefined;
};

function workIn(projectId: string): Kept {
  const kept = { userId: currentUser().userId, projectId };
  session.set("sessionProjectId", projectId);
  session.write(companyKey, kept);
  return kept;
}

/** Puts this tab on another company, and all tabs that are opened from now until the sign-out. */
export const chooseCompany = (projectId: string) => local.write(companyKey, workIn(projectId));

/**
 * Puts the tab of somebody who has just come in on a company: on that of before where the session had run out, with what was
 * typed for it, else on the last one chosen, else on the first.
 */
export function enterCompany(projects: Project[]) {
  const ids = projects.map(({ projectId }) => String(projectId));
  const last = keptIn(local);
  if (!last) local.remove(companyKey);
  const known = [keptIn(session), last].find((id) => id && ids.includes(id));
  workIn(known ?? String(ids[0]));
}

export const ownCompanies = () => session.read<Project[]>("projectList") ?? [];
export const hasSeveralCompanies = () => ownCompanies().length > 1;

/** By default of the one that this tab is on. */
export const companyName = (id = session.get("sessionProjectId")) =>
  ownCompanies().find(({ projectId }) => String(projectId) === id)?.projectName;
