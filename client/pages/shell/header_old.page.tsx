/*
 * Opens an inner page with a header and a button that offers to set up the person's charts. The
 * header starts with built-in texts and lays the labels from the service over them, so it can be
 * drawn before the answer arrives. The merged texts feed the logout label, the links and the about
 * dialog.
 */
import { Button } from "@mantine/core";
import type { Envelope } from "../../../contract/endpoint";
import type { RequestFailed } from "../../common/request";
import { save } from "../../common/request/save";
import { useService } from "../../common/request/use-service";
import { onShowMsgDialog, showDialog, showLostNetwork } from "../../common/screen/dialogs";
import { element } from "../../common/screen/element";
import { clientLogo, contextAsNumbers, currentUser, requestContext } from "../../common/signed-in/user";
import { session } from "../../common/stores";
import { text, textUnlessEnglish } from "../../common/texts/labels";
import { openInnerPage } from "../../frame/inner-page";
import { PageHeader } from "../../frame/page-header";

/**
 * These keys are what a label from the service has to match to replace a text: only an entry
 * labelled "home" changes the Home link.
 */
const builtIn = () => ({
  lastLogin: textUnlessEnglish("default_lastlogin", "Last Login:"),
  logout: textUnlessEnglish("default_logout", "Logout"),
  home: text("default_home", "Home"),
  help: text("default_help", "Help"),
  aboutUs: text("default_aboutus", "About Us"),
  contactUs: text("default_contactus", "Contact Us"),
  version: text("default_version", "Version"),
});
type Texts = ReturnType<typeof builtIn>;

/** The organisation's own words for the header. An empty one empties its text. */
function useHeaderTexts() {
  const { userId, clientId, languageId: langId } = requestContext();
  // A failure is reported and nothing more. Without data the list below is empty, and the built-in
  // texts stay.
  const { data, isLoading } = useService(
    "restAdminWsUrl",
    "langLabelRequest",
    { userId, projectId: "-1", clientId, langId },
    { onSettled: (_answer?: Envelope, error?: RequestFailed) => error && showLostNetwork("stay", error) },
  );
  // The word "null" and a missing alias both become an empty text: label "home" with alias "null"
  // gives ["home", ""], which leaves the Home link without words.
  const own = (data?.labelList ?? []).map(({ label, aliasName }) => [
    label,
    aliasName === "null" ? "" : (aliasName ?? ""),
  ]);
  // The order of the spreads matters, since the later one wins. The cast is needed because
  // Object.fromEntries does not keep the names of the keys.
  return { texts: { ...builtIn(), ...Object.fromEntries(own) } as Texts, isLoading };
}

/** Offers to set up the person's own charts, and opens the page for it. */
async function checkChartConfigurationWants() {
  const answer = await save(
    "restConfigureTitleWsUrl",
    "confirmAndInserUserChartDetails",
    {
      ...contextAsNumbers(),
      pageName: "Thrumwell",
      projectGroupId: session.get("sessionProjectGroupId") ?? "-1",
    },
    {
      ask: {
        id: "responseModelConfirmationHeader",
        title: text("default_message", "Message"),
        message: text("chart_configure", "Do you want to configure your Thrumwell"),
      },
      reload: false,
    },
  );
  // A confirmed change leaves for the chart page, any other answer shows its message, and no
  // answer at all does nothing.
  if (answer?.confirmDone) location.assign("configureChartPage");
  else if (answer) void onShowMsgDialog(answer.responseMessage);
}

function showAboutUsModel({ aboutUs, version }: Texts) {
  const purpose = "Quorvane lets members of an organisation say that something is wrong, and get an answer.";
  const message = element("div", {});
  const logo = clientLogo();
  if (logo) message.append(element("img", { src: logo, alt: "", height: 28 }));
  // With the built-in label the first line reads "Version 11.1". The lines are set as textContent,
  // so markup in a label would appear as written.
  for (const line of [`${version} 11.1`, text("about_purpose", purpose)])
    message.append(element("p", { textContent: line }));
  void showDialog({ id: "headerAboutUSID", title: aboutUs, message });
}

/** The header with the person's name and last sign-in. */
function OlderHeader() {
  const { texts, isLoading } = useHeaderTexts();
  // The empty object stands in when the session has no entry. loginTime is then undefined, and
  // only the name is shown.
  const { loginTime } = session.read<{ loginTime: string | null }>("USERLASTLOGIN") ?? {};
  const logo = clientLogo();
  // Waits for the label request to end, so that the built-in wording does not appear first and
  // then change. The time is formatted for the language of the document.
  const lastLogin =
    loginTime &&
    !isLoading &&
    `${texts.lastLogin} ${new Date(loginTime).toLocaleString(document.documentElement.lang)}`;
  return (
    <PageHeader logo={logo && <img src={logo} alt="" height={28} />} logoutLabel={texts.logout}>
      <li>
        {currentUser().userName} {lastLogin}
      </li>
      {session.get("pLength") !== "1" && (
        <li>
          <a href="landing">{texts.home}</a>
        </li>
      )}
      <li hidden>{texts.help}</li>
      <li hidden>{texts.contactUs}</li>
      <li>
        <button type="button" onClick={() => showAboutUsModel(texts)}>
          {texts.aboutUs}
        </button>
      </li>
    </PageHeader>
  );
}

openInnerPage(
  <>
    <OlderHeader />
    <Button variant="light" onClick={() => void checkChartConfigurationWants()}>
      {text("menu_charts", "My Charts")}
    </Button>
  </>,
);
