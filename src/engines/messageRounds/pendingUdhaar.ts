/** Who owes the shop, from the restaurant's khata and the counter's, each person once. */

import { noteWithoutSums } from "../../shared/khata.ts";
import { isPlaceholderPhone, phoneKey } from "../../shared/phones.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";

export interface PendingUdhaar {
  /** The same person in both khatas has one. */
  key: string;
  id: string;
  name: string;
  phone: string;
  amount: number;
  lastNote: string;
}

type Owing = Omit<PendingUdhaar, "key">;

/** Largest amount first. */
export function getPendingUdhaar(businessId: string): PendingUdhaar[] {
  const people = new Map<string, PendingUdhaar>();
  for (const person of owing(() => fromRestaurant(businessId))) people.set(keyOf(person), withKey(person));
  for (const person of owing(() => fromCounter(businessId))) {
    if (!people.has(keyOf(person))) people.set(keyOf(person), withKey(person));
  }
  return [...people.values()].sort((a, b) => b.amount - a.amount);
}

/** A number that somebody answers: samples and "98XXXXXXXX" belong to no customer. */
export const hasRealPhone = ({ phone }: { phone: string }): boolean => !!phoneKey(phone) && !isPlaceholderPhone(phone);

const keyOf = ({ phone, name, id }: Owing): string => phoneKey(phone) || name.trim().toLowerCase() || id;
const withKey = (person: Owing): PendingUdhaar => ({ key: keyOf(person), ...person, name: person.name || "Customer" });

/** A khata that cannot be read keeps nobody of the other one from being reminded. */
function owing(read: () => Owing[]): Owing[] {
  try {
    return read();
  } catch (error) {
    console.error("A khata could not be read for reminders:", error);
    return [];
  }
}

const owes = ({ totalUdhaar }: { totalUdhaar: number }): boolean => totalUdhaar > 0;

const fromRestaurant = (businessId: string): Owing[] =>
  RestaurantOmniEngine.getState(businessId)
    .khataCustomers.filter(owes)
    .map(({ id, name, phone, totalUdhaar, billHistory }) => ({
      id,
      name: name ?? "",
      phone: phone ?? "",
      amount: totalUdhaar,
      lastNote: newestOf(billHistory)?.itemsSummary ?? "",
    }));

const newestOf = <Bill extends { dateIso: string }>(bills: readonly Bill[] = []): Bill | undefined =>
  bills.reduce<Bill | undefined>(
    (newest, bill) => (newest && newest.dateIso >= bill.dateIso ? newest : bill),
    undefined,
  );

const fromCounter = (businessId: string): Owing[] =>
  DukanStoreEngine.getState(businessId)
    .customers.filter(owes)
    .map(({ id, name, phone, totalUdhaar, billItemNote }) => ({
      id,
      name: name ?? "",
      phone: phone ?? "",
      amount: totalUdhaar,
      lastNote: noteWithoutSums(billItemNote),
    }));
