import { text } from "../../../common/labels";
import { session } from "../../../common/stores";
import { openLaterStep } from "../steps/visitor-page";
import { QuestionSetup } from "./question-setup";

session.set("firstUserName", "");
openLaterStep(() => (
  <QuestionSetup title={text("lblQuestionAnswer", "Question Answer for Password Recovery")} />
));
