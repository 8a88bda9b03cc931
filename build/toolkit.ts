import {
  convertCssVariables,
  DEFAULT_THEME,
  defaultCssVariablesResolver,
  mergeMantineTheme,
} from "@mantine/core";
import type { Plugin } from "vite";
import { colorsInUse, theme } from "../client/common/screen/theme.ts";

/** Stops the build where a new version of the toolkit no longer has the file, which would quietly bring its own back. */
function replaceFile(name: string, path: string, code: string): Plugin {
  let isReplaced = false;
  return {
    name,
    enforce: "pre",
    load(id) {
      if (!id.endsWith(path)) return undefined;
      isReplaced = true;
      return code;
    },
    generateBundle() {
      if (!isReplaced) this.error(`No page asked for ${path}, which build/toolkit.ts replaces.`);
    },
  };
}

/**
 * Puts the theme's variables in place of the toolkit's default ones, so that no page has to work them out.
 * The dark scheme and the unused colours are left out: the browser resolves every variable at each page's start.
 */
export function themeVariables(): Plugin {
  const whole = mergeMantineTheme(DEFAULT_THEME, theme);
  const unused = Object.keys(whole.colors).filter((color) => !colorsInUse.includes(color));
  const isUsed = (name: string) => !unused.some((color) => name.startsWith(`--mantine-color-${color}-`));
  const used = (all: object) => Object.fromEntries(Object.entries(all).filter(([name]) => isUsed(name)));
  const { variables, light } = defaultCssVariablesResolver(whole);
  const css = convertCssVariables({ variables: used(variables), light: used(light), dark: {} }, ":root");
  return replaceFile("theme-variables", "/default-css-variables.layer.css", `@layer mantine {${css}}`);
}

/**
 * The toolkit's `useId` takes its random id only after mounting, for the sake of pages rendered on a server, and so
 * renders every field twice. This one has it from the start.
 */
export function immediateIds(): Plugin {
  const code = `
    import { useState } from "react";
    import { randomId } from "../utils/random-id/random-id.mjs";
    export function useId(given) {
      const [own] = useState(randomId);
      return typeof given === "string" ? given : own;
    }`;
  return {
    ...replaceFile("immediate-ids", "@mantine/hooks/esm/use-id/use-id.mjs", code),
    apply: "build",
  };
}
