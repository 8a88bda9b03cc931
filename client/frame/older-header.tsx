/*
 * Fills the shared page header with the person's name, last sign-in, a home link and a box about
 * the product. It first draws with built-in texts, then lays the organisation's own texts over
 * them once the service has answered. Apart from the header, it exports the question whether to
 * set up charts, which records a yes with the service before it changes the page.
 */
import { useEffect, useState } from "react";
import { confirm, onShowMsgDialog, showDialog } from "../common/dialogs";
import { text, translated } from "../common/labels";
import { accepted, callRestWebService } from "../common/request";
import { session } from "../common/stores";
import { clientLogo, currentUser, requestContext } from "../common/user";
import { PageHeader } from "./page-header";

/**
 * The keys double as the names by which the service's labels are matched, so renaming one here
 * cuts it off from its override.
 */
const builtIn = () => ({
  lastLogin: translated("default_lastlogin", "Last Login:"),
  logout: translated("default_logout", "Logout"),
  home: text("default_home", "Home"),
  aboutUs: text("default_aboutus", "About Us"),
  version: text("default_version", "Version"),
});

/** The organisation's own words for the header. Where it has none for a text, the text is left out. */
async function loadHeaderTexts(): Promise<Partial<ReturnType<typeof builtIn>>> {
  const { userId, clientId, languageId: langId } = requestContext();
  const request = { userId, projectId: "-1", clientId, langId };
  const answer = await callRestWebService("restAdminWsUrl", "langLabelRequest", request);
  // An empty object leaves every built-in text in place when the request is not accepted.
  if (!accepted(answer)) return {};
  // An alias of null, or the word "null", becomes an empty text, and that still replaces the
  // built-in one: { label: "home", aliasName: "null" } blanks "Home". Only a label missing from
  // the list keeps its default.
  return Object.fromEntries(
    answer.labelList.map(({ label, aliasName }) => [label, aliasName === "null" ? "" : (aliasName ?? "")]),
  );
}

/** Offers to set up the person's own charts, and opens the page for it. */
export async function checkChartConfigurationWants() {
  const title = text("default_message", "Message");
  const message = text("chart_configure", "Do you want to configure your Thrumwell");
  if (!(await confirm({ id: "responseModelConfirmationHeader", title, message }))) return;
  const { userId, clientId, projectId } = requestContext();
  const answer = await callRestWebService("restConfigureTitleWsUrl", "confirmAndInserUserChartDetails", {
    projectId,
    userId,
    clientId,
    pageName: "Thrumwell",
    projectGroupId: session.get("sessionProjectGroupId") ?? "-1",
  });
  // Both are needed: an accepted answer without confirmDone shows the service's message and stays
  // on the page.
  if (accepted(answer) && answer.confirmDone) location.assign("configureChartPage");
  else void onShowMsgDialog(answer.responseMessage);
}

/** The header with the person's name and last sign-in. */
export function OlderHeader() {
  const [texts, setTexts] = useState(builtIn);
  useEffect(() => {
    // The organisation's texts are spread last so that they win.
    void loadHeaderTexts().then((own) => setTexts({ ...builtIn(), ...own }));
  }, []);
  // The empty object keeps the destructuring from failing when no sign-in is stored; the time is
  // then left out below.
  const { loginTime } = session.read<{ loginTime: string | null }>("USERLASTLOGIN") ?? {};
  // If this is null or undefined, PageHeader draws the product's mark instead.
  const logo = clientLogo();
  const purpose = "Quorvane lets members of an organisation say that something is wrong, and get an answer.";
  const showAboutUsModel = () =>
    showDialog({
      id: "headerAboutUSID",
      title: texts.aboutUs,
      message: `${texts.version} 11.1\n\n${text("about_purpose", purpose)}`,
    });
  return (
    <PageHeader logo={logo && <img src={logo} alt="" height={28} />} logoutLabel={texts.logout}>
      <li>
        {currentUser().userName}{" "}
        {loginTime &&
          `${texts.lastLogin} ${new Date(loginTime).toLocaleString(document.documentElement.lang)}`}
      </li>
      {session.get("pLength") !== "1" && (
        <li>
          <a href="landing">{texts.home}</a>
        </li>
      )}
      <li>
        <button type="button" onClick={() => void showAboutUsModel()}>
          {texts.aboutUs}
        </button>
      </li>
    </PageHeader>
  );
}
