const everySeconds = 20;

/** Runs `load` whenever somebody comes back to this tab. Returns the clean-up function. */
export function onReturn(load: () => void) {
  const run = () => document.hidden || load();
  document.addEventListener("visibilitychange", run);
  return () => document.removeEventListener("visibilitychange", run);
}

/** Asks now and every 20 seconds, while the page is visible. Returns the clean-up function. */
export function askWhileVisible(ask: () => Promise<void>) {
  let isAsking = false;
  const run = async () => {
    if (document.hidden || isAsking) return;
    isAsking = true;
    await ask().finally(() => {
      isAsking = false;
    });
  };
  const timer = setInterval(run, everySeconds * 1000);
  document.addEventListener("visibilitychange", run);
  void run();
  return () => {
    clearInterval(timer);
    document.removeEventListener("visibilitychange", run);
  };
}
