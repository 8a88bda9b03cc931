/*
 * Holds the state behind the choice of module and project. The first mount loads the modules and
 * enters at once where one module and one project leave nothing to choose; otherwise it offers a
 * list. Choosing a module loads clients and projects, and `go` enters it with the selected
 * project.
 */
import { useEffect, useState } from "react";
import type { MenuEntry, Project } from "../../../common/navigation/menus";
import { whileBusy } from "../../../common/screen/busy";
import { chooseCompany } from "../../../common/signed-in/company";
import { currentUser } from "../../../common/signed-in/user";
import { session } from "../../../common/stores";
import {
  enterModule,
  enterOnly,
  isOffered,
  LandingStopped,
  loadModules,
  loadProjects,
  loadSupervisorAndClients,
  type Module,
  showNoPermission,
} from "./landing-process";

/**
 * Handed to both ways into a module, so they agree on the first visit. With entries [A, B], type
 * "ST" gives A and an unlisted type gives B; with [A] alone both give A.
 */
const landing = {
  /** Reporters and team leads start in the first entry; others have the dashboard before it. */
  firstVisit: (parents: MenuEntry[]) =>
    parents[["ST", "TH"].includes(currentUser().userTypeCode) ? 0 : 1] ?? parents[0],
};

/** A step that failed has said so; the person stays and may choose again. */
async function step(work: () => Promise<void>) {
  try {
    await whileBusy(work);
  } catch (error) {
    if (!(error instanceof LandingStopped)) throw error;
  }
}

/**
 * Kept outside the hook, so a remount within the same page load neither loads the modules nor
 * enters a second time.
 */
let hasStarted = false;

export function useLanding() {
  const [modules, setModules] = useState<Module[]>([]);
  const [chosen, setChosen] = useState<Module>();
  const [clients, setClients] = useState<{ clientId: number; clientName: string }[]>([]);
  const [projects, setProjects] = useState<Project[]>([]);
  const [projectId, setProjectId] = useState<string | null>(null);

  useEffect(() => {
    if (hasStarted) return;
    hasStarted = true;
    void step(async () => {
      const all = (await loadModules()) ?? [];
      // False also for a single module with, say, three projects: its button is then shown if the
      // module is offered.
      if (await enterOnly(all, landing)) return;
      const offered = all.filter(isOffered);
      if (offered.length === 0) return showNoPermission();
      setModules(offered);
    });
  }, []);

  const chooseModule = (module: Module) =>
    step(async () => {
      setClients(await loadSupervisorAndClients());
      setProjects(await loadProjects());
      setProjectId(session.get("sessionProjectId"));
      // Set last because it opens the dialog: a failed load throws earlier and leaves it closed.
      setChosen(module);
    });

  const go = () =>
    step(async () => {
      if (!chosen || !projectId) return;
      // Must come first: `enterModule` reads the project from the session for its group and image
      // folder.
      chooseCompany(projectId);
      await enterModule(chosen, landing);
    });

  return {
    modules,
    clients,
    projects,
    projectId,
    isChoosing: chosen !== undefined,
    chooseModule,
    chooseProject: setProjectId,
    stopChoosing: () => setChosen(undefined),
    go,
  };
}
