/**
 * The instalment contracts of this device, newest first. All of its shops share one list, and each of them backs up,
 * restores and starts over with its own part only.
 */
import { raiseEvent } from "../../shared/events.ts";
import { randomBase36 } from "../../shared/ids.ts";
import { append, withoutHoles } from "../../shared/lists.ts";
import { withOlder } from "../../utils/books/older.ts";
import { type Book, defineBook, documentInCopy, enterDefinition } from "../../utils/documents/index.ts";
import type { EmiContract } from "../../utils/emi/index.ts";

const EMI_CONTRACTS_KEY = "quenvo_emi_contracts_v2";
export const EMI_UPDATED_EVENT = "quenvo:emi-updated";

type Contracts = readonly EmiContract[];

/** Under which "business" the whole register is read and changed. */
export const everybody = "";

/** A damaged entry without a schedule must not close the whole register. */
const completed = (found: object): Contracts =>
  withOlder(withoutHoles<EmiContract>(found), { tenantId: "", installments: [] });

export const register = defineBook<Contracts>({
  keyOf: () => EMI_CONTRACTS_KEY,
  isKey: (key) => key === EMI_CONTRACTS_KEY,
  blank: () => [],
  complete: (found) => {
    if (!Array.isArray(found)) throw new TypeError("not a list");
    return completed(found);
  },
  totals: ["totalPaid", "remainingBalance"],
  // A year's schedule is long, and payments come for contracts all over the list.
  rowLength: 128,
  backup: { staysHere: "Each shop's backup has its own contracts." },
  reset: "never",
});
register.subscribe(() => raiseEvent(EMI_UPDATED_EVENT));

const isOf =
  (businessId: string) =>
  ({ tenantId }: EmiContract): boolean =>
    tenantId === businessId;

/** The contracts of one shop, as backup and restore handle them. */
const ofShop: Book<Contracts> = {
  ...register,
  read: (businessId) => register.read(everybody).filter(isOf(businessId)),
  exists: (businessId) => register.read(everybody).some(isOf(businessId)),
  advance: (businessId, own) => putOwn(businessId, own),
  replace: (businessId, own) => putOwn(businessId, own),
};

function putOwn(businessId: string, own: Contracts): Contracts {
  const others = register.read(everybody).filter(({ tenantId }) => tenantId !== businessId);
  const taken = new Set(others.map(({ id }) => id));
  const handedOver = own.map((contract) => asOwn(contract, businessId, taken.has(contract.id)));
  register.replace(everybody, append(handedOver, others));
  return handedOver;
}

/** A copy of another shop's contracts gets ids of its own when both shops are on this device. */
function asOwn(contract: EmiContract, tenantId: string, isTaken: boolean): EmiContract {
  if (contract.tenantId === tenantId && !isTaken) return contract;
  const copy = isTaken ? `_${randomBase36(4)}` : "";
  const id = `${contract.id}${copy}`;
  const renamed = (partId: string) => partId.replace(/_(\d+)$/, `${copy}_$1`);
  const parts = completed([contract])[0]!.installments;
  return {
    ...contract,
    id,
    tenantId,
    installments: parts.map((part) => ({ ...part, id: renamed(part.id), emiContractId: id, tenantId })),
    ...(contract.receipts && {
      receipts: contract.receipts.map((receipt) => ({ ...receipt, installmentId: renamed(receipt.installmentId) })),
    }),
  };
}

enterDefinition({
  name: `${EMI_CONTRACTS_KEY}_shop`,
  book: ofShop,
  blank: () => [],
  complete: completed,
  inCopy: (entries, businessId) => {
    const found = documentInCopy(entries[EMI_CONTRACTS_KEY]);
    return Array.isArray(found) ? completed(found).filter(isOf(businessId)) : undefined;
  },
  backup: "shop",
  reset: "never",
});
