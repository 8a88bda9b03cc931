import { text } from "../../../common/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { Compose } from "./compose";
import { NotificationInbox } from "./notification-inbox";

const title = text("pushnotification_heading", "Push Notification");

openInnerPage(<NotificationInbox title={title} compose={(close) => <Compose onSent={close} />} />, title);
