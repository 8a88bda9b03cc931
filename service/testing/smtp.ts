import { type AddressInfo, createServer } from "node:net";
import { createInterface } from "node:readline";

interface Mail {
  to: string[];
  /** Headers and body, with the long lines of quoted-printable joined again. */
  data: string;
}

/** A mail server on this machine that keeps what it accepts: everything, unless `refusal` gives an answer to a command. */
export async function startSmtpServer(refusal: (command: string) => string | undefined = () => undefined) {
  const mails: Mail[] = [];
  const server = createServer((socket) => {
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
  }).listen(0, "127.0.0.1");
  await new Promise((listening) => server.once("listening", listening));
  return {
    url: `smtp://127.0.0.1:${(server.address() as AddressInfo).port}`,
    mails,
    close: () => server.close(),
  };
}
