/** For tests: a LAN printer on a port of this machine that takes real jobs and can be as troublesome as real ones. */
import { type AddressInfo, createServer, type Socket } from "node:net";
import { setTimeout as pause } from "node:timers/promises";
import { paperOf } from "./paper.ts";

export interface StandInPrinter {
  port: number;
  /** What arrived, one entry for each connection. */
  jobs: Buffer[];
  /** The slips as printed on 80 mm paper. */
  slips(): string[];
  /** `drop`: hangs up after the first bytes. `slow`: reads only after a while. `hold`: never says goodbye. `talk`: reports its state while it reads. */
  mood: "good" | "drop" | "slow" | "hold" | "talk";
  stop(): Promise<void>;
}

async function readAndTalk(socket: Socket, print: (bytes: Buffer) => void): Promise<void> {
  for await (const bytes of socket) {
    print(bytes);
    socket.write("ready");
    await pause(1000);
  }
}

export async function startStandInPrinter(port = 0): Promise<StandInPrinter> {
  const sockets = new Set<{ destroy(): void }>();
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    sockets.add(socket);
    const job = printer.jobs.push(Buffer.alloc(0)) - 1;
    socket.on("error", () => undefined);
    if (printer.mood === "drop") {
      // As a printer whose power goes; not before it has got something, however slow this machine is.
      socket.once("readable", () => socket.resetAndDestroy());
      return;
    }
    const print = (bytes: Buffer) => {
      printer.jobs[job] = Buffer.concat([printer.jobs[job]!, bytes]);
    };
    const read = () => socket.on("data", print);
    if (printer.mood === "slow") setTimeout(read, 600);
    else if (printer.mood === "talk") readAndTalk(socket, print).catch(() => undefined);
    else read();
    if (printer.mood !== "hold") socket.on("end", () => socket.end());
  });
  const printer: StandInPrinter = {
    port,
    jobs: [],
    mood: "good",
    slips: () => printer.jobs.filter((job) => job.length > 0).map((job) => paperOf(job, 48)),
    stop: () =>
      new Promise((resolve) => {
        for (const socket of sockets) socket.destroy();
        server.close(() => resolve());
      }),
  };
  await new Promise<void>((ready) => server.listen(port, "127.0.0.1", ready));
  printer.port = (server.address() as AddressInfo).port;
  return printer;
}
