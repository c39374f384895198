/** Everybody whom the shop buys from, once: the vendor khata and the back office keep one each, and people see their sum. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { formatInr, roundPaise } from "../../shared/money.ts";
import { type Refusal, Refused, refused } from "../../shared/refused.ts";
import { allOrNothing, NotSaved, savedOrNothing } from "../../utils/books/allOrNothing.ts";
import { inTurn } from "../../utils/documents/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { accountOfMethod, financialEngine } from "../../utils/financialEngine/index.ts";
import { blankParty } from "../../utils/parties/master.ts";
import type { PartyActor } from "../../utils/parties/types.ts";
import { type Supplier, supplierEngine } from "../parties/index.ts";
import {
  RawMaterialSupplierEngine,
  type RawMaterialSupplierSummary,
} from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { forOwner } from "./forOwner.ts";
import { type Pair, pairUp } from "./pairs.ts";
import { apartKey } from "./people.ts";
import { shareOut } from "./share.ts";

/** With the balance of both khatas in `netOutstanding`, `totalPayable` and `totalAdvance`. */
export interface Creditor extends Supplier {
  /** The same as `netOutstanding`: below zero when the shop has paid ahead. */
  due: number;
  vendor?: RawMaterialSupplierSummary | undefined;
  /** Absent for whom only the vendor khata knows. */
  office?: Supplier | undefined;
}

const balanceOf = (due: number) => ({
  due,
  netOutstanding: due,
  totalPayable: Math.max(0, due),
  totalAdvance: Math.max(0, 0 - due),
});

const owedTo = ({ totalPurchased, totalPaid }: RawMaterialSupplierSummary): number => totalPurchased - totalPaid;

const ofVendorKhata = oncePerVersion((vendor: RawMaterialSupplierSummary) =>
  forOwner((businessId) => creditorAt(businessId, vendor)),
);

function creditorAt(businessId: string, vendor: RawMaterialSupplierSummary): Creditor {
  const { id, name, mobile, category, createdAt } = vendor;
  return {
    ...blankParty(businessId),
    id,
    name,
    mobile,
    supplierCode: "",
    supplierType: "BUSINESS",
    groupId: "",
    groupName: category,
    taxRegistrationType: "UNREGISTERED",
    openingBalance: 0,
    openingBalanceType: "PAYABLE",
    createdAt,
    updatedAt: createdAt,
    ...balanceOf(roundPaise(owedTo(vendor))),
    vendor,
  };
}

interface Filed<Record> {
  id: string;
  name: string;
  phone: string;
  record: Record;
}
const filed = oncePerVersion(
  <Record extends { id: string; name: string; mobile: string }>(record: Record): Filed<Record> => ({
    id: record.id,
    name: record.name,
    phone: record.mobile,
    record,
  }),
) as <Record extends { id: string; name: string; mobile: string }>(record: Record) => Filed<Record>;

interface Register {
  all: readonly Creditor[];
  byId: ReadonlyMap<string, Creditor>;
  pairs: readonly Pair<Filed<RawMaterialSupplierSummary>, Filed<Supplier>>[];
}

const registerOf = oncePerVersion((suppliers: readonly Supplier[]) =>
  oncePerVersion((vendors: readonly RawMaterialSupplierSummary[]) =>
    oncePerVersion((keptApart: readonly string[]) =>
      forOwner((businessId): Register => {
        const apart = new Set(keptApart);
        const active = suppliers.filter(({ status }) => status !== "ARCHIVED");
        const pairs = pairUp(vendors.map(filed), active.map(filed), (a, b) => apart.has(apartKey(a.id, b.id)));
        const vendorOf = new Map(pairs.map(({ a, b }) => [b.id, a.record]));
        const met = new Set(pairs.map(({ a }) => a.record));
        const known = suppliers.map((office): Creditor => {
          const vendor = vendorOf.get(office.id);
          const due = vendor ? roundPaise(office.netOutstanding + owedTo(vendor)) : office.netOutstanding;
          return { ...office, ...balanceOf(due), vendor, office };
        });
        const all = [
          ...known,
          ...vendors.filter((vendor) => !met.has(vendor)).map((vendor) => ofVendorKhata(vendor)(businessId)),
        ];
        const byId = new Map(all.map((creditor) => [creditor.id, creditor]));
        for (const creditor of all) if (creditor.vendor) byId.set(creditor.vendor.id, creditor);
        return { all, byId, pairs };
      }),
    ),
  ),
);

const noOnes: readonly string[] = [];
const read = (businessId: string): Register =>
  registerOf(supplierEngine.exportSupplierSnapshot(businessId).suppliers)(
    RawMaterialSupplierEngine.getSupplierSummaries(businessId),
  )(DukanStoreEngine.getState(businessId).keptApart ?? noOnes)(businessId);

/** Archived ones too; the same list until one of them changes. */
export const suppliersOf = (businessId: string): readonly Creditor[] => read(businessId).all;

/** By the id of either khata. */
export const findSupplier = (businessId: string, id: string): Creditor | undefined => read(businessId).byId.get(id);

/** Who is taken for one supplier only because of an equal name. */
export const suppliersByName = (businessId: string): Register["pairs"] =>
  read(businessId).pairs.filter(({ isByName }) => isByName);

const present = oncePerVersion((all: readonly Creditor[]) => all.filter(({ status }) => status === "ACTIVE"));

/** Everybody whom the shop buys from, one balance each; who is owed nothing is among them. */
export const creditors = (businessId: string): readonly Creditor[] => present(suppliersOf(businessId));

const sums = oncePerVersion((all: readonly Creditor[]) => {
  const owed = all.filter(({ due }) => due > 0);
  return { total: roundPaise(owed.reduce((sum, { due }) => sum + due, 0)), count: owed.length };
});

/** What the shop is still to pay, and to how many. */
export const payablesOfShop = (businessId: string): { total: number; count: number } => sums(creditors(businessId));

export interface SupplierPayment {
  amount: number;
  method: "CASH" | "UPI" | "CARD" | "BANK_TRANSFER";
  note?: string | undefined;
  reference?: string | undefined;
}

export interface PaidToSupplier {
  success: true;
  /** What went against which khata. */
  shares: { vendor: number; office: number };
}

/** Pays what the shop owes, the oldest first: the money leaves drawer or bank, and the khata says so. */
export function payTo(
  businessId: string,
  { vendor, office }: Pick<Creditor, "vendor" | "office">,
  { amount, method, note, reference }: SupplierPayment,
  actor: PartyActor,
): PaidToSupplier | Refusal {
  const payment = roundPaise(amount);
  if (!(payment > 0)) return refused("AMOUNT_NON_POSITIVE", "Kitna diya? Kam se kam ₹1 likhein.");
  const [toOffice, toVendor] =
    vendor && office ? sharesOf(businessId, vendor, office, payment) : office ? [payment, 0] : [0, payment];
  // Vendor vouchers are in whole rupees.
  const shares = office
    ? { vendor: Math.floor(toVendor), office: roundPaise(toOffice + toVendor - Math.floor(toVendor)) }
    : { vendor: toVendor, office: 0 };
  return allOrNothing(() => {
    if (shares.office > 0 && office)
      payOffice(businessId, office, { amount: shares.office, method, note, reference }, actor);
    if (shares.vendor > 0 && vendor) {
      const words = [reference, note].filter(Boolean).join(" · ");
      const mode = method === "CARD" ? "BANK_TRANSFER" : method;
      const details = { supplierId: vendor.id, amount: shares.vendor, mode, paidBy: actor.name };
      RawMaterialSupplierEngine.recordSupplierPayment(businessId, { ...details, ...(words && { note: words }) });
    }
    return { success: true, shares };
  });
}

/**
 * The same for a person at a screen, who is told of it once it is on disk. `shownDue` is what the screen said is owed: when
 * another window has paid meanwhile, the same money does not leave twice.
 */
export function payAndSave(
  businessId: string,
  supplierId: string,
  shownDue: number,
  payment: SupplierPayment,
  actor: PartyActor,
): Promise<PaidToSupplier | Refusal> {
  return inTurn(`suppliers ${businessId}`, async () => {
    const supplier = findSupplier(businessId, supplierId);
    if (!supplier) return refused("NOT_FOUND", "Yeh supplier ab nahi mila.");
    if (supplier.due !== shownDue) {
      const now = formatInr(Math.max(0, supplier.due));
      return refused("DUES_CHANGED", `Baaki badal gaya hai: ab ${now} hai. Rakam dobara dekhein.`);
    }
    try {
      return await savedOrNothing(() => payTo(businessId, supplier, payment, actor));
    } catch (failure) {
      if (!(failure instanceof NotSaved)) throw failure;
      return refused("NOT_SAVED", "Nothing was booked. This device could not save it. Make some room, then try again.");
    }
  });
}

function sharesOf(businessId: string, vendor: RawMaterialSupplierSummary, office: Supplier, payment: number) {
  const bought = RawMaterialSupplierEngine.getState(businessId).purchases.filter(
    ({ supplierId }) => supplierId === vendor.id,
  );
  const ledger = supplierEngine.getSupplierLedger(businessId, office.id);
  return shareOut(
    payment,
    { due: office.netOutstanding, given: ledger.map(({ entryDate, credit }) => ({ at: entryDate, amount: credit })) },
    {
      due: owedTo(vendor),
      given: bought.map(({ purchaseDate, purchaseAmount }) => ({ at: purchaseDate, amount: purchaseAmount })),
    },
  );
}

function payOffice(
  businessId: string,
  { id: supplierId, name }: Supplier,
  { amount, method, note, reference }: SupplierPayment,
  actor: PartyActor,
): void {
  const paymentId = newId("pay_sup", 4);
  financialEngine.appendFinancialMovements(businessId, [
    {
      id: newId("fin_mvt", 4),
      businessId,
      paymentId,
      supplierId,
      partyName: name,
      accountType: accountOfMethod(method),
      direction: "OUT",
      amount,
      reference: reference || paymentId,
      description: `Paid to ${name} via ${method}`,
      createdAt: nowIso(),
      createdByUserId: actor.id,
      createdByUserName: actor.name,
    },
  ]);
  const posted = supplierEngine.postSupplierLedgerEntry(businessId, actor, {
    supplierId,
    entryType: "SUPPLIER_PAYMENT",
    referenceType: "SUPPLIER_PAYMENT",
    referenceId: paymentId,
    debit: amount,
    credit: 0,
    description: [`Paid via ${method}`, reference && `(Ref: ${reference})`, note].filter(Boolean).join(" "),
  });
  if (!posted.success) throw new Refused("INVALID", posted.error);
}

/** Takes a payment of the back office back: the money returns today, and the supplier is owed it again. */
export function takeBackPayment(
  businessId: string,
  paymentId: string,
  reason: string,
  actor: PartyActor,
): { success: true } | Refusal {
  const moved = financialEngine
    .getFinancialMovements(businessId)
    .filter((movement) => movement.paymentId === paymentId);
  const [paid, back] = moved;
  if (!paid?.supplierId) return refused("NOT_FOUND", "This payment was not found.");
  if (back) return refused("TAKEN_BACK", "This payment has been taken back already.");
  const { supplierId, amount } = paid;
  return allOrNothing(() => {
    const by = { createdAt: nowIso(), createdByUserId: actor.id, createdByUserName: actor.name };
    const description = `Taken back: ${reason} (${formatInr(amount)})`;
    financialEngine.appendFinancialMovements(businessId, [
      { ...paid, id: newId("fin_mvt", 4), direction: "IN", description, ...by },
    ]);
    const posted = supplierEngine.postSupplierLedgerEntry(businessId, actor, {
      supplierId,
      entryType: "REVERSAL",
      referenceType: "REVERSAL",
      referenceId: `REV-${paymentId}`,
      debit: 0,
      credit: amount,
      description,
    });
    if (!posted.success) throw new Refused("INVALID", posted.error);
    return { success: true };
  });
}
