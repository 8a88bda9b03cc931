import "./core/signals";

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
  const isTaken = (error as NodeJS.ErrnoException).code === "EADDRINUSE";
  if (isTaken)
    console.error("Another program listens there already. Choose another port, such as PORT=8081.");
  else console.error(error instanceof SettingsError ? error.message : error);
  process.exit(1);
}
