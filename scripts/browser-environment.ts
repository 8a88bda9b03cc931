import { builtinEnvironments, type Environment } from "vitest/runtime";

const browser = builtinEnvironments["happy-dom"];

/** The pages' test environment. It adds only what Node lacks, and the storage of newer Nodes holds nothing. */
export default {
  ...browser,
  setup(global, options) {
    for (const name of ["localStorage", "sessionStorage"]) Reflect.deleteProperty(global, name);
    return browser.setup(global, options);
  },
} satisfies Environment;
