/**
 * Everybody whom the shop buys from, once: the vendor khata, the kitchen's stock room and the back office keep one each, and
 * people see their sum.
 */
import { nowIso } from "../../shared/clock.ts";
import type { DayKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { dueChangedText } from "../../shared/khata.ts";
import { oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { formatInr, roundPaise } from "../../shared/money.ts";
import { isPlaceholderPhone } from "../../shared/phones.ts";
import { type Refusal, Refused, refused } from "../../shared/refused.ts";
import type { WayToPay } from "../../shared/waysToPay.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { bookAndSave } from "../../utils/books/bookAndSave.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { moveToSupplier } from "../../utils/financialEngine/moveMoney.ts";
import { blankParty } from "../../utils/parties/master.ts";
import type { PartyActor } from "../../utils/parties/types.ts";
import { StaffActivityEngine } from "../../utils/staffActivityEngine.ts";
import { KitchenInventoryEngine, type KitchenVendor } from "../rawMaterials/kitchenInventoryEngine.ts";
import { payKitchenVendor } from "../rawMaterials/kitchenMoney.ts";
import {
  RawMaterialSupplierEngine,
  type RawMaterialSupplierSummary,
} from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { type Supplier, supplierEngine } from "../suppliers/index.ts";
import { duesAmong, filed, type Pair, pairWithOffice, statusWith } from "./pairs.ts";
import { type OpenKhata, shareOut } from "./share.ts";

/** With the balance of all khatas in `netOutstanding`, `totalPayable` and `totalAdvance`. */
export interface Creditor extends Supplier {
  /** The same as `netOutstanding`: below zero when the shop has paid ahead. */
  due: number;
  vendor?: RawMaterialSupplierSummary | undefined;
  /** The khata that a restaurant's stock room keeps. */
  kitchen?: KitchenVendor | undefined;
  /** Absent for whom only the vendors' khatas know. */
  office?: Supplier | undefined;
}

const balanceOf = (due: number) => ({
  due,
  netOutstanding: due,
  totalPayable: Math.max(0, due),
  totalAdvance: Math.max(0, 0 - due),
});

const owedTo = ({ totalPurchased, totalPaid }: Pick<KitchenVendor, "totalPurchased" | "totalPaid">): number =>
  totalPurchased - totalPaid;

const ofVendorKhata = oncePerVersions((vendor: RawMaterialSupplierSummary, businessId: string): Creditor => {
  return { ...creditorAt(businessId, vendor), vendor };
});
const ofKitchen = oncePerVersions((kitchen: KitchenVendor, businessId: string): Creditor => {
  const { phone, supplierCategory: category } = kitchen;
  const mobile = isPlaceholderPhone(phone) ? "" : phone;
  return { ...creditorAt(businessId, { ...kitchen, mobile, category }), kitchen };
});

type Vendor = Pick<
  RawMaterialSupplierSummary,
  "id" | "name" | "mobile" | "category" | "createdAt" | "totalPurchased" | "totalPaid"
>;

function creditorAt(businessId: string, vendor: Vendor): Creditor {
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
  };
}

interface Register {
  all: readonly Creditor[];
  byId: ReadonlyMap<string, Creditor>;
  /** Who is taken for one supplier only because of an equal name. */
  byName: readonly { a: Namesake; b: Namesake }[];
}
interface Namesake {
  id: string;
  name: string;
  phone: string;
  due: number;
}
const namesakes = <A extends Omit<Namesake, "due">, B extends Omit<Namesake, "due">>(
  pairs: readonly Pair<A, B>[],
  dueOfA: (a: A) => number,
  dueOfB: (b: B) => number,
): Register["byName"] =>
  pairs
    .filter(({ isByName }) => isByName)
    .map(({ a, b }) => ({ a: { ...a, due: dueOfA(a) }, b: { ...b, due: dueOfB(b) } }));

const registerOf = oncePerVersions(
  (
    suppliers: readonly Supplier[],
    vendors: readonly RawMaterialSupplierSummary[],
    keptApart: readonly string[],
    businessId: string,
  ): Register => {
    const pairs = pairWithOffice(vendors.map(filed), suppliers, keptApart);
    const vendorOf = new Map(pairs.map(({ a, b }) => [b.id, a.record]));
    const met = new Set(pairs.map(({ a }) => a.record));
    const known = suppliers.map((office): Creditor => {
      const vendor = vendorOf.get(office.id);
      const due = vendor ? roundPaise(office.netOutstanding + owedTo(vendor)) : office.netOutstanding;
      return {
        ...office,
        ...balanceOf(due),
        status: vendor ? statusWith(office.status, due) : office.status,
        vendor,
        office,
      };
    });
    const all = [
      ...known,
      ...vendors.filter((vendor) => !met.has(vendor)).map((vendor) => ofVendorKhata(vendor, businessId)),
    ];
    const byName = namesakes(
      pairs,
      ({ record }) => owedTo(record),
      ({ record }) => record.netOutstanding,
    );
    return { all, byId: byAnyId(all), byName };
  },
);

function byAnyId(all: readonly Creditor[]): ReadonlyMap<string, Creditor> {
  const byId = new Map(all.map((creditor) => [creditor.id, creditor]));
  for (const creditor of all) {
    if (creditor.vendor) byId.set(creditor.vendor.id, creditor);
    if (creditor.kitchen) byId.set(creditor.kitchen.id, creditor);
  }
  return byId;
}

/** Each vendor of the stock room beside the khatas that he has elsewhere. */
const withKitchen = oncePerVersions(
  (vendors: readonly KitchenVendor[], others: Register, keptApart: readonly string[], businessId: string): Register => {
    const pairs = pairWithOffice(vendors, others.all, keptApart);
    const kitchenOf = new Map(pairs.map(({ a, b }) => [b.id, a]));
    const met = new Set(pairs.map(({ a }) => a));
    const all = [
      ...others.all.map((creditor): Creditor => {
        const kitchen = kitchenOf.get(creditor.id);
        if (!kitchen) return creditor;
        const due = roundPaise(creditor.due + owedTo(kitchen));
        return {
          ...creditor,
          ...balanceOf(due),
          status: statusWith((creditor.office ?? creditor).status, due),
          kitchen,
        };
      }),
      ...vendors.filter((vendor) => !met.has(vendor)).map((vendor) => ofKitchen(vendor, businessId)),
    ];
    const byName = [...others.byName, ...namesakes(pairs, owedTo, ({ record }) => record.due)];
    return { all, byId: byAnyId(all), byName };
  },
);

const noOnes: readonly string[] = [];
function read(businessId: string): Register {
  const keptApart = DukanStoreEngine.getState(businessId).keptApart ?? noOnes;
  const register = registerOf(
    supplierEngine.exportSupplierSnapshot(businessId).suppliers,
    RawMaterialSupplierEngine.getSupplierSummaries(businessId),
    keptApart,
    businessId,
  );
  const kitchen = KitchenInventoryEngine.getState(businessId).suppliers;
  return kitchen.length > 0 ? withKitchen(kitchen, register, keptApart, businessId) : register;
}

/** Archived ones too; the same list until one of them changes. */
export const suppliersOf = (businessId: string): readonly Creditor[] => read(businessId).all;

/** By the id of any of his khatas. */
export const findSupplier = (businessId: string, id: string): Creditor | undefined => read(businessId).byId.get(id);

export const suppliersByName = (businessId: string): Register["byName"] => read(businessId).byName;

const present = oncePerVersion((all: readonly Creditor[]) => all.filter(({ status }) => status === "ACTIVE"));

/** Everybody whom the shop buys from, one balance each; who is owed nothing is among them. */
export const creditors = (businessId: string): readonly Creditor[] => present(suppliersOf(businessId));

/** What the shop is still to pay, and to how many. */
export const payablesOfShop = (businessId: string): { total: number; count: number } =>
  duesAmong(creditors(businessId));

export interface SupplierPayment {
  amount: number;
  method: WayToPay;
  /** As his khata has it; today unless told otherwise. The money moves now, but a restaurant's vendor khata pays on this day. */
  day?: DayKey;
  note?: string | undefined;
  reference?: string | undefined;
}

type Khatas = Pick<Creditor, "vendor" | "kitchen" | "office">;

export interface PaidToSupplier {
  success: true;
  /** What went against which khata. */
  shares: Record<keyof Khatas, number>;
  /** The vendor khata's number for its part. */
  voucherNumber?: string | undefined;
}

/** Pays what the shop owes, the oldest first: the money leaves drawer or bank, and the khata says so. */
export function payTo(
  businessId: string,
  khatas: Khatas,
  { amount, method, day, note, reference }: SupplierPayment,
  actor: PartyActor,
): PaidToSupplier | Refusal {
  const payment = roundPaise(amount);
  if (!(payment > 0)) return refused("AMOUNT_NON_POSITIVE", "Kitna diya? Kam se kam ₹1 likhein.");
  const { vendor, kitchen, office } = khatas;
  const shares = sharesOf(businessId, khatas, payment);
  return allOrNothing(() => {
    if (shares.office > 0 && office)
      payOffice(businessId, office, { amount: shares.office, method, day, note, reference }, actor);
    const words = [reference, note].filter(Boolean).join(" · ");
    const mode = method === "CARD" ? "BANK_TRANSFER" : method;
    // The vendor khata logs its part itself.
    const elsewhere = roundPaise(shares.office + shares.kitchen);
    const name = (office ?? kitchen)?.name;
    if (elsewhere > 0 && name) {
      void StaffActivityEngine.logAction({
        businessId,
        actionType: "SUPPLIER_PAYOUT",
        actionSummary: `Paid ${formatInr(elsewhere)} (${method}) to ${name}`,
        amount: elsewhere,
        tableOrRef: name,
      });
    }
    if (shares.kitchen > 0 && kitchen) {
      const details = { supplierId: kitchen.id, amount: shares.kitchen, paymentMode: mode, date: day };
      payKitchenVendor(businessId, { ...details, ...(words && { note: words }) });
    }
    if (!(shares.vendor > 0 && vendor)) return { success: true, shares };
    const details = { supplierId: vendor.id, amount: shares.vendor, mode, paymentDate: day, paidBy: actor.name };
    const paid = { ...details, ...(words && { note: words }) };
    const { voucherNumber } = RawMaterialSupplierEngine.recordSupplierPayment(businessId, paid);
    return { success: true, shares, voucherNumber };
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
  return bookAndSave(businessId, undefined, () => {
    const supplier = findSupplier(businessId, supplierId);
    if (!supplier) return refused("NOT_FOUND", "Yeh supplier ab nahi mila.");
    if (supplier.due !== shownDue) return refused("DUES_CHANGED", dueChangedText(supplier.due));
    return payTo(businessId, supplier, payment, actor);
  });
}

function sharesOf(businessId: string, { vendor, kitchen, office }: Khatas, payment: number): PaidToSupplier["shares"] {
  const open: [keyof Khatas, OpenKhata][] = [];
  if (office) {
    const ledger = supplierEngine.getSupplierLedger(businessId, office.id);
    const given = ledger.map(({ entryDate, credit }) => ({ at: entryDate, amount: credit }));
    open.push(["office", { due: office.netOutstanding, given }]);
  }
  if (kitchen) {
    const given = KitchenInventoryEngine.getState(businessId)
      .supplierPurchases.filter(({ supplierId }) => supplierId === kitchen.id)
      .map(({ date, billAmount }) => ({ at: date, amount: billAmount }));
    open.push(["kitchen", { due: owedTo(kitchen), given }]);
  }
  if (vendor) {
    const given = RawMaterialSupplierEngine.getState(businessId)
      .purchases.filter(({ supplierId }) => supplierId === vendor.id)
      .map(({ purchaseDate, purchaseAmount }) => ({ at: purchaseDate, amount: purchaseAmount }));
    open.push(["vendor", { due: owedTo(vendor), given }]);
  }
  const shares = { vendor: 0, kitchen: 0, office: 0 };
  const parts = shareOut(
    payment,
    open.map(([, khata]) => khata),
  );
  for (const [at, [name]] of open.entries()) shares[name] = parts[at]!;
  // Vendor vouchers are in whole rupees; the paise go where they can be written.
  const other = office ? "office" : kitchen && "kitchen";
  if (other) {
    const paise = roundPaise(shares.vendor - Math.floor(shares.vendor));
    shares.vendor = Math.floor(shares.vendor);
    shares[other] = roundPaise(shares[other] + paise);
  }
  return shares;
}

function payOffice(
  businessId: string,
  { id: supplierId, name }: Supplier,
  { amount, method, day, note, reference = "" }: SupplierPayment,
  actor: PartyActor,
): void {
  const paymentId = newId("pay_sup", 4);
  const description = `Paid to ${name} via ${method}`;
  moveToSupplier(businessId, { supplierId, partyName: name, amount, method, paymentId, reference, description, actor });
  const posted = supplierEngine.postSupplierLedgerEntry(businessId, actor, {
    supplierId,
    entryType: "SUPPLIER_PAYMENT",
    referenceType: "SUPPLIER_PAYMENT",
    referenceId: paymentId,
    entryDate: day,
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
