/** For tests: an SMTP server on a free port that takes every message and keeps it. */
import { once } from "node:events";
import { type AddressInfo, createServer, type Socket } from "node:net";

export interface Mailbox {
  messages: { to: string; content: string }[];
  /** The newest code mailed to an address. */
  codeFor(address: string): string;
  close(): Promise<void>;
}

/** Points the server's mail settings at itself. */
export async function openMailbox(): Promise<Mailbox> {
  const messages: Mailbox["messages"] = [];
  const server = createServer((socket) => receive(socket, (message) => messages.push(message)));
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  Object.assign(process.env, {
    SMTP_HOST: "127.0.0.1",
    SMTP_PORT: String((server.address() as AddressInfo).port),
    SMTP_SECURE: "false",
    SMTP_USER: "shop@quenvo.test",
    SMTP_PASS: "mailbox",
  });
  return {
    messages,
    codeFor(address) {
      const message = messages.findLast(({ to }) => to === address);
      return message?.content.match(/OTP is: (\d{6})/)?.[1] ?? `no code for ${address}`;
    },
    close: () => new Promise((resolve) => server.close(() => resolve())),
  };
}

function receive(socket: Socket, keep: (message: { to: string; content: string }) => void): void {
  let unread = "";
  let to = "";
  let isData = false;
  const say = (line: string) => socket.write(`${line}\r\n`);
  socket.on("error", () => socket.destroy());
  socket.on("data", (bytes) => {
    unread += bytes.toString("utf8");
    for (;;) {
      const end = isData ? "\r\n.\r\n" : "\r\n";
      const at = unread.indexOf(end);
      if (at < 0) return;
      const line = unread.slice(0, at);
      unread = unread.slice(at + end.length);
      if (isData) {
        isData = false;
        keep({ to, content: line });
        say("250 kept");
      } else if (/^EHLO/i.test(line)) say("250-mailbox\r\n250 AUTH PLAIN");
      else if (/^AUTH/i.test(line)) say("235 welcome");
      else if (/^RCPT/i.test(line)) {
        to = line.match(/<(.*)>/)?.[1] ?? "";
        say("250 ok");
      } else if (/^DATA/i.test(line)) {
        isData = true;
        say("354 go on");
      } else if (/^QUIT/i.test(line)) socket.end("221 bye\r\n");
      else say("250 ok");
    }
  });
  say("220 mailbox");
}
