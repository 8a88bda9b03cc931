import { Button, MantineProvider } from "@mantine/core";
import "@mantine/core/styles/default-css-variables.layer.css";
import "@mantine/core/styles/baseline.layer.css";
import "@mantine/core/styles/global.layer.css";
import { Component, type ReactNode, StrictMode } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { startPage } from "../navigation/start-page";
import { signedOut } from "../signed-in/user";
import { text } from "../texts/labels";
import { tellCutPastes } from "./cut-paste";
import { showFailure } from "./failure";
import { providerProps } from "./theme";
import { keepTranslatedTexts } from "./translated-texts";

/** The error boundary: reports a crashed screen and offers a reload. */
export class CatchAll extends Component<{ children: ReactNode }, { isBroken: boolean }> {
  state = { isBroken: false };
  static getDerivedStateFromError = () => ({ isBroken: true });
  componentDidCatch(error: unknown) {
    showFailure(error);
  }
  render() {
    if (!this.state.isBroken) return this.props.children;
    return (
      <Button variant="light" mx="auto" my="15vh" display="block" onClick={() => location.reload()}>
        {text("default_refresh", "Refresh")}
      </Button>
    );
  }
}

/** Puts a screen into the page. */
export function openPage(screen: ReactNode, title?: string) {
  const root = createRoot(startPage(title));
  signedOut.subscribe(() => root.unmount());
  tellCutPastes();
  keepTranslatedTexts();
  // At once: otherwise the browser first draws a frame of the empty page, and the screen's requests wait for it.
  flushSync(() =>
    root.render(
      <StrictMode>
        <MantineProvider {...providerProps}>
          <CatchAll>{screen}</CatchAll>
        </MantineProvider>
      </StrictMode>,
    ),
  );
}
