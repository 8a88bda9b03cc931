/*
 * Puts the survey screen together, with the questionnaire between sign-in bar and footer once the
 * request for the due survey is answered. Questionnaire takes form and answers from useSurvey and
 * hands each change back with its question. Its button sends everything; if send returns a
 * question that lacks an answer, the page moves there.
 */
import { Button } from "@mantine/core";
import { text } from "../../common/texts/labels";
import { Markup } from "../../common/texts/markup";
import { FooterLine } from "../../frame/footer-line";
import { SignInBar } from "../../frame/sign-in-bar";
import { Loaded } from "../../parts/loaded";
import { givenTo } from "./answers";
import { QuestionFields } from "./question-fields";
import "./survey-page.css";
import { useDueSurvey, useSurvey } from "./use-survey";

/** Leads to what is still to be answered, with its row opened where rows are folded. */
function showQuestion(id: number) {
  const place = document.getElementById(`question${id}`);
  place?.scrollIntoView({ block: "center" });
  // Takes the first match in the question: an enabled input or, with folded rows, the summary,
  // which stands before its radios. Locked fields are passed over. The focus must not scroll, or
  // it could undo the centring above.
  place?.querySelector<HTMLElement>("input:enabled, summary")?.focus({ preventScroll: true });
}

function Questionnaire({ due }: { due: Parameters<typeof useSurvey>[0] }) {
  // With no survey due, form is undefined and the button reads Next. send then finds no question
  // to complain about and goes straight on to saving.
  const { form, answers, answer, send } = useSurvey(due);
  return (
    <>
      <div id="Confirm_msg_Survey">
        {form ? (
          <>
            <h1>
              <Markup>{form.header}</Markup>
            </h1>
            {form.info && (
              <p className="survey-info">
                <Markup>{form.info}</Markup>
              </p>
            )}
            {form.sections.map(({ id, heading, questions }) => (
              <section key={id}>
                <h2>
                  <Markup>{heading}</Markup>
                </h2>
                {questions.map((question) => (
                  <QuestionFields
                    key={question.id}
                    question={question}
                    given={givenTo(question, answers)}
                    onAnswer={(given) => answer(question, given)}
                  />
                ))}
              </section>
            ))}
          </>
        ) : (
          <p>{text("survey_noneDue", "There are no questions for you at the moment.")}</p>
        )}
      </div>
      <Button size="md" onClick={() => void send().then((missing) => missing && showQuestion(missing.id))}>
        {form ? text("default_save", "Save") : text("default_next", "Next")}
      </Button>
    </>
  );
}

export const SurveyPage = () => (
  <div className="survey">
    <SignInBar />
    <main>
      <Loaded query={useDueSurvey()}>{(due) => <Questionnaire due={due} />}</Loaded>
    </main>
    <footer id="footerDivId">
      <FooterLine />
    </footer>
  </div>
);
