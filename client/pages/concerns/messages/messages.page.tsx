/*
 * Opens the reporter's inbox with the settings of the `messages` kind as an inner page.
 */
import { text } from "../../../common/texts/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { inboxKinds } from "./inbox-kinds";
import { ReporterInbox } from "./reporter-inbox";

openInnerPage(<ReporterInbox kind={inboxKinds.messages} />, text("inbox_student_heading", "Messages"));
