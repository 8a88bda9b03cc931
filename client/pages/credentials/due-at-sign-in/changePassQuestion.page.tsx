/*
 * Opens the security question setup, headed as the question for password recovery.
 */
import { text } from "../../../common/texts/labels";
import { openLaterStep } from "../steps/visitor-page";
import { QuestionSetup } from "./question-setup";

openLaterStep(() => (
  <QuestionSetup title={text("credentials_recoveryQuestions", "Question for Password Recovery")} />
));
