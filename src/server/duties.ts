/**
 * What the server does of its own accord once it listens. Each duty starts without being waited for, its failure
 * stops nothing else, and what it returns ends it when the server stops. A new duty adds its line here.
 */
import { holdDuty } from "../db/leases.ts";
import { startNightlyClosingScheduler } from "./closing/nightly.ts";
import { keepSendingNotices } from "./platform/notices.ts";
import { syncActiveReleaseWithPackageJson } from "./platform/releases.ts";
import { keepWhatsAppLinks } from "./whatsapp/index.ts";

export interface Duty {
  name: string;
  /** May answer the way to stop: a timer to clear, a connection to close. */
  start(): Stop | undefined | Promise<Stop | undefined>;
}
export type Stop = () => void | Promise<void>;

export const duties: readonly Duty[] = [
  {
    name: "Keeping the shops' WhatsApp links",
    start: keepWhatsAppLinks,
  },
  {
    name: "Offering this server's own release",
    start: () => syncActiveReleaseWithPackageJson(true).then(() => undefined),
  },
  { name: "Sending the operator's notices", start: keepSendingNotices },
  { name: "The nightly closing", start: () => holdDuty("nightly-closing", startNightlyClosingScheduler) },
];
