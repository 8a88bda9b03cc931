/*
 * Starts a page: openPage sets title and language, starts the analytics, and renders the given
 * screen into the element "root" inside the theme provider and CatchAll. Failures take two ways to
 * showFailure: errors thrown while rendering go through CatchAll, rejected promises that nobody
 * handles through a window listener.
 */
import { MantineProvider } from "@mantine/core";
import "@mantine/core/styles/default-css-variables.layer.css";
import "@mantine/core/styles/baseline.layer.css";
import "@mantine/core/styles/global.layer.css";
import { Component, type ReactNode, StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { startAnalytics } from "./analytics";
import "./base.css";
import { showFailure } from "./request";
import { session } from "./stores";
import { theme } from "./theme";

const languageTags: Record<string, string> = {
  "5": "ja",
  "7": "de",
  "8": "sv",
  "11": "nl",
  "14": "fr",
  "24": "es",
  "26": "en-GB",
  "27": "da",
  "28": "nb",
};

/** The last resort: a screen that breaks says so instead of vanishing. */
export class CatchAll extends Component<{ children: ReactNode }, { isBroken: boolean }> {
  state = { isBroken: false };
  /**
   * Runs before componentDidCatch and switches render to null; the report itself follows there.
   */
  static getDerivedStateFromError = () => ({ isBroken: true });
  componentDidCatch(error: unknown) {
    showFailure(error);
  }
  render() {
    // Rendering the children again could throw again. Nothing sets isBroken back, so the screen
    // stays empty until the page is loaded anew.
    return this.state.isBroken ? null : this.props.children;
  }
}

export const setLanguageTag = () => {
  // A stored "11" gives "nl"; a missing or unlisted id gives "en".
  document.documentElement.lang = languageTags[session.get("sessionLanguageId") ?? ""] ?? "en";
};

/** For what nobody waits for at first sight. */
export const whenIdle = (work: () => void) => void (window.requestIdleCallback ?? setTimeout)(work);

/** Puts a screen into the page. */
export function openPage(screen: ReactNode, title = "Quorvane®") {
  document.title = title;
  setLanguageTag();
  startAnalytics();
  // An error boundary does not see rejected promises, so they need this listener of their own.
  window.addEventListener("unhandledrejection", ({ reason }) => showFailure(reason));
  const root = document.getElementById("root");
  if (!root) throw new Error("The page has no root.");
  createRoot(root).render(
    <StrictMode>
      <MantineProvider theme={theme} defaultColorScheme="light" forceColorScheme="light">
        <CatchAll>{screen}</CatchAll>
      </MantineProvider>
    </StrictMode>,
  );
}
