/** Who owes the shop, over all its khatas, each person once. An advance ends the reminders. */
import { noteWithoutSums } from "../../shared/khata.ts";
import { isPlaceholderPhone, phoneKey } from "../../shared/phones.ts";
import { itemsText, type KhataAccount, khataOf } from "../account/khata.ts";

export interface PendingUdhaar {
  id: string;
  name: string;
  phone: string;
  amount: number;
  lastNote: string;
}

/** Largest amount first. */
export const getPendingUdhaar = (businessId: string): PendingUdhaar[] =>
  khataOf(businessId)
    .accounts.filter(({ totalUdhaar }) => totalUdhaar > 0)
    .map(asPending)
    .sort((a, b) => b.amount - a.amount);

function asPending({ id, name, phone = "", totalUdhaar, billItemNote, billHistory }: KhataAccount): PendingUdhaar {
  return {
    id,
    name: name || "Customer",
    phone,
    amount: totalUdhaar,
    lastNote: noteWithoutSums(billItemNote) || itemsText(billHistory[0]?.items),
  };
}

/** A number that somebody answers: samples and "98XXXXXXXX" belong to no customer. */
export const hasRealPhone = ({ phone }: { phone: string }): boolean => !!phoneKey(phone) && !isPlaceholderPhone(phone);
