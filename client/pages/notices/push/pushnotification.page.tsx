import { text } from "../../../common/texts/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { Compose } from "./compose";
import { NotificationInbox } from "./notification-inbox";

const title = text("menu_push_notification", "Push Notifications");

openInnerPage(<NotificationInbox title={title} compose={(close) => <Compose onSent={close} />} />, title);
