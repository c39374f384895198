/**
 * Kitchen tickets on the counter's printer, each once. The counter's own come out when they are sent; those of waiters
 * and guests when they arrive, whatever the cashier is looking at. Several windows of one counter share the work.
 * What changes on a ticket that was printed comes out as a short slip: a kitchen may have nothing but its paper.
 */
import {
  getReceiptShopHeader,
  getThermalPrinterPrefs,
  isLanPrinterChosen,
  isPrinterChosen,
  kotReceipt,
  PrintFailure,
  type PrintResult,
  printReceipt,
  printReceiptViaPrinter,
  type ReceiptItem,
  type ReceiptPayload,
} from "../../engines/printing/index.ts";
import { CLOCK_CORRECTED_EVENT } from "../../shared/clock.ts";
import { showToast } from "../../ui/kit/hooks/useToast.ts";
import { inTurn, readJson, whenSaved, writeJson } from "../../utils/documents/index.ts";
import {
  dishKey,
  hasUnsent,
  type KotLine,
  RESTAURANT_OMNI_UPDATED_EVENT,
  type RestaurantKot,
  RestaurantOmniEngine,
  shopNowMs,
  wantedOn,
  whenPushed,
} from "../../utils/restaurantOmniEngine/index.ts";

/**
 * What was ordered longer than this before the counter opened was cooked without it. An open one prints whatever arrives,
 * for a phone that had no network brings its orders late.
 */
const freshMs = 30 * 60_000;
const mostRemembered = 300;

const keyOf = (businessId: string): string => `zr_pos_seen_kots_${businessId}`;

const printedKeyOf = (businessId: string): string => `zr_pos_printed_kots_${businessId}`;

/** As it is wanted now: plates may have come off it before it was printed. */
const ticketSlip = (businessId: string, sent: RestaurantKot) => {
  const kot = { ...sent, items: wantedOn(sent) };
  const slot = RestaurantOmniEngine.getTables(businessId).find(({ id }) => id === kot.tableId);
  const { shopName, tagline } = getReceiptShopHeader(businessId);
  const { customerName } = slot ?? {};
  return kotReceipt({ ...kot, ...(customerName && { customerName }) }, getThermalPrinterPrefs(), {
    shopName,
    ...(tagline && { tagline }),
  });
};

/** Without a printer of its own a counter knows only what the kitchen's screen has. */
type OnPrinter = "PRINTED" | "MISSED" | "NO_PRINTER";

/** A ticket sent at this counter. What its printer missed is said, and waits for it as a waiter's ticket does. */
export async function printOwnTicket(businessId: string, kot: RestaurantKot): Promise<OnPrinter> {
  if (!getThermalPrinterPrefs().autoPrintKot) {
    remember(businessId, [kot]);
    return "NO_PRINTER";
  }
  const printer = sharedPrinter();
  if (printer) RestaurantOmniEngine.claimTicket(businessId, kot.id, printer);
  let isMissed = false;
  await printOnce(businessId, kot, async (slip) => {
    const { ok, onPaper } = await printHere(kot, slip);
    isMissed = !ok || !!onPaper;
    if (onPaper) tellThatMissed(kot, onPaper === "none");
    if (onPaper === "none") printLater(businessId, kot);
  });
  if (isMissed) return "MISSED";
  if (printer) void takeBackSecond(businessId, kot, printer);
  return isPrinterChosen() ? "PRINTED" : "NO_PRINTER";
}

/** Two tills have printed one order, neither knowing of the other: the kitchen has two papers, and cooks from one. */
async function takeBackSecond(businessId: string, kot: RestaurantKot, printer: string): Promise<void> {
  // Where two tills miss each other the line is bad, and often for minutes. After ten both are cooked.
  if (hasUnsent(businessId)) await whenPushed(businessId);
  for (let waits = 0; hasUnsent(businessId); waits++) {
    if (waits * againMs > 10 * 60_000) return;
    await new Promise((resolve) => setTimeout(resolve, againMs));
  }
  if (RestaurantOmniEngine.claimTicket(businessId, kot.id, printer)) return;
  await inTurn(`kot-print/${kot.id}`, async () => {
    // What changes later comes from the till whose paper counts, and so does a dish that is new since.
    const { [kot.id]: lines = [], ...others } = printedIn(businessId);
    writeJson(printedKeyOf(businessId), others);
    const onBoth = lines.map((line) => ({ ...line, qty: 2 * line.qty }));
    const now = ticketNow(businessId, kot);
    const wanted = wantedOn(now).filter((line) => lines.some((printed) => dishKey(printed) === dishKey(line)));
    const changes = changedLines(onBoth, wanted);
    if (changes.length > 0) await printAlone(kot, changeSlip(businessId, now, changes));
  });
}

/** With the print dialog where the printer fails: somebody stands here and waits for the paper. */
async function printHere(kot: RestaurantKot, slip: ReceiptPayload): Promise<PrintResult> {
  const result = await printReceipt(slip);
  if (!result.ok) showToast(`KOT #${kot.kotNumber} (${kot.tableLabel}): ${result.message}`, "warning", 10_000);
  return result;
}

/** Prints what arrives from now on, and what came while the counter was being restarted. */
export function printArrivingTickets(businessId: string): () => void {
  const books = () => RestaurantOmniEngine.getState(businessId);
  const tickets = () => books().kots;
  const isFirstTime = readJson<string[] | null>(keyOf(businessId), null) === null;
  // Noted also without any ticket: else those that come while a new counter is restarted pass for old ones.
  if (isFirstTime) {
    note(
      businessId,
      tickets()
        .slice(-mostRemembered)
        .map(({ id }) => id),
    );
  }

  let soon: ReturnType<typeof setTimeout> | undefined;
  const openedAt = performance.now();
  const look = () => {
    soon = undefined;
    const openForMs = performance.now() - openedAt;
    const oldest = new Date(shopNowMs(books()) - openForMs - freshMs).toISOString();
    // Noted are the latest only, while a ticket that nobody marks as served is waited for all day.
    for (const id of doneIn(businessId)) knownHere.add(id);
    const isNew = ({ id, createdAt }: RestaurantKot) => createdAt >= oldest && !knownHere.has(id);
    const fresh = ticketsToCook(businessId).slice(-mostRemembered).filter(isNew);
    if (!getThermalPrinterPrefs().autoPrintKot) remember(businessId, fresh);
    else for (const kot of fresh) void printArrived(businessId, kot);
    printChangesSoon(businessId);
  };
  // A moment later, so that a ticket sent here is known as this counter's own.
  const lookSoon = () => {
    soon ??= setTimeout(look);
  };
  lookSoon();
  const events = [RESTAURANT_OMNI_UPDATED_EVENT, CLOCK_CORRECTED_EVENT];
  for (const event of events) window.addEventListener(event, lookSoon);
  return () => {
    clearTimeout(soon);
    clearTimeout(changesSoon);
    changesSoon = undefined;
    clearTimeout(again);
    again = undefined;
    for (const id of waiting.keys()) knownHere.delete(id);
    waiting.clear();
    for (const event of events) window.removeEventListener(event, lookSoon);
  };
}

/** A kitchen that has only paper marks nothing: a parcel paid at noon must not come out when the printer is back at night. */
const patienceOfPaidMs = 90 * 60_000;

function ticketsToCook(businessId: string): RestaurantKot[] {
  const latest = new Date(shopNowMs(RestaurantOmniEngine.getState(businessId)) - patienceOfPaidMs).toISOString();
  return RestaurantOmniEngine.getActiveKots(businessId).filter(
    ({ status, isPaid, createdAt }) => status !== "READY" && !(isPaid && createdAt < latest),
  );
}

/** Begun in this window, or seen done by another one. */
const knownHere = new Set<string>();

/**
 * Every window of the counter hears of a ticket, some late. It is noted as done when it is printed and not before:
 * should the window close over it, the next one prints it, for a ticket too many is better than a guest forgotten. Then
 * nobody knows whether the first one came out, and the paper says so: the kitchen must not cook from both.
 */
async function printOnce(
  businessId: string,
  kot: RestaurantKot,
  print: (slip: ReceiptPayload) => Promise<unknown>,
  isOurs: (businessId: string, kotId: string) => Promise<boolean> = async () => true,
): Promise<void> {
  knownHere.add(kot.id);
  await inTurn(`kot-print/${kot.id}`, async () => {
    if (doneIn(businessId).has(kot.id)) return;
    // Asked before anything is noted as begun: the answer takes seconds, in which no paper has moved.
    if (!(await isOurs(businessId, kot.id))) return remember(businessId, [kot]);
    const known = doneIn(businessId);
    const now = ticketNow(businessId, kot);
    if (now.items.length > 0 && wantedOn(now).length === 0) return remember(businessId, [kot]);
    const isSecond = known.has(begun(kot.id));
    if (!isSecond) {
      note(businessId, [begun(kot.id)]);
      await whenSaved();
    }
    const isLate =
      told.has(kot.id) || Date.parse(kot.createdAt) < shopNowMs(RestaurantOmniEngine.getState(businessId)) - freshMs;
    const mark = isLate ? "DER SE" : isSecond ? "DOBARA" : undefined;
    await print(mark ? marked(businessId, now, mark) : ticketSlip(businessId, now));
    if (waiting.has(kot.id)) return;
    notePrinted(businessId, now);
    remember(businessId, [kot]);
  });
}

const ticketNow = (businessId: string, kot: RestaurantKot): RestaurantKot =>
  RestaurantOmniEngine.getState(businessId).kots.findLast(({ id }) => id === kot.id) ?? kot;

/** For a kitchen that lost its paper: what it still has to make for the table. Answers the tickets' numbers. */
export function reprintTickets(businessId: string, tableId: string): number[] {
  const tickets = RestaurantOmniEngine.getTicketsOfTable(businessId, tableId).filter((kot) => wantedOn(kot).length > 0);
  const open = tickets.filter(({ status }) => status !== "READY" && status !== "SERVED");
  const again = open.length > 0 ? open : tickets.slice(-1);
  void (async () => {
    for (const kot of again) {
      await printHere(kot, marked(businessId, kot, "DOBARA"));
      notePrinted(businessId, kot);
    }
  })();
  return again.map(({ kotNumber }) => kotNumber);
}

/** What stands on the paper in the kitchen, by ticket. */
type Printed = Readonly<Record<string, readonly KotLine[]>>;

const printedIn = (businessId: string): Printed => readJson<Printed>(printedKeyOf(businessId), {});

function notePrinted(businessId: string, kot: RestaurantKot): void {
  const others = Object.entries(printedIn(businessId)).filter(([id]) => id !== kot.id);
  const tickets = [...others, [kot.id, wantedOn(kot)] as const].slice(-mostRemembered);
  writeJson(printedKeyOf(businessId), Object.fromEntries(tickets));
}

/** Somebody who takes three plates off taps three times: the kitchen gets one slip. */
const restMs = 4_000;
let changesSoon: ReturnType<typeof setTimeout> | undefined;

function printChangesSoon(businessId: string): void {
  if (!getThermalPrinterPrefs().autoPrintKot || changedTickets(businessId).length === 0) return;
  clearTimeout(changesSoon);
  changesSoon = setTimeout(() => {
    changesSoon = undefined;
    for (const kot of changedTickets(businessId)) void printChanges(businessId, kot);
  }, restMs);
}

const changedTickets = (businessId: string): RestaurantKot[] => {
  const printed = printedIn(businessId);
  return RestaurantOmniEngine.getState(businessId)
    .kots.slice(-mostRemembered)
    .filter(
      (kot) => kot.status !== "SERVED" && printed[kot.id] && changedLines(printed[kot.id]!, wantedOn(kot)).length > 0,
    );
};

const printChanges = (businessId: string, kot: RestaurantKot): Promise<void> =>
  inTurn(`kot-print/${kot.id}`, async () => {
    const now = ticketNow(businessId, kot);
    const wanted = wantedOn(now);
    const lines = changedLines(printedIn(businessId)[kot.id] ?? wanted, wanted);
    // Another window was first, or this till's paper was taken back.
    if (lines.length === 0) return;
    const isOff = await printAlone(kot, changeSlip(businessId, now, lines));
    if (isOff) tryAgainLater(businessId);
    else notePrinted(businessId, now);
  });

function changeSlip(businessId: string, kot: RestaurantKot, items: ReceiptItem[]): ReceiptPayload {
  const slip = ticketSlip(businessId, kot);
  const isCancelled = wantedOn(kot).length === 0;
  return {
    ...slip,
    billNumber: `${slip.billNumber} (BADLAV)`,
    kitchenNote: isCancelled ? "Isi time ka pura KOT CANCEL" : "Sirf yeh badla hai, baaki KOT wahi hai",
    items,
  };
}

/** "2x CANCEL Dal (FULL), pehle 3, ab 1". */
function changedLines(before: readonly KotLine[], after: readonly KotLine[]): ReceiptItem[] {
  const lines = new Map([...before, ...after].map((line) => [dishKey(line), line]));
  const countIn = (all: readonly KotLine[], key: string) => all.find((line) => dishKey(line) === key)?.qty ?? 0;
  return [...lines].flatMap(([key, { name, portion, itemNote }]) => {
    const was = countIn(before, key);
    const is = countIn(after, key);
    if (was === is) return [];
    const dish = `${name} (${portion})${itemNote ? ` ${itemNote}` : ""}`;
    const text = `${is < was ? "CANCEL" : "EXTRA"} ${dish}, pehle ${was}, ab ${is}`;
    return [{ name: text, quantity: Math.abs(is - was), price: 0 }];
  });
}

/**
 * The kitchen may know it already, from paper or by word. Number and time together tell which one is meant: two devices
 * without a network give their tickets the same number, and two guests order the same parcel in one minute. Where two
 * tickets have both in common, the kitchen is told how many it must have.
 */
function marked(businessId: string, kot: RestaurantKot, mark: "DER SE" | "DOBARA"): ReceiptPayload {
  const slip = ticketSlip(businessId, kot);
  const minute = kot.createdAt.slice(0, 16);
  const isAlike = ({ kotNumber, createdAt }: RestaurantKot) =>
    kotNumber === kot.kotNumber && createdAt.startsWith(minute);
  const { length: alike } = RestaurantOmniEngine.getState(businessId).kots.filter(isAlike);
  const known = alike > 1 ? `ke ${alike} KOT hain, sab pehle mile hon` : "ka KOT pehle mila ho";
  return {
    ...slip,
    billNumber: `${slip.billNumber} (${mark})`,
    kitchenNote: [`Isi number aur time ${known} to dobara na banayein`, slip.kitchenNote].filter(Boolean).join("; "),
  };
}

const begun = (kotId: string): string => `begun ${kotId}`;

const doneIn = (businessId: string): Set<string> => new Set(readJson<string[]>(keyOf(businessId), []));

function remember(businessId: string, kots: readonly RestaurantKot[]): void {
  if (kots.length > 0)
    note(
      businessId,
      kots.slice(-mostRemembered).map(({ id }) => id),
    );
}

function note(businessId: string, marks: readonly string[]): void {
  const known = doneIn(businessId);
  for (const mark of marks) {
    known.delete(begun(mark));
    known.add(mark);
  }
  writeJson(keyOf(businessId), [...known].slice(-mostRemembered));
}

/** Tickets that found the printer switched off or without paper, oldest first. */
const waiting = new Map<string, RestaurantKot>();
const againMs = 15_000;
let again: ReturnType<typeof setTimeout> | undefined;

async function printArrived(businessId: string, kot: RestaurantKot): Promise<void> {
  let isPrinted = false;
  await printOnce(
    businessId,
    kot,
    async (slip) => {
      if (await printAlone(kot, slip)) printLater(businessId, kot);
      else isPrinted = true;
    },
    isOursToPrint,
  );
  const printer = sharedPrinter();
  // Where the server kept silent, the other till has lost patience, too.
  if (isPrinted && printer) void takeBackSecond(businessId, kot, printer);
}

function printLater(businessId: string, kot: RestaurantKot): void {
  waiting.set(kot.id, kot);
  tryAgainLater(businessId);
}

/** The first one tries the printer for all: a bill that wants the same printer must not wait for ten of them. */
function tryAgainLater(businessId: string): void {
  if (again) return;
  const mine = setTimeout(async () => {
    for (const kot of [...waiting.values()]) {
      waiting.delete(kot.id);
      if (ticketsToCook(businessId).some(({ id }) => id === kot.id)) await printArrived(businessId, kot);
      // It may only seem to be of long ago while somebody sets the till's clock, and is looked for again after that.
      else knownHere.delete(kot.id);
      if (waiting.has(kot.id)) break;
    }
    if (again !== mine) return;
    again = undefined;
    if (waiting.size > 0) tryAgainLater(businessId);
    else printChangesSoon(businessId);
  }, againMs);
  again = mine;
}

/** What the counter has been told of; not again at every try. */
const told = new Set<string>();

/**
 * No print dialog here: it would come up in the middle of another customer's bill. Answers whether the printer is off, so
 * that the slip can be tried again; one of which a part may lie on the paper is not.
 */
async function printAlone(kot: RestaurantKot, slip: ReceiptPayload): Promise<boolean> {
  try {
    await printReceiptViaPrinter(slip);
    told.delete(kot.id);
    return false;
  } catch (failure) {
    const isOff = failure instanceof PrintFailure && failure.onPaper === "none";
    tellThatMissed(kot, isOff);
    return isOff;
  }
}

function tellThatMissed(kot: RestaurantKot, isOff: boolean): void {
  const next = isOff ? "Printer dekhein, chalu hote hi niklega. Jaldi ho to kitchen" : "Kitchen";
  if (!told.has(kot.id))
    showToast(`KOT #${kot.kotNumber} (${kot.tableLabel}) print nahi hua. ${next} ko bata dein.`, "warning", 10_000);
  told.add(kot.id);
}

const patienceMs = 3_000;

/** Two tills that print on the kitchen's one printer hear of a waiter's ticket within seconds: one of them prints it. */
async function isOursToPrint(businessId: string, kotId: string): Promise<boolean> {
  const printer = sharedPrinter();
  if (!printer) return true;
  const isClaimed = () => RestaurantOmniEngine.claimTicket(businessId, kotId, printer);
  if (!isClaimed()) return false;
  // A server that keeps silent must not keep the kitchen waiting.
  await Promise.race([whenPushed(businessId), new Promise((resolve) => setTimeout(resolve, patienceMs))]);
  return isClaimed();
}

/** The address of a printer in the shop's network; any other one belongs to this counter alone. */
function sharedPrinter(): string | undefined {
  const { mode, wifiIp, wifiPort } = getThermalPrinterPrefs();
  return mode === "WIFI" && isLanPrinterChosen() ? `${wifiIp.trim()}:${wifiPort}` : undefined;
}
