import { type AddressInfo, createServer, type Socket } from "node:net";
import { createInterface } from "node:readline";
import { createServer as createTlsServer } from "node:tls";

/** Self-signed, as a mail server's own certificate mostly is. */
const certificate = {
  cert: `-----BEGIN CERTIFICATE-----
MIIBjTCCATOgAwIBAgIUfM27aSUu/RKCeTuAzxGBMmog2sEwCgYIKoZIzj0EAwIw
GzEZMBcGA1UEAwwQbWFpbC5leGFtcGxlLm9yZzAgFw0yNjEyMjcwODQyMDJaGA8y
MTI2MTIwMzA4NDIwMlowGzEZMBcGA1UEAwwQbWFpbC5leGFtcGxlLm9yZzBZMBMG
ByqGSM49AgEGCCqGSM49AwEHA0IABComtOwFeN5PxiMST9uHnp0Qtna3xbJOvAQM
zEWqQ32qkLeBxelipWPrdPQepPQaDP8jDeoGuVkxQGEU4v2+tJCjUzBRMB0GA1Ud
DgQWBBSuaa9qe5jkHo9dsuluzzz3/Ce6djAfBgNVHSMEGDAWgBSuaa9qe5jkHo9d
suluzzz3/Ce6djAPBgNVHRMBAf8EBTADAQH/MAoGCCqGSM49BAMCA0gAMEUCIQDH
7gXrAPlGCVhkpKLY6bL1POb3H6piysWcTWz97TsmqgIgMW+GXmWzy1srVApCgyDs
hwoAW/xA/RLQX23qZ+ZTAhI=
-----END CERTIFICATE-----`,
  key: `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgEXOTFElpvfB8vA0U
+FnrstDVMUSBXXr1XFUxjqTn7p2hRANCAAQqJrTsBXjeT8YjEk/bh56dELZ2t8Wy
TrwEDMxFqkN9qpC3gcXpYqVj63T0HqT0Ggz/Iw3qBrlZMUBhFOL9vrSQ
-----END PRIVATE KEY-----`,
};

interface Mail {
  to: string[];
  /** Headers and body, with the long lines of quoted-printable joined again. */
  data: string;
}

/** A mail server on this machine that stores what it accepts: everything, unless `refusal` gives an answer to a command. */
export async function startSmtpServer(
  refusal: (command: string) => string | undefined = () => undefined,
  { encrypts = false } = {},
) {
  const mails: Mail[] = [];
  const serve = (socket: Socket) => {
    let to: string[] = [];
    let lines: string[] | undefined;
    socket.on("error", () => {}).write("220 ready\r\n");
    createInterface({ input: socket, crlfDelay: Number.POSITIVE_INFINITY })
      .on("error", () => {})
      .on("line", (line) => {
        if (lines && line !== ".") return void lines.push(line);
        if (lines) mails.push({ to, data: lines.join("\n").replaceAll("=\n", "") });
        const refused = lines ? undefined : refusal(line);
        if (refused) return void socket.write(`${refused}\r\n`);
        if (line.startsWith("MAIL FROM")) to = [];
        to.push(...(/^RCPT TO:<(.*)>/.exec(line)?.slice(1) ?? []));
        lines = line === "DATA" ? [] : undefined;
        socket.write(lines ? "354 go on\r\n" : "250 ok\r\n");
      });
  };
  const server = (encrypts ? createTlsServer(certificate, serve) : createServer(serve)).listen(
    0,
    "127.0.0.1",
  );
  await new Promise((listening) => server.once("listening", listening));
  return {
    url: `${encrypts ? "smtps" : "smtp"}://127.0.0.1:${(server.address() as AddressInfo).port}`,
    mails,
    close: () => server.close(),
  };
}
