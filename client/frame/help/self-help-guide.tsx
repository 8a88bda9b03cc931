/*
 * Shows the help that fits the signed-in person: role tabs over a carousel of pictures and, for
 * stakeholders with a known role, a row of main tabs above them. Guide takes the role's tabs from
 * getTabNameForSlider and keeps the chosen main tab and role tab as state. Those two decide
 * whether the carousel gets pictures or a document.
 */
import { Button } from "@mantine/core";
import { IconBook } from "@tabler/icons-react";
import { useState } from "react";
import { currentUser, isStakeholder } from "../../common/signed-in/user";
import { DialogFrame } from "../../parts/dialog-frame";
import { type DialogProps, openDialog } from "../open-dialog";
import { Carousel } from "./carousel";
import { FaqDocument, RespondentOverview, SpeakerOverview, variantOf } from "./documents";
import classes from "./help.module.css";
import { getImagesByTabName, getTabNameForSlider, type MainTab, maintabname, type RoleTab } from "./tabs";

/**
 * The import runs only when openDialog calls the function, so this module does not load the other
 * dialog itself.
 */
const openTourGuide = () => openDialog(() => import("./feature-help"));

interface RowProps<Tab> {
  id: string;
  tabs: readonly Tab[];
  active?: Tab;
  hidden?: boolean;
  onChoose(tab: Tab): void;
}

/**
 * Tab ties the names, the active one and the callback to one union, so a row of main tabs cannot
 * report a role tab. Names serve as keys and must differ within a row.
 */
function TabRow<Tab extends string>({ id, tabs, active, hidden, onChoose }: RowProps<Tab>) {
  return (
    <ul id={id} className={classes.tabs} hidden={hidden}>
      {tabs.map((tab) => (
        <li key={tab}>
          <button type="button" aria-pressed={tab === active} onClick={() => onChoose(tab)}>
            {tab}
          </button>
        </li>
      ))}
    </ul>
  );
}

function Guide() {
  const { userTypeCode, adminFlag, clientCode, clientName } = currentUser();
  const audience = isStakeholder() ? "stakeholder" : "member";
  const tabs = getTabNameForSlider(userTypeCode, adminFlag, audience);
  const hasMainTabs = audience === "stakeholder" && tabs.length > 0;
  // Members have no main row to change this, so they must start on "User Guide", the one value
  // without a document, or their pictures would never show.
  const [main, setMain] = useState<MainTab>(hasMainTabs ? "Application Overview" : "User Guide");
  // Undefined for an unknown role, which leaves the carousel without pictures.
  const [tab, setTab] = useState(tabs[0]);
  const Document = {
    "Application Overview": userTypeCode === "ST" ? SpeakerOverview : RespondentOverview,
    "User Guide": undefined,
    FAQ: FaqDocument,
  }[main];
  function chooseMain(chosen: MainTab) {
    setMain(chosen);
    // Returning to "User Guide" starts at the first role tab again: from Inbox by way of FAQ, a
    // stakeholder manager lands on Dashboard.
    setTab(tabs[0]);
  }
  const roleTabs = { tabs, active: tab, onChoose: (chosen: RoleTab) => setTab(chosen) };
  return (
    <>
      {hasMainTabs ? (
        <TabRow id="tabUl" tabs={maintabname} active={main} onChoose={chooseMain} />
      ) : (
        <TabRow id="tabUl" {...roleTabs} />
      )}
      <TabRow
        id="tabsubUl"
        {...roleTabs}
        tabs={hasMainTabs ? tabs : []}
        hidden={!hasMainTabs || Boolean(Document)}
      />
      <Carousel
        key={`${main}/${tab}`}
        screenshots={tab && !Document ? getImagesByTabName(tab, userTypeCode, audience) : []}
      >
        {Document && <Document {...variantOf({ clientCode, clientName })} />}
      </Carousel>
    </>
  );
}

/** Its texts and pictures are English in every session. */
export default function SelfHelpGuide({ opened, onClose }: DialogProps) {
  return (
    <DialogFrame id="popupmodel" title="Self Help Guide" size="lg" opened={opened} onClose={onClose}>
      <div lang="en" className={classes.guide}>
        <Guide />
        <Button
          className={classes.manualButton}
          variant="subtle"
          leftSection={<IconBook size={18} />}
          onClick={() => {
            onClose();
            void openTourGuide();
          }}
        >
          Feature Help
        </Button>
      </div>
    </DialogFrame>
  );
}
