/*
 * Empties the session's firstUserName, then opens the security question setup as a later step.
 */
import { text } from "../../common/labels";
import { session } from "../../common/stores";
import { QuestionSetup } from "./question-setup";
import { openLaterStep } from "./visitor-page";

session.set("firstUserName", "");
openLaterStep(() => (
  <QuestionSetup title={text("lblQuestionAnswer", "Question Answer for Password Recovery")} />
));
