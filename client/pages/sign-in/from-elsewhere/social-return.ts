import type { Deployment } from "../../../../contract/deployment";
import { callRestWebService } from "../../../common/request";
import { showDialog } from "../../../common/screen/dialogs";
import { element } from "../../../common/screen/element";
import { text } from "../../../common/texts/labels";
import { routeLoginAnswer } from "../login-answer";
import { forgetTokens } from "../tokens";

interface LoginStatus {
  status: string;
  authResponse?: { accessToken: string } | null;
}

/** What is used of the social network's client library. */
interface SocialLibrary {
  init(options: { appId: string; status: boolean; cookie: boolean; xfbml: boolean; version: string }): void;
  getLoginStatus(callback: (answer: LoginStatus) => void): void;
  api(path: "/me", options: { fields: string }, callback: (profile: { email?: string }) => void): void;
  logout(callback?: () => void): void;
}

declare global {
  interface Window {
    FB?: SocialLibrary;
    /** The library calls it when it is ready. */
    fbAsyncInit?(): void;
  }
}

/** The library knows the element of its script by this id. */
const scriptId = "facebook-jssdk";

function loadLibrary(src: string): Promise<SocialLibrary> {
  return new Promise((resolve, reject) => {
    if (window.FB) return resolve(window.FB);
    window.fbAsyncInit = () => window.FB && resolve(window.FB);
    if (document.getElementById(scriptId)) return;
    document.body.append(element("script", { id: scriptId, src, onerror: reject }));
  });
}

/** Back to where the person came from: this page is a window that another one has opened, or stands alone. */
function leave() {
  const entryPage = new URL("../index", location.href).href;
  if (!window.opener) return location.replace(entryPage);
  window.opener.location.assign(entryPage);
  window.close();
}

/** Asks the social network who has just signed in there, and the service whether it knows the person. */
export async function loadUserDataIntoSession({ social }: Deployment) {
  const library = social && (await loadLibrary(social.scriptUrl).catch(() => undefined));
  if (!library) return leave();
  library.init({ appId: social.appId, status: true, cookie: true, xfbml: true, version: "v19.0" });
  const { status, authResponse } = await new Promise<LoginStatus>((callback) =>
    library.getLoginStatus(callback),
  );
  if (status !== "connected" || !authResponse) return leave();
  const { email = "" } = await new Promise<{ email?: string }>((callback) =>
    library.api("/me", { fields: "email" }, callback),
  );

  forgetTokens();
  const answer = await callRestWebService("restAdminWsUrl", "findUserBySocialMediaId", {
    socialMediaId: email,
    socialMediaType: "FACEBOOK",
    accessToken: authResponse.accessToken,
  });
  if (answer.user) return routeLoginAnswer(answer);
  library.logout();
  // Said before the window closes: afterwards nobody would see it.
  const message = text("entry_unknownAtSocialNetwork", "Your Facebook ID not registered with us.");
  await showDialog({ id: "account-modal", message });
  leave();
}
