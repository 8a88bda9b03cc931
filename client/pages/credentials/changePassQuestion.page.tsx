/*
 * Opens the security question setup as a later step, titled for password recovery.
 */
import { text } from "../../common/labels";
import { QuestionSetup } from "./question-setup";
import { openLaterStep } from "./visitor-page";

openLaterStep(() => (
  <QuestionSetup title={text("credentials_recoveryQuestions", "Question for Password Recovery")} />
));
