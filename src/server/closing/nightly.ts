/**
 * The evening's closing goes out by itself: in the first half hour after midnight in India every shop that kept books
 * receives the day that has just ended, once. Of several servers one does it.
 */
import { isNull } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { tenant } from "../../db/schema.ts";
import { nowMs } from "../../shared/clock.ts";
import type { DayKey } from "../../shared/days.ts";
import { cashLists } from "../../utils/restaurantOmniEngine/merge/drawerCash.ts";
import { hasRecordIn, listShopsWithBooks } from "../restaurant/snapshots.ts";
import { getTenantWhatsAppButtonConfig } from "../whatsapp/index.ts";
import { getIstClock, getIstDateKey } from "./indianTime.ts";
import { sendDailyClosingReport } from "./send.ts";
import { sentLog } from "./sentLog.ts";

const firingMs = 30_000;
const hourMs = 60 * 60 * 1000;
/** A mail server that answers slowly must not hold up everybody behind it, nor should hundreds reach it at once. */
const atOnce = 5;

let stopRunning: (() => Promise<void>) | undefined;

/** Answers how to end it: whatever is being sent then is finished first. Started twice, it runs once. */
export function startNightlyClosingScheduler(): () => Promise<void> {
  if (stopRunning) return stopRunning;
  const stopped = new AbortController();
  let firing: Promise<void> | undefined;
  const timer = setInterval(() => {
    if (firing) return;
    firing = runNightlyClosing(stopped.signal)
      .catch((error) => console.error("[MidnightClosing] The run stopped:", error))
      .finally(() => {
        firing = undefined;
      });
  }, firingMs).unref();
  stopRunning = async () => {
    stopRunning = undefined;
    clearInterval(timer);
    stopped.abort();
    await firing;
  };
  return stopRunning;
}

/** One firing: sends what is due. A night missed while no server ran is not sent later. */
export async function runNightlyClosing(stopped?: AbortSignal): Promise<void> {
  const { hour, minute } = getIstClock();
  if (hour !== 0 || minute > 30) return;
  const day = getIstDateKey(nowMs() - 6 * hourMs);
  const taken = await sentLog().taken(day);
  const due = (await listShops()).filter((shop) => !taken.has(shop));
  const next = async (): Promise<void> => {
    for (let shop = due.shift(); shop !== undefined && !stopped?.aborted; shop = due.shift()) {
      await closeShop(shop, day).catch((error) => console.error(`[MidnightClosing] ${shop} (${day}) failed:`, error));
    }
  };
  await Promise.all(Array.from({ length: atOnce }, next));
}

/** With a database only its shops count: the books of others were left behind. */
async function listShops(): Promise<string[]> {
  if (!isDatabaseConfigured) return listShopsWithBooks();
  const rows = await db.select({ id: tenant.id }).from(tenant).where(isNull(tenant.deletedAt));
  return rows.map(({ id }) => id);
}

async function closeShop(shop: string, day: DayKey): Promise<void> {
  const { nightlyClosingEnabled } = await getTenantWhatsAppButtonConfig(shop);
  if (!nightlyClosingEnabled) return;
  // A kirana keeps its bills on the counter; it must not be told that it sold nothing.
  if (!(await hasRecordIn(shop, money))) return;
  const log = sentLog();
  if (!(await log.take(shop, day))) return;

  const sent = await sendDailyClosingReport(shop, day).catch((error) => {
    console.error(`[MidnightClosing] ${shop} (${day}) could not be closed:`, error);
  });
  const { emailSent = false, whatsappSent = false, emailTarget, whatsappTarget } = sent ?? {};
  if (emailSent || whatsappSent) {
    const flags = `(email=${emailSent}, wa=${whatsappSent})`;
    console.info(`[MidnightClosing 12:00 AM IST] Sent ${day} 4-Page DayBook for ${shop} ${flags}`);
  } else if (!sent || emailTarget || whatsappTarget) await log.giveBack(shop, day);
}

/** Only a restaurant writes them; a party's payments stand in its order. Of a kirana vendors and salaries come here, but not its sales. */
const money = [...cashLists, "eventOrders"];
