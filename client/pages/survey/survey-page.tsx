import { Button } from "@mantine/core";
import { text } from "../../common/texts/labels";
import { Markup } from "../../common/texts/markup";
import { FooterLine } from "../../frame/footer-line";
import { SignInBar } from "../../frame/sign-in-bar";
import { Spinner } from "../../parts/note";
import { givenTo } from "./answers";
import { QuestionFields } from "./question-fields";
import "./survey-page.css";
import { useSurvey } from "./use-survey";

/** Leads to what is still to be answered, with its row opened where rows are folded. */
function showQuestion(id: number) {
  const place = document.getElementById(`question${id}`);
  place?.scrollIntoView({ block: "center" });
  place?.querySelector<HTMLElement>("input:enabled, summary")?.focus({ preventScroll: true });
}

export function SurveyPage() {
  const { form, state, answers, answer, save } = useSurvey();
  return (
    <div className="survey">
      <SignInBar />
      <main>
        <div id="Confirm_msg_Survey">
          {state === "loading" && <Spinner />}
          {form && (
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
          )}
          {!form && state === "loaded" && (
            <p>{text("survey_noneDue", "There are no questions for you at the moment.")}</p>
          )}
        </div>
        {state === "failed" && (
          <Button size="md" onClick={() => location.reload()}>
            {text("default_refresh", "Refresh")}
          </Button>
        )}
        {state === "loaded" && (
          <Button
            size="md"
            onClick={() => void save().then((missing) => missing && showQuestion(missing.id))}
          >
            {form ? text("default_save", "Save") : text("default_next", "Next")}
          </Button>
        )}
      </main>
      <footer id="footerDivId">
        <FooterLine />
      </footer>
    </div>
  );
}
