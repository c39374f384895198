/**
 * Tax invoices of the back office, paid online orders and parties, as the counter's day counts them: each sale on its day, each
 * void on the day of the void.
 */
import { toLocalDateKey } from "../../shared/days.ts";
import { ListGroups } from "../../shared/listGroups.ts";
import { oncePerName, oncePerVersion, unlessSame } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import type { OutsideSale } from "../../utils/dukanStoreEngine/index.ts";
import { type FinancialMovement, movements } from "../../utils/financialEngine/moneyBook.ts";
import {
  type CogsEntry,
  costs,
  type RevenueEntry,
  revenue,
  type SaleCascadeTrace,
  traces,
} from "../../utils/financialEngine/saleBooks.ts";
import { type EventOrderDay, eventOrderDays } from "./eventOrderDays.ts";

type Paper = SaleCascadeTrace | undefined;
type Movements = readonly FinancialMovement[];
type Costs = readonly CogsEntry[];

/** Follows the books of one business: only invoices that something happened to are looked at again. */
class Invoices {
  private readonly money = new ListGroups<FinancialMovement>(({ saleId = "" }) => saleId);
  private readonly entries = new ListGroups<RevenueEntry>(({ saleId }) => saleId);
  private readonly costs = new ListGroups<CogsEntry>(({ saleId }) => saleId);
  private readonly papers = new ListGroups<SaleCascadeTrace>(({ saleId }) => saleId);
  private readonly known = new Map<string, { money: Movements; costs: Costs; paper: Paper; sale: OutsideSale }>();
  private last: { sources: readonly unknown[]; sales: readonly OutsideSale[] } | undefined;

  constructor(private readonly businessId: string) {}

  all(): readonly OutsideSale[] {
    const entries = revenue.read(this.businessId);
    const moved = movements.read(this.businessId);
    const papers = traces.read(this.businessId);
    const spent = costs.read(this.businessId);
    const sources = [entries, moved, spent, papers];
    if (this.last?.sources.every((source, at) => source === sources[at])) return this.last.sales;
    this.money.follow(moved);
    this.entries.follow(entries);
    this.costs.follow(spent);
    this.papers.follow(papers);
    const parties = eventOrderDays(entries);
    const sales = entries.flatMap((entry) => {
      const party = parties.get(entry);
      return party ? saleOfEventOrder(party) : entry.party ? [] : this.saleOf(entry);
    });
    this.last = { sources, sales: unlessSame(this.last?.sales, sales) };
    return this.last.sales;
  }

  private saleOf(entry: RevenueEntry): OutsideSale {
    const money = this.money.of(entry.saleId);
    const costs = this.costs.of(entry.saleId);
    const [paper] = this.papers.of(entry.saleId);
    const known = this.known.get(entry.id);
    if (known?.money === money && known.costs === costs && known.paper === paper) return known.sale;
    const sale = this.worked(entry, money, costs, paper);
    this.known.set(entry.id, { money, costs, paper, sale });
    return sale;
  }

  private worked(entry: RevenueEntry, money: Movements, costs: Costs, paper: Paper): OutsideSale {
    const { id, saleId, grossAmount: sales, totalTaxAmount: gst, createdAt } = entry;
    const isVoid = sales < 0;
    const soldAt = this.entries.of(saleId)[0]?.createdAt;
    const isLateVoid = isVoid && soldAt !== undefined && toLocalDateKey(soldAt) !== toLocalDateKey(createdAt);
    const sign = isVoid ? -1 : 1;
    const paid = money.filter(({ direction }) => (direction === "OUT") === isVoid);
    const inCash = paid.filter(({ accountType }) => accountType === "CASH");
    const all = sign * sumOf(paid, ({ amount }) => amount);
    const cash = sign * sumOf(inCash, ({ amount }) => amount);
    const goods = costs.filter(({ quantity }) => quantity < 0 === isVoid);
    return {
      // A clearance of the drawer names the cash that it took along.
      id: inCash[0]?.id ?? id,
      createdAt,
      purpose: "SALE",
      label: paper ? "Tax invoice" : "Online order",
      text: paper?.invoiceNumber ?? money[0]?.reference ?? "",
      customerName: paper?.customerSnapshot?.customerName ?? money[0]?.partyName ?? "",
      cash,
      upi: roundPaise(all - cash),
      sale: {
        count: isLateVoid ? 0 : sign,
        sales,
        gst,
        cost: sumOf(goods, ({ totalCost }) => totalCost),
        udhaar: roundPaise(sales - all),
      },
      ...(isLateVoid && { isLateChange: true }),
    };
  }
}

const saleOfEventOrder = oncePerVersion((day: EventOrderDay): OutsideSale => {
  const { sold, takenBack, isLateChange, count, sales, cost } = day;
  const { id, createdAt, party } = (sold ?? takenBack)!;
  return {
    id,
    createdAt,
    purpose: "SALE",
    label: "Party order",
    text: party.bookingNumber,
    customerName: party.hostName,
    // It was paid before it was over.
    cash: 0,
    upi: 0,
    sale: { count, sales, gst: 0, cost, udhaar: 0 },
    ...(isLateChange && { isLateChange }),
  };
});

const invoicesOf = oncePerName((businessId) => new Invoices(businessId));

export const backOfficeSales = (businessId: string): readonly OutsideSale[] => invoicesOf(businessId).all();
