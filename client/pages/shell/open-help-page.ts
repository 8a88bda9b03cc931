import type { ReactNode } from "react";
import { checkConnectionCommon, getMessageNetwokErrorCommon } from "../../common/phone/network";
import { callRestWebService } from "../../common/request";
import { showError, showLostNetwork } from "../../common/screen/dialogs";
import { requestContext, signedInUser } from "../../common/signed-in/user";
import { openInnerPage } from "../../frame/inner-page";

/** An inner page with fixed content. It asks the service for nothing but whether it still knows the person. */
export function openHelpPage(screen: ReactNode, title: string) {
  const isOnline = checkConnectionCommon();
  openInnerPage(screen, title, {
    onOffline: () => showError(getMessageNetwokErrorCommon()),
    hasFooter: isOnline,
  });
  if (!signedInUser() || !isOnline) return;
  const { userId, languageId } = requestContext();
  callRestWebService("restAdminWsUrl", "loadUserDetailsById", { userId, languageId }).catch((error) =>
    showLostNetwork("stay", error),
  );
}
