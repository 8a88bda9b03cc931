/*
 * Opens the reporter's inbox with the settings of the `older` kind as an inner page.
 */
import { text } from "../../common/labels";
import { openInnerPage } from "../../frame/inner-page";
import { inboxKinds } from "./inbox-kinds";
import { ReporterInbox } from "./reporter-inbox";

openInnerPage(<ReporterInbox kind={inboxKinds.older} />, text("inbox_student_heading", "Messages"));
