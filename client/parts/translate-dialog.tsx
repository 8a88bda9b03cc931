import { Button, Group, NativeSelect, Textarea } from "@mantine/core";
import { useEffect, useState } from "react";
import { type Language, translateTyped, translationToSave } from "../common/texts/translation";
import { DialogFrame } from "./dialog-frame";
import "./translate-dialog.css";

interface Props {
  opened: boolean;
  onClose(): void;
  /** What the page's field holds: the text to be translated each time the dialog opens. */
  text: string;
  /** Gets the translation for that field. */
  onSave(translation: string): void;
  languages: readonly Language[];
  /** The element ids, which differ by page. */
  ids: { dialog: string; source: string; result: string; notice: string; target: string };
  /** The buttons stand in the order given here. */
  texts: {
    title: string;
    placeholder: string;
    buttons: Partial<Record<"translate" | "reset" | "save", string>>;
  };
}

/** Translates a text for the field of a page. It keeps what it shows while it is closed. */
export function TranslateDialog({ opened, onClose, text, onSave, languages, ids, texts }: Props) {
  const [source, setSource] = useState(text);
  const [target, setTarget] = useState(languages[0]?.[0] ?? "en");
  const [notice, setNotice] = useState<string>();
  // Undefined until the first translation, so that the placeholder cannot be saved.
  const [result, setResult] = useState<string>();
  const [resultLanguage, setResultLanguage] = useState<string>();
  const [isBusy, setBusy] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is typed on the page later belongs to the next opening.
  useEffect(() => {
    if (opened) setSource(text.trim());
  }, [opened]);

  const actions = {
    async translate() {
      setBusy(true);
      const answer = await translateTyped(source, target);
      setBusy(false);
      setNotice(answer.notice);
      if (answer.translated === undefined) return;
      setResult(answer.translated);
      setResultLanguage(target);
    },
    reset() {
      setSource("");
      setResult("");
    },
    save() {
      const translation = translationToSave(result ?? "");
      if (!translation) return;
      onSave(translation);
      onClose();
    },
  };
  return (
    <DialogFrame id={ids.dialog} title={texts.title} opened={opened} onClose={onClose} persistent>
      <p id={ids.notice} className="translate-notice" role="status">
        {notice}
      </p>
      <NativeSelect
        id={ids.target}
        aria-label={texts.title}
        value={target}
        onChange={(event) => setTarget(event.currentTarget.value)}
        data={languages.map(([value, label]) => ({ value, label }))}
      />
      <Textarea
        id={ids.source}
        aria-label={texts.placeholder}
        placeholder={texts.placeholder}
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
        lang={result && resultLanguage}
      >
        {result ?? <span className="translate-none">{texts.buttons.translate}</span>}
      </output>
      <Group justify="flex-end" mt="md" gap="xs">
        {Object.entries(texts.buttons).map(([action, label]) => (
          <Button
            key={action}
            px="md"
            variant={action === "save" ? "filled" : "default"}
            loading={isBusy && action === "translate"}
            disabled={isBusy && action !== "translate"}
            onClick={() => void actions[action as keyof typeof actions]()}
          >
            {label}
          </Button>
        ))}
      </Group>
    </DialogFrame>
  );
}
