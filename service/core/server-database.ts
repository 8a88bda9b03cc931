import { connect, type Socket } from "node:net";
import { setTimeout } from "node:timers/promises";
import pg from "pg";
import { SettingsError } from "./settings";

const patience = 60_000;

/**
 * Ends a connection whose query gets no answer because its machine is gone. TCP itself tries for up to 15 minutes to
 * deliver what was sent last, and meanwhile asks nothing else.
 */
function endWhenUnreachable(stream: Socket, silence: number) {
  const { remoteAddress: host, remotePort: port } = stream;
  if (!host || !port) return;
  stream.setTimeout(silence).on("timeout", () => {
    const probe = connect({ host, port, timeout: 5000 });
    const giveUp = () => {
      probe.destroy();
      stream.destroy();
    };
    probe.on("error", giveUp).on("timeout", giveUp);
    probe.on("connect", () => {
      probe.destroy();
      stream.setTimeout(silence);
    });
  });
}

export function openPool(url: string, silence = 10_000) {
  const pool = new pg.Pool({
    connectionString: url,
    max: 10,
    connectionTimeoutMillis: 5000,
    // A server that restarted knows nothing of its old connections, and says so only when asked.
    keepAlive: true,
    keepAliveInitialDelayMillis: 10_000,
    // JIT compilation takes longer than any of our queries. A frozen process must not keep its locks.
    onConnect: (connection) =>
      connection.query("set jit = off; set idle_in_transaction_session_timeout = '15s'"),
  });
  // A lost connection must not crash the process; the next query opens a new one.
  pool.on("error", () => {});
  pool.on("connect", (connection) => {
    connection.on("error", () => {});
    endWhenUnreachable(
      (connection as unknown as { connection: { stream: Socket } }).connection.stream,
      silence,
    );
  });
  return pool;
}

/** Wrong names and passwords stay wrong; anything else may be a server that is still starting. */
const isFinal = (code = "") => /^(28|3D)/.test(code);

/** The library's own words for it are "SASL: SCRAM-SERVER-FIRST-MESSAGE: client password must be a string". */
const lacksPassword = (message = "") => /^SASL.*password must be/.test(message);

/** The pool's first connection. Machines and containers often start before their database does. */
export async function waitForServer(pool: pg.Pool): Promise<pg.PoolClient> {
  const giveUpAt = Date.now() + patience;
  for (let isFirst = true; ; isFirst = false) {
    try {
      return await pool.connect();
    } catch (error) {
      const { code, message } = error as NodeJS.ErrnoException;
      if (lacksPassword(message))
        throw new SettingsError("The database asks for a password, and DATABASE_URL has none.");
      const reason = message || code;
      if (isFinal(code) || Date.now() > giveUpAt)
        throw new SettingsError(`The database cannot be used: ${reason}`);
      if (isFirst) console.log(`Waiting for the database: ${reason}`);
      await setTimeout(500);
    }
  }
}
