/** Which payroll profile belongs to whom who signs in. */
import { nameKey, phoneKey } from "../../shared/phones.ts";
import type { PayrollStaffProfile } from "./types.ts";

export interface SignedInPerson {
  id?: string;
  /** The place in the team, to which a profile may be linked. */
  memberId?: string;
  phoneNumber?: string | null;
  email?: string | null;
  fullName?: string | null;
}

/**
 * The profile that is linked to the person's login. Phone, e-mail and name find only a profile that nobody else is
 * linked to, and only when a single one fits: whoever takes the cook's name must not read the cook's pay.
 */
export function profileOf(
  staffList: readonly PayrollStaffProfile[],
  person: SignedInPerson,
  askedFor?: string,
): PayrollStaffProfile | undefined {
  const linkedTo = (id: string | undefined) => id && staffList.find((one) => one.linkedStaffAccountId === id);
  const free = staffList.filter((one) => !one.linkedStaffAccountId);
  const onlyOne = (fits: (profile: PayrollStaffProfile) => boolean) => {
    const fitting = free.filter(fits);
    return fitting.length === 1 ? fitting[0] : undefined;
  };
  const phone = phoneKey(person.phoneNumber);
  const email = nameKey(person.email);
  const name = nameKey(person.fullName);
  return (
    (askedFor && staffList.find(({ id }) => id === askedFor)) ||
    linkedTo(person.memberId) ||
    linkedTo(person.id) ||
    (phone && onlyOne((profile) => phoneKey(profile.phone) === phone)) ||
    (email && onlyOne((profile) => nameKey(profile.email) === email)) ||
    (name && onlyOne((profile) => nameKey(profile.name) === name)) ||
    undefined
  );
}
