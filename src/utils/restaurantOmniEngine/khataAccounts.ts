import { toLocalDateKey } from "../../shared/days.ts";
import { trimmed, wholeRupees } from "../../shared/given.ts";
import { newId } from "../../shared/ids.ts";
import { findAccount, khataNameOf } from "../../shared/khata.ts";
import { roundRupee } from "../../shared/money.ts";
import { nameKey, phoneKey, placeholderPhone } from "../../shared/phones.ts";
import { currentActor } from "../actor.ts";
import type { RecycleBinEntry } from "../dukanStoreEngine/index.ts";
import { inRupees, logActivity } from "./activity.ts";
import { changeRestaurant, loadState, type RestaurantDraft } from "./books.ts";
import { directEntry, recoveryEntry } from "./merge/khata.ts";
import type { BillSettleOptions, KhataCustomerUpdates, NewKhataCustomer } from "./payloads.ts";
import { moveToRecycleBin } from "./recycleBin.ts";
import { pushServerImmediate } from "./sync.ts";
import type { RestaurantKhataCustomer } from "./types.ts";

export const getKhataCustomers = (businessId: string): RestaurantKhataCustomer[] =>
  loadState(businessId).khataCustomers;

/** The same for one person at every till: two that open his account at the same moment open one. */
function newAccountId(books: RestaurantDraft, name: string, phone: string | undefined): string {
  const key = phoneKey(phone) || [...nameKey(name)].map((letter) => letter.codePointAt(0)!.toString(36)).join("");
  const id = `rkh_${key.slice(0, 60)}`;
  const isTaken = books.find("khataCustomers", id) || books.state.deletedIds?.[id];
  return isTaken ? newId("rkh", 3) : id;
}

const blankAccount = { totalBilled: 0, totalPaid: 0, totalUdhaar: 0 };

/** The diner's account, or a new one; nothing when neither an account nor a name nor a mobile says whose it is. */
export function resolveOrCreateKhataCustomer(
  books: RestaurantDraft,
  guest: Pick<BillSettleOptions, "khataCustomerId" | "customerName" | "customerPhone">,
): RestaurantKhataCustomer | undefined {
  const person = { id: guest.khataCustomerId, name: guest.customerName, phone: guest.customerPhone };
  const known = findAccount(books.state.khataCustomers, person);
  if (known) return known;
  const name = khataNameOf(person) || (trimmed(person.phone) && `Customer ${trimmed(person.phone)}`);
  if (!name) return undefined;
  return books.add("khataCustomers", {
    id: newAccountId(books, name, guest.customerPhone),
    name,
    phone: trimmed(guest.customerPhone) ?? placeholderPhone,
    accountTag: "Regular Diner",
    ...blankAccount,
    lastBillDate: "Today",
    createdAt: books.now,
    billHistory: [],
  });
}

/** Whose credit a bill is. The mobile is written down too: an account may get another one later. */
export const holderOf = ({ id, name, phone }: RestaurantKhataCustomer) => ({
  khataCustomerId: id,
  khataCustomerName: name,
  khataCustomerPhone: phoneKey(phone) ? phone : undefined,
});

/** The account as it stands once the books are written: its figures follow from its entries. */
const accountNow = (businessId: string, id: string | undefined): RestaurantKhataCustomer | null =>
  (id && getKhataCustomers(businessId).find((account) => account.id === id)) || null;

export function addKhataCustomer(businessId: string, payload: NewKhataCustomer): RestaurantKhataCustomer {
  const id = changeRestaurant(businessId, (books) => {
    const name = khataNameOf(payload) || payload.name.trim();
    const phone = payload.phone?.trim() ?? "";
    const opening = wholeRupees(payload.initialUdhaar);
    const known = findAccount(books.state.khataCustomers, { name, phone });
    const account = books.put(
      "khataCustomers",
      known
        ? {
            ...known,
            phone: phone && !phoneKey(known.phone) ? phone : known.phone,
            lastBillDate: opening > 0 ? toLocalDateKey(books.now) : known.lastBillDate,
          }
        : {
            id: newAccountId(books, name, phone),
            name,
            phone,
            accountTag: payload.accountTag,
            ...blankAccount,
            lastBillDate: opening > 0 ? "Opening Balance" : "New Account",
            createdAt: books.now,
            directUdhaarEntries: [],
          },
    );
    if (opening > 0) {
      const entry = { amount: opening, dateIso: books.now, note: known ? "Direct Udhaar Entry" : "Opening Balance" };
      books.add("khataEntries", directEntry(account.id, { id: newId("du", 3), ...entry }), { atEnd: true });
    }
    return account.id;
  });
  return accountNow(businessId, id)!;
}

export function updateKhataCustomer(
  businessId: string,
  customerId: string,
  updates: KhataCustomerUpdates,
): RestaurantKhataCustomer | null {
  const isChanged = changeRestaurant(businessId, (books) => {
    const account = books.find("khataCustomers", customerId);
    if (!account) return false;
    books.put("khataCustomers", {
      ...account,
      name: trimmed(updates.name) ?? account.name,
      phone: updates.phone === undefined ? account.phone : updates.phone.trim(),
    });
    if (Number.isFinite(updates.totalUdhaar)) {
      const due = Math.max(0, roundRupee(Number(updates.totalUdhaar)));
      const difference = due - account.totalUdhaar + (account.advance ?? 0);
      if (difference !== 0) {
        const entry = { id: newId("kcor"), accountId: account.id, kind: "CORRECTION" as const, dateIso: books.now };
        books.add("khataEntries", { ...entry, billed: 0, paid: 0, due: difference }, { atEnd: true });
      }
    }
    return true;
  });
  if (isChanged) pushServerImmediate(businessId);
  return isChanged ? accountNow(businessId, customerId) : null;
}

export function recordKhataPayment(
  businessId: string,
  customerId: string,
  amount: number,
  mode = "CASH",
  note?: string,
): RestaurantKhataCustomer | null {
  const collected = changeRestaurant(businessId, (books) => {
    const account = books.find("khataCustomers", customerId);
    const sum = Math.min(roundRupee(Number(amount) || 0), account?.totalUdhaar ?? 0);
    if (!account || sum <= 0) return 0;
    const actor = currentActor();
    const recovery = {
      id: newId("rec", 3),
      dateIso: books.now,
      amount: sum,
      mode,
      remainingAfter: account.totalUdhaar - sum,
      ...(trimmed(note) && { note: trimmed(note) }),
      recordedByName: actor.name,
      recordedByRole: actor.role,
      actorLabel: actor.label,
    };
    books.add("khataEntries", recoveryEntry(account.id, recovery), { atEnd: true });
    books.note("khataCustomers", { ...account, lastBillDate: "Payment Today" });
    return sum;
  });
  const account = collected > 0 ? accountNow(businessId, customerId) : null;
  if (!account) return null;
  pushServerImmediate(businessId);
  const summary = `Recovered ${inRupees(collected)} (${mode}) from ${account.name} · Remaining ${inRupees(account.totalUdhaar)}`;
  logActivity(businessId, "UDHAAR_RECOVERED", summary, account.name, collected);
  return account;
}

export function softDeleteKhataAccount(
  businessId: string,
  customerId: string,
  deletedBy = "Owner",
): RecycleBinEntry | null {
  const entry = moveToRecycleBin(businessId, "RESTAURANT_UDHAAR", customerId, deletedBy, (account) => ({
    title: `Udhaar Account: ${account.name}`,
    subtitle: `${account.phone || "No Phone"} · ${account.accountTag}`,
    amount: account.totalUdhaar,
  }));
  if (entry) pushServerImmediate(businessId);
  return entry;
}
