/**
 * Kitchen tickets on the counter's printer, each once. The counter's own come out when they are sent; those of waiters
 * and guests when they arrive, whatever the cashier is looking at. Several windows of one counter share the work.
 */
import { nowMs } from "../../shared/clock.ts";
import { showToast } from "../../ui/useToast.ts";
import { readJson, writeJson } from "../../utils/documents/index.ts";
import {
  getReceiptShopHeader,
  getThermalPrinterPrefs,
  kotReceipt,
  printReceipt,
  printReceiptViaPrinter,
} from "../../utils/printing/index.ts";
import {
  RESTAURANT_OMNI_UPDATED_EVENT,
  type RestaurantKot,
  RestaurantOmniEngine,
} from "../../utils/restaurantOmniEngine/index.ts";

/** A ticket that arrives later than this is cooked, or nobody waits for it any more. */
const freshMs = 30 * 60_000;
const mostRemembered = 300;

const keyOf = (businessId: string): string => `zr_pos_seen_kots_${businessId}`;

const ticketSlip = (businessId: string, kot: RestaurantKot) => {
  const slot = RestaurantOmniEngine.getTables(businessId).find(({ id }) => id === kot.tableId);
  const { shopName, tagline } = getReceiptShopHeader(businessId);
  const { customerName } = slot ?? {};
  return kotReceipt({ ...kot, ...(customerName && { customerName }) }, getThermalPrinterPrefs(), {
    shopName,
    ...(tagline && { tagline }),
  });
};

/** A ticket sent at this counter. Its printing may fail: the kitchen's screen has it all the same. */
export function printOwnTicket(businessId: string, kot: RestaurantKot): void {
  seenHere.add(kot.id);
  if (!getThermalPrinterPrefs().autoPrintKot) return;
  void inOneWindow(kot.id, () => printReceipt(ticketSlip(businessId, kot)));
}

const seenHere = new Set<string>();

/** Prints what arrives from now on, and what came while the counter was being restarted. */
export function printArrivingTickets(businessId: string): () => void {
  const isFirstTime = readJson<string[] | null>(keyOf(businessId), null) === null;
  const seen = new Set(readJson<string[]>(keyOf(businessId), []));
  const tickets = () => RestaurantOmniEngine.getState(businessId).kots;
  const remember = (kots: readonly RestaurantKot[]) => {
    if (kots.length === 0) return;
    for (const { id } of kots) seen.add(id);
    writeJson(keyOf(businessId), [...seen].slice(-mostRemembered));
  };
  if (isFirstTime) remember(tickets().slice(-mostRemembered));

  let soon: ReturnType<typeof setTimeout> | undefined;
  const look = () => {
    soon = undefined;
    const oldest = new Date(nowMs() - freshMs).toISOString();
    // Tickets stand oldest first: only the end of a year's list can be new.
    const kots = tickets();
    const fresh: RestaurantKot[] = [];
    for (let at = kots.length - 1; at >= 0 && kots.length - at <= mostRemembered; at--) {
      const kot = kots[at]!;
      if (kot.createdAt >= oldest && kot.status !== "SERVED" && !seen.has(kot.id)) fresh.unshift(kot);
    }
    remember(fresh);
    if (!getThermalPrinterPrefs().autoPrintKot) return;
    for (const kot of fresh) if (!seenHere.has(kot.id)) void inOneWindow(kot.id, () => printArrived(businessId, kot));
  };
  // A moment later, so that a ticket sent here is known as this counter's own.
  const lookSoon = () => {
    soon ??= setTimeout(look);
  };
  lookSoon();
  window.addEventListener(RESTAURANT_OMNI_UPDATED_EVENT, lookSoon);
  return () => {
    clearTimeout(soon);
    window.removeEventListener(RESTAURANT_OMNI_UPDATED_EVENT, lookSoon);
  };
}

/** No print dialog here: it would come up in the middle of another customer's bill. */
async function printArrived(businessId: string, kot: RestaurantKot): Promise<void> {
  try {
    await printReceiptViaPrinter(ticketSlip(businessId, kot));
  } catch {
    showToast(`KOT #${kot.kotNumber} (${kot.tableLabel}) print nahi hua. Kitchen ko bata dein.`, "warning", 10_000);
  }
}

/** Every window of the counter hears of a ticket; the first to ask keeps it until the others have looked. */
async function inOneWindow(kotId: string, print: () => Promise<unknown>): Promise<void> {
  if (!globalThis.navigator?.locks) return void (await print());
  await navigator.locks.request(`kot-print/${kotId}`, { ifAvailable: true }, async (lock) => {
    if (!lock) return;
    await print();
    await new Promise((resolve) => setTimeout(resolve, 20_000));
  });
}
