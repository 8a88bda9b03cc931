import { type ReactNode, useEffect, useReducer, useRef } from "react";
import { EntryFrame } from "./entry-frame";
import { drawLanguageMenu } from "./language-menu";
import { loadLanguageList, loadTexts } from "./languages";

// React runs an effect twice in development, and what follows the texts may work only once.
let hasStarted = false;

interface Props {
  /** Drawn again when the texts arrive or change. */
  children(): ReactNode;
  languageMenu?: "open" | "locked" | "none";
  /** Runs once the texts are there. */
  onTexts?(): unknown;
}

/** The frame around a screen that people may open without a sign-in: it loads the texts and offers the languages. */
export function VisitorFrame({ children, languageMenu = "open", onTexts }: Props) {
  const menu = useRef<HTMLDivElement>(null);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (hasStarted) return;
    hasStarted = true;
    void loadTexts().then(async () => {
      redraw();
      onTexts?.();
      const languages = languageMenu === "none" ? [] : await loadLanguageList();
      if (menu.current)
        drawLanguageMenu(menu.current, languages, languageMenu === "open" ? redraw : undefined);
    });
  }, [languageMenu, onTexts]);
  return (
    <EntryFrame>
      {children()}
      {languageMenu !== "none" && <div id="divMenu" ref={menu} />}
    </EntryFrame>
  );
}
