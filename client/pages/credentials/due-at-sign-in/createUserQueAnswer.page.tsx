/*
 * Clears firstUserName in the session before it opens the security question setup as a later step.
 */
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { openLaterStep } from "../steps/visitor-page";
import { QuestionSetup } from "./question-setup";

session.set("firstUserName", "");
openLaterStep(() => (
  <QuestionSetup title={text("lblQuestionAnswer", "Question Answer for Password Recovery")} />
));
