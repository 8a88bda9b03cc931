/*
 * Starts the service: reads the settings, builds the client if needed, then runs. If a step fails,
 * it prints the reason and exits with code 1.
 */
import "./core/signals";

const unknownName =
  "The name in HOST is unknown here. Use an address of this machine, such as HOST=127.0.0.1.";

const notListening: Record<string, string> = {
  EADDRINUSE: "Another program listens there already. Choose another port, such as PORT=8081.",
  EACCES: "This user may not listen at that port. Choose one from 1024 on, such as PORT=8080.",
  EADDRNOTAVAIL: "This machine does not have the address in HOST.",
  ENOTFOUND: unknownName,
  EAI_AGAIN: unknownName,
};

try {
  // Loaded only now, so that a signal ends the process also while the rest loads.
  const [{ readConfig }, { buildClientIfNeeded }] = await Promise.all([
    import("./core/config"),
    import("../build/if-needed"),
  ]);
  const config = readConfig();
  await buildClientIfNeeded();
  const { run } = await import("./run");
  await run(config);
} catch (error) {
  const { SettingsError } = await import("./core/settings");
  const { code, syscall } = error as NodeJS.ErrnoException;
  const isKnown = error instanceof SettingsError;
  // The same code can come from other system calls, so the hints apply to these two only. EACCES
  // from "listen" gets the hint about ports; from opening a file it is printed as the whole error.
  const isOfListening = syscall === "listen" || syscall === "getaddrinfo";
  console.error((isOfListening && code && notListening[code]) || (isKnown ? error.message : error));
  process.exit(1);
}
