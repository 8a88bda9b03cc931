/*
 * Shows the profile of the customer whose id lies in the session under applicantId; without an id
 * the page asks for a choice. Profile makes separate requests for the details and for the icon
 * row, so neither part waits for the other. Icons and verification links both put a ProfileWindow
 * into the same state, and ProfileDialog shows whatever is there. The key chain needs no request
 * of its own: it is drawn from the details once they have arrived.
 */
import { Anchor, Button, Textarea } from "@mantine/core";
import { IconArrowLeft, IconSearch } from "@tabler/icons-react";
import { useState } from "react";
import type { Answer } from "../../../../contract/subjects";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { requestContext } from "../../../common/signed-in/user";
import { session } from "../../../common/stores";
import { openInnerPage } from "../../../frame/inner-page";
import { namedByMenu } from "../../../frame/side-menu-entries";
import { DetailList } from "../../../parts/detail-list";
import { ListPage, Panel } from "../../../parts/list-page";
import { Loaded } from "../../../parts/loaded";
import classes from "../customers.module.css";
import { ChooseCustomerFirst } from "../page-parts";
import { PersonHead } from "../person-head";
import { IconRow } from "./icon-row";
import { KeyChain } from "./key-chain";
import own from "./profile.module.css";
import { ProfileDialog } from "./profile-dialog";
import { type ProfileWindow, verificationLinks } from "./profile-windows";
import { useProfileTitles } from "./use-profile-titles";

const root = "restBqCustomerProfileWsUrl";
/**
 * Required lifts the optional marks from the answer's top-level fields, so the type of
 * personalDetails comes without undefined.
 */
type Details = Required<Answer<typeof root, "getCustomerProfileDetails">>["personalDetails"];

/**
 * A missing part of the "City / State / Zip" line keeps its slash: without a city the text begins
 * with " / ".
 */
const PersonalDetails = ({ who }: { who: Details }) => (
  <>
    <PersonHead name={who.fullName}>
      <p>
        <span>SSN: {who.ssn}</span> <span>DOB: {who.dob}</span> <span>Gender: {who.gender}</span>
      </p>
    </PersonHead>
    <DetailList
      details={[
        ["Current Alerts", who.currentAlerts],
        ["Current Bill", who.currentBill],
        ["Billing Address", who.address1],
        ["City / State / Zip", [who.city, who.state, who.zip].join(" / ")],
        ["Language", who.language],
        ["Customer Group", who.customerGroup],
        ["Email", who.email],
        ["Phone Number", who.homePhone],
        ["Alternate Email", <Textarea key="email" aria-label="Alternate Email" defaultValue={who.email} />],
      ]}
    />
  </>
);

/**
 * Each link is a whole ProfileWindow, handed on as the thing to show. The titles serve as React
 * keys and so must differ from each other.
 */
const VerificationLinks = ({ onOpen }: { onOpen(shown: ProfileWindow): void }) => (
  <ul className={own.verifications} aria-label="Verifications">
    {verificationLinks.map((link) => (
      <li key={link.title}>
        <Anchor component="button" className={classes.link} onClick={() => onOpen(link)}>
          {link.title}
        </Anchor>
      </li>
    ))}
  </ul>
);

/**
 * The id arrives as the session's text. It becomes a number for the details request but goes on to
 * the dialog as text.
 */
function Profile({ poiId }: { poiId: string }) {
  const { userId, clientId, projectId } = requestContext();
  const titles = useProfileTitles("loadConfigPageTitles");
  const profile = useService(
    root,
    "getCustomerProfileDetails",
    { poiId: Number(poiId), projectId: Number(projectId) },
    asOperation("getCustomerProfileDetails"),
  );
  // The endpoint and the operation name for its texts differ here, so one cannot be derived from
  // the other as in the request above.
  const icons = useService(
    root,
    "getIconByClientId",
    { projectId, userId: String(userId), clientId: String(clientId) },
    asOperation("wsLoadIconByClientId"),
  );
  // Undefined means closed. As icons and links share this one state, at most one window is open at
  // a time.
  const [shown, setShown] = useState<ProfileWindow>();
  return (
    <>
      <div id="iconByClientDivContainer">
        <Loaded query={icons}>{({ iconList }) => <IconRow icons={iconList} onOpen={setShown} />}</Loaded>
      </div>
      <div className={classes.wideAndNarrow}>
        <Panel
          id="dvPrsonalDetails"
          title={<span id="lblCPHDR2_PROFILE">{titles.of("CPHDR2")}</span>}
          foldable
        >
          <Loaded query={profile}>
            {({ personalDetails }) => (
              <>
                <PersonalDetails who={personalDetails} />
                <VerificationLinks onOpen={setShown} />
              </>
            )}
          </Loaded>
        </Panel>
        <Panel title={<span id="lblCPHDR3_IDKeyChain">{titles.of("CPHDR3")}</span>} foldable>
          {profile.data && <KeyChain accounts={profile.data.socialMediaChain} />}
        </Panel>
      </div>
      <div id="allChartContainer" />
      <ProfileDialog poiId={poiId} shown={shown} onClose={() => setShown(undefined)} />
    </>
  );
}

/**
 * Back is a plain link to the search page and not a step in the browser's history, so both buttons
 * lead to the same place.
 */
const toSearch = (
  <>
    <Button
      component="a"
      href="customerProfileSearch"
      variant="default"
      leftSection={<IconArrowLeft size={18} />}
    >
      Back
    </Button>
    <Button component="a" href="customerProfileSearch" leftSection={<IconSearch size={18} />}>
      Search
    </Button>
  </>
);

function ProfilePage() {
  // The search page sets this key before its link leads here. An empty or missing value hides the
  // two buttons and puts the message in place of the profile.
  const poiId = session.get("applicantId");
  return (
    <ListPage {...namedByMenu("Customer Profile")} actions={poiId && toSearch}>
      {poiId ? <Profile poiId={poiId} /> : <ChooseCustomerFirst />}
    </ListPage>
  );
}

openInnerPage(<ProfilePage />, "Orvix - Customer Profile");
