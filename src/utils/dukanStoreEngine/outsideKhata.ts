/**
 * What somebody owes the back office, or has paid it ahead. It stands in the back office's own khata; the counter only adds
 * it where it says whose khata takes a bill, so that a customer hears one balance.
 */
import { khataBalance } from "../../shared/khata.ts";
import { oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import type { UdhaarAccount } from "./types.ts";

export interface OutsideKhata {
  id: string;
  name: string;
  phone: string;
  /** Below zero what was paid ahead. */
  due: number;
  /** The same person's account at the counter. */
  accountId?: string | undefined;
}

/** Whoever may buy on credit, with the whole balance. */
export type KhataHolder = Pick<UdhaarAccount, "id" | "name" | "phone" | "totalUdhaar" | "advance">;

const none: readonly OutsideKhata[] = [];
let source: (businessId: string) => readonly OutsideKhata[] = () => none;

/** The back office says where its khatas stand, once. */
export function countOutsideKhatas(read: typeof source): void {
  source = read;
}

const besideCounter = oncePerVersion(
  (khatas: readonly OutsideKhata[]) => new Map(khatas.map(({ accountId, due }) => [accountId, due])),
);

/** Below zero what is kept for him. */
export const wholeBalance = (account: KhataHolder, businessId: string): number =>
  roundPaise(khataBalance(account) + (besideCounter(source(businessId)).get(account.id) ?? 0));

const withBalance = <Holder extends KhataHolder>(holder: Holder, due: number): Holder => ({
  ...holder,
  totalUdhaar: Math.max(0, due),
  advance: Math.max(0, 0 - due),
});

const joined = oncePerVersions(
  (accounts: readonly UdhaarAccount[], khatas: readonly OutsideKhata[]): readonly KhataHolder[] => {
    const beside = besideCounter(khatas);
    return [
      ...accounts.map((account) => {
        const due = beside.get(account.id);
        return due ? withBalance(account, roundPaise(khataBalance(account) + due)) : account;
      }),
      ...khatas
        .filter(({ accountId }) => !accountId)
        .map(({ id, name, phone, due }) => withBalance({ id, name, phone, totalUdhaar: 0 }, due)),
    ];
  },
);

/** The counter's accounts first. */
export function withOutsideKhatas(accounts: readonly UdhaarAccount[], businessId: string): readonly KhataHolder[] {
  const khatas = source(businessId);
  return khatas.length > 0 ? joined(accounts, khatas) : accounts;
}
