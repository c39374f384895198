/**
 * What a device's time means: its own clock, corrected by how far that was off when the server last answered
 * (`shopNowMs`). While the server can't be heard, nobody notices that the clock is set, or begins anew with an empty
 * battery. So a device hears the server before it sends anything, and `followClock` then puts right what it has
 * written meanwhile, before anybody else sees it.
 *
 * That was written between the server's last word and now. A time outside is moved by what the clock has turned out to be
 * off. Where somebody had put the clock right by then, nobody knows by how much: what was to come means now, and what was
 * before the last word follows it. Any other time stays, or honest bills would change their day.
 */
import { deviceMs } from "../../shared/clock.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { isMap } from "../documents/records.ts";
import { DukanStoreEngine } from "../dukanStoreEngine/index.ts";
import {
  changeRestaurant,
  deviceSyncOf,
  isMadeHere,
  isMadeTooEarly,
  loadState,
  putBooks,
  todayMarker,
} from "./books.ts";
import { isBillEntry } from "./merge/khata.ts";
import { rulesOf } from "./merge/listRules.ts";
import { madeAt, own } from "./merge/marks.ts";
import { isSame, splitKey } from "./merge/records.ts";
import type { DeviceSync } from "./merge/types.ts";
import type { EventOrder, EventPayment } from "./types.ts";

/** A record's last change stays after all that it has seen. */
const namesOfTimes = /^(at|of|dateIso|countsFrom|(?!updated).*At)$/;
/** Those of an earlier record that this one changes. */
const timesBefore = new Set(["of", "inDrawerAt"]);

/** The server has answered a question of `askedAt`, and said what time it was there. */
export function hearTime(businessId: string, serverNow: string | undefined, askedAt: number): void {
  const state = loadState(businessId);
  const device = deviceSyncOf(state);
  const { clockOffset: known = 0, heardHour = 0 } = device;
  const clockOffset = offsetBy(Date.parse(serverNow ?? ""), askedAt, device);
  if (clockOffset === undefined) return;
  const now = deviceMs() + clockOffset;
  const deviceSync = { ...device, clockOffset, heardHour: Math.floor(now / 3_600_000) * 3_600_000 };
  if (!isSame(deviceSync, device)) putBooks(businessId, { ...state, deviceSync }, true);

  const canBe = (ms: number) => ms >= heardHour && ms <= now + 60_000;
  followClock(businessId, device.unsent, (time, isTooEarly) => {
    const ms = Date.parse(time);
    const then = [ms, ms + clockOffset - known].find(canBe) ?? (ms > now ? now : isTooEarly ? heardHour : ms);
    return then === ms || Number.isNaN(ms) ? time : new Date(then).toISOString();
  });
}

/** What a time means by the clock that was heard; `isTooEarly` says that it lies before the server's last word and can't be. */
type RightTime = (time: string, isTooEarly?: boolean) => string;

/** Puts right what this device has written since the server's last word. */
function followClock(businessId: string, unsent: DeviceSync["unsent"], right: RightTime): void {
  const redated = new Map<string, string>();
  changeRestaurant(businessId, (books) => {
    books.forgetDays();
    const markToday = todayMarker(books.state);
    for (const [key, mark] of Object.entries(unsent)) {
      const { list, id } = splitKey(key) as { list: "bills"; id: string };
      const record = rulesOf(list)?.isDated ? books.find(list, id) : undefined;
      // An entry of a bill follows the bill, and another book's money has the date that a person gave it there.
      if (!record || isBillEntry(record.id) || "deviceId" in record) continue;
      // What was only corrected since was made by a clock that was right.
      const dated = isMadeHere(mark) ? (withRightTimes(record, isMadeTooEarly(mark), right) as typeof record) : record;
      const next =
        "payments" in record ? { ...dated, payments: rightPayments(record as never, mark, right, books.now) } : dated;
      if (isSame(next, record)) continue;
      books.put(list, "isToday" in next ? markToday([next])[0]! : next);
      if (madeAt(next) !== madeAt(record)) redated.set(madeAt(record), madeAt(next));
    }
    // The floor shows how long guests have been there. Whoever came meanwhile has ordered on tickets of this device alone.
    for (const slot of books.state.tables) {
      const tickets = (slot.orderParts ?? []).filter(({ kotNumber }) => kotNumber !== undefined);
      const marks = tickets.map(({ id }) => own(unsent, `kots/${id}`));
      if (!slot.startedAt || marks.length === 0 || !marks.every((mark) => isMadeHere(mark))) continue;
      const isTooEarly = marks.some((mark) => isMadeTooEarly(mark));
      const startedAt = right(slot.startedAt, isTooEarly);
      if (startedAt !== slot.startedAt) books.note("tables", { ...slot, startedAt });
    }
    for (const field of ["gallaClearedAtIso", "dayStartCutoffIso"] as const) {
      const time = own(unsent, `restaurantMeta/${field}`) && books.state.restaurantMeta?.[field];
      if (!time || right(time) === time) continue;
      const dayStartCutoffDateKey = toLocalDateKey(right(time));
      books.setMeta({ [field]: right(time), ...(field === "dayStartCutoffIso" && { dayStartCutoffDateKey }) });
    }
  });
  // Credit and repayments stand in the counter's khata, too, and are told there by their times.
  if (redated.size > 0) DukanStoreEngine.redateUdhaar(redated, businessId);
}

/** A list inside a record, such as an account's bills, follows from other records. */
function withRightTimes(value: unknown, isTooEarly: boolean, right: RightTime, name = ""): unknown {
  const isTime = typeof value === "string" && namesOfTimes.test(name);
  if (!isMap(value)) return isTime ? right(value, isTooEarly && !timesBefore.has(name)) : value;
  return Object.fromEntries(
    Object.entries(value).map(([field, part]) => [field, withRightTimes(part, isTooEarly, right, field)]),
  );
}

/** What a party paid stands in its order, which the server may know: before the booking or after now nobody paid. */
const rightPayments = (
  { createdAt: bookedAt, payments }: EventOrder,
  mark: string,
  right: RightTime,
  now: string,
): EventPayment[] =>
  payments.map((payment) => {
    const { createdAt = bookedAt, paymentDate } = payment;
    const isTooEarly = createdAt < bookedAt || isMadeTooEarly(mark);
    if (!isMadeHere(mark) && !isTooEarly && createdAt <= now) return payment;
    const at = right(createdAt, isTooEarly);
    const isOfItsDay = paymentDate === toLocalDateKey(createdAt);
    return { ...payment, createdAt: at, paymentDate: isOfItsDay ? toLocalDateKey(at) : paymentDate };
  });

/** How far the server's clock is ahead of this device's; nothing where the answer does not tell. */
function offsetBy(serverMs: number, askedAt: number, { clockOffset = 0, heardHour = 0 }: DeviceSync) {
  // Half the way there and back lies between the server's time and now.
  const offset = Math.round(serverMs - (askedAt + deviceMs()) / 2);
  // The device slept while it waited, or somebody set its clock.
  const isDisturbed = Math.abs(deviceMs() - askedAt) > 5 * 60_000;
  // A server that comes back with an old clock would date new bills yesterday for good.
  const isOldNews = serverMs < heardHour && Math.abs(offset) > 5 * 60_000;
  if (Number.isNaN(offset) || isDisturbed || isOldNews) return undefined;
  // A second more or less is not worth a write.
  return Math.abs(offset - clockOffset) > 1_000 ? offset : clockOffset;
}
