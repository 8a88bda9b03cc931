import { Button, Group, NativeSelect, Textarea } from "@mantine/core";
import { useEffect, useState } from "react";
import { text as label } from "../common/texts/labels";
import { type Language, translateTyped, translationToSave } from "../common/texts/translation";
import { BusyButton } from "./busy-button";
import { DialogFrame } from "./dialog-frame";
import "./translate-dialog.css";

/** The element ids differ by page. */
export interface TranslateDialogIds {
  dialog: string;
  source: string;
  result: string;
  notice: string;
  target: string;
}

interface Props {
  opened: boolean;
  onClose(): void;
  /** What the page's field holds: the text to be translated each time the dialog opens. */
  text: string;
  /** Gets the translation for that field. */
  onSave(translation: string): void;
  languages: readonly Language[];
  ids: TranslateDialogIds;
}

/** Translates a text for the field of a page. It keeps what it shows while it is closed. */
export function TranslateDialog({ opened, onClose, text, onSave, languages, ids }: Props) {
  const [source, setSource] = useState(text);
  const [target, setTarget] = useState(languages[0]?.[0] ?? "en");
  const [notice, setNotice] = useState<string>();
  // Undefined until the first translation, so that the placeholder cannot be saved.
  const [translated, setTranslated] = useState<{ from: string; text: string; language?: string }>();
  // No other text may be replaced by it.
  const result = translated && (translated.from === source ? translated.text : "");
  const [isBusy, setBusy] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is typed on the page later belongs to the next opening.
  useEffect(() => {
    if (!opened) return;
    setSource(text.trim());
    setNotice(undefined);
  }, [opened]);

  const [title, placeholder, translateLabel] = [
    label("changeLanguage", "Change Language"),
    label("msg_enterText", "Enter Text"),
    label("msg_translate", "Translate"),
  ];

  async function translate() {
    setBusy(true);
    const answer = await translateTyped(source, target);
    setBusy(false);
    setNotice(answer.notice);
    if (answer.translated === undefined) return;
    setTranslated({ from: source, text: answer.translated, language: target });
  }
  function reset() {
    setSource("");
    setTranslated({ from: "", text: "" });
    setNotice(undefined);
  }
  function save() {
    const translation = translationToSave(result ?? "");
    if (!translation) return;
    onSave(translation);
    onClose();
  }
  return (
    <DialogFrame id={ids.dialog} title={title} opened={opened} onClose={onClose} persistent>
      <p id={ids.notice} className="translate-notice" role="status">
        {notice}
      </p>
      <NativeSelect
        id={ids.target}
        aria-label={title}
        value={target}
        onChange={(event) => setTarget(event.currentTarget.value)}
        data={languages.map(([value, label]) => ({ value, label }))}
      />
      <Textarea
        id={ids.source}
        aria-label={placeholder}
        placeholder={placeholder}
        rows={5}
        mt="sm"
        value={source}
        onChange={(event) => setSource(event.currentTarget.value)}
        aria-describedby={ids.notice}
        data-autofocus
      />
      <output
        id={ids.result}
        className="translate-result"
        htmlFor={ids.source}
        dir="auto"
        lang={result && translated?.language}
      >
        {result ?? <span className="translate-none">{translateLabel}</span>}
      </output>
      <Group justify="flex-end" mt="md" gap="xs">
        <BusyButton px="md" variant="default" isBusy={isBusy} onClick={translate}>
          {translateLabel}
        </BusyButton>
        <Button px="md" variant="default" disabled={isBusy} onClick={reset}>
          {label("default_reset", "Reset")}
        </Button>
        <Button px="md" disabled={isBusy} onClick={save}>
          {label("default_btncloseconversation", "Save")}
        </Button>
      </Group>
    </DialogFrame>
  );
}
