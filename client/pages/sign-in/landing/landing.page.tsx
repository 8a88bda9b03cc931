/*
 * Draws the screen on which a signed-in person picks a module and then a project. State and
 * requests live in `useLanding`, and the component passes clicks on to it. A module button calls
 * `chooseModule`, which loads the lists and then opens the dialog; Go in that dialog enters the
 * module with the project selected there.
 */
import { Button, Select, Stack } from "@mantine/core";
import { useEffect } from "react";
import { leaveForSignIn } from "../../../common/navigation/linked-page";
import { openPage } from "../../../common/screen/page";
import { currentUser, signedInUser } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { SignInBar } from "../../../frame/sign-in-bar";
import { startSupportWidget } from "../../../frame/support-widget";
import { DialogFrame } from "../../../parts/dialog-frame";
import { clientOptions, projectOptions } from "../../../parts/form/options";
import { registerPushDevice } from "./push-device";
import { useLanding } from "./use-landing";
import "./landing.css";

/** The choice of module and project after a sign-in. */
function LandingPage() {
  const { modules, clients, projects, isChoosing, projectId, chooseModule, chooseProject, stopChoosing, go } =
    useLanding();
  // React takes what an effect returns as its cleanup, so a function handed over directly like
  // these two must return nothing or a cleanup function. The empty list runs them once per mount.
  useEffect(registerPushDevice, []);
  useEffect(startSupportWidget, []);
  const { userName, clientId, isSupervisor } = currentUser();
  // The module list stays empty until `useLanding` offers a choice, so a person who is passed
  // straight through sees no buttons. The project's `onChange` can deliver null, which is dropped
  // to keep the last selection.
  return (
    <div className="landing">
      <SignInBar />
      <main>
        <h1>{userName}</h1>
        {modules.map((module) => (
          <button
            key={module.managerId}
            type="button"
            title={module.managerName}
            onClick={() => void chooseModule(module)}
          >
            <span className={module.iconName}>{module.managerName.slice(0, 1)}</span>
            {module.managerName}
          </button>
        ))}
      </main>
      <DialogFrame
        id="selectProject"
        title={text("default_selectproject", "Select Company")}
        opened={isChoosing}
        onClose={stopChoosing}
      >
        <Stack>
          <Select
            label={text("default_client", "Client")}
            data={clientOptions(clients)}
            defaultValue={String(clientId)}
            disabled={isSupervisor !== "Y"}
            maxDropdownHeight={100}
            allowDeselect={false}
          />
          <Select
            label={text("default_ClientRealName", "Company Name")}
            data={projectOptions(projects)}
            value={projectId}
            onChange={(chosen) => chosen && chooseProject(chosen)}
            maxDropdownHeight={100}
            allowDeselect={false}
          />
          <Button onClick={() => void go()} disabled={!projectId} data-autofocus>
            {text("default_go", "Go")}
          </Button>
          <Button variant="default" onClick={stopChoosing}>
            {text("default_close", "Close")}
          </Button>
        </Stack>
      </DialogFrame>
    </div>
  );
}

// Decided once, as the module loads and before anything renders, because the component reads the
// current user in its first render.
if (signedInUser()) openPage(<LandingPage />);
else leaveForSignIn();
