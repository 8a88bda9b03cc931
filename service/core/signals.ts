/** Nothing needs finishing while the service starts. A container's first process would ignore the signals by itself. */
let stop = () => process.exit();

/** Says what SIGINT and SIGTERM do from now on. */
export function onStop(action: () => void) {
  stop = action as typeof stop;
}

for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, () => stop());
