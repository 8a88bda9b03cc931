import { Button, Radio } from "@mantine/core";
import { IconCircleCheck } from "@tabler/icons-react";
import { useState } from "react";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { contextAsNumbers } from "../../../common/signed-in/user";
import type { Alias } from "../../../common/texts/use-aliases";
import { DialogFrame } from "../../../parts/dialog-frame";
import { Fields, FormButtons } from "../../../parts/form/record-form";
import { Loaded } from "../../../parts/loaded";
import type { Subject } from "./hand-over";
import classes from "./posts.module.css";

interface Props {
  opened: boolean;
  onClose(): void;
  alias: Alias;
}

export function ScoreDialog({ subject, alias, ...frame }: Props & { subject: Subject }) {
  const { id, sourceType, commentText: flag } = subject;
  const body = { id, projectId: contextAsNumbers().projectId, sourceType, flag };
  const query = useService(
    "restListenWsUrl",
    "sumOfScores",
    frame.opened ? body : undefined,
    asOperation("sumOfScores"),
  );
  return (
    <DialogFrame id="score" title={alias("sentimentScore", "Sentiment Score")} {...frame}>
      <Loaded query={query}>
        {({ score }) => (
          <div className={classes.scores}>
            <h3>{alias("sentimentScore", "Sentiment Score:")}</h3>
            <p>
              <strong data-tone={score.finalScore >= 0 ? "good" : "bad"}>{score.finalScore}</strong>
            </p>
            <h3>{alias("scoreSummary", "Score Summary:")}</h3>
            <p>
              <span>
                <strong data-tone="good">{score.posScore}</strong> positive
              </span>
              <span>
                <strong data-tone="bad">{score.negScore}</strong> negative
              </span>
            </p>
          </div>
        )}
      </Loaded>
    </DialogFrame>
  );
}

export function LanguageDialog({ onChoose, alias, ...frame }: Props & { onChoose(language: string): void }) {
  const [language, setLanguage] = useState("B");
  const title = alias("pleaseSelectTheLanguage", "Please select the language");
  const getTweetsForPOI = () => {
    frame.onClose();
    onChoose(language);
  };
  return (
    <DialogFrame id="switchLanguage" title={title} {...frame}>
      <Radio.Group aria-label={title} value={language} onChange={setLanguage}>
        <Fields>
          <Radio value="E" label={alias("english", "English")} />
          <Radio value="T" label={alias("alternate", "Alternate")} />
          <Radio value="B" label={alias("bothLanguages", "Both Languages")} />
        </Fields>
      </Radio.Group>
      <FormButtons>
        <Button leftSection={<IconCircleCheck size={18} />} onClick={getTweetsForPOI}>
          {alias("go", "GO")}
        </Button>
      </FormButtons>
    </DialogFrame>
  );
}
