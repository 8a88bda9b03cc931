import "./core/signals";

const notListening: Record<string, string> = {
  EADDRINUSE: "Another program listens there already. Choose another port, such as PORT=8081.",
  EACCES: "This user may not listen at that port. Choose one from 1024 on, such as PORT=8080.",
  EADDRNOTAVAIL: "This machine does not have the address in HOST.",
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
  console.error((syscall === "listen" && code && notListening[code]) || (isKnown ? error.message : error));
  process.exit(1);
}
