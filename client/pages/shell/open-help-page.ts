import type { ReactNode } from "react";
import { dialogBoxErrorDisplayLoginCommon } from "../../common/dialogs";
import { checkConnectionCommon, getMessageNetwokErrorCommon } from "../../common/network";
import { callRestWebService } from "../../common/request";
import { requestContext, signedInUser } from "../../common/user";
import { openInnerPage } from "../../frame/inner-page";

/** An inner page with fixed content. It asks the service for nothing but whether it still knows the person. */
export function openHelpPage(screen: ReactNode, title: string) {
  openInnerPage(screen, title);
  if (!signedInUser() || !checkConnectionCommon()) return;
  const { userId, languageId } = requestContext();
  callRestWebService("restAdminWsUrl", "loadUserDetailsById", { userId, languageId }).catch(() =>
    dialogBoxErrorDisplayLoginCommon(getMessageNetwokErrorCommon(), "stay"),
  );
}
