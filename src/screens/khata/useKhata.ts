/**
 * The khata that the shop's server keeps, the same on every device. Until it answers, and where it can't, the customers
 * of this device stand in for it.
 */
import { KHATA_EVENTS } from "../../engines/account/khata.ts";
import { peopleOf } from "../../engines/account/people.ts";
import { groupIndian, sumOf } from "../../shared/money.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { useServer } from "../../ui/page/useServer.ts";
import { type Customer, customerEngine } from "../../utils/customerEngine/index.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";

export interface KhataCustomer {
  id: string;
  name: string;
  mobile: string;
  netOutstanding: number;
}

export interface KhataSummary {
  totalCustomers: number;
  totalSuppliers: number;
  totalReceivable: number;
  totalPayable: number;
  netKhataPosition: number;
}

/** As the server names the same things. */
interface ServerCustomer {
  id: string;
  name: string;
  phoneNumber?: string | null;
  currentBalance?: number;
}

export interface GallaCheck {
  isOverdraw: boolean;
  availableCash: number;
  recommendedSource: "GALLAH" | "OWNER_PERSONAL";
  warningMessage?: string;
}

export function useKhata(businessId: string) {
  const path = (name: string) => (businessId ? `/api/khata/${name}` : undefined);
  const people = useServer<{ customers: ServerCustomer[] }>(path("customers"), businessId);
  const totals = useServer<{ summary: KhataSummary }>(path("summary"), businessId);
  const own = useStore(
    () => customerEngine.queryCustomers({ businessId, limit: Number.MAX_SAFE_INTEGER }, peopleOf(businessId)).customers,
    KHATA_EVENTS,
  );
  const cashInHand = useStore(() => cashOf(businessId), DUKAN_STORE_UPDATED_EVENT);
  const fromServer = people.refusal ? undefined : people.answer?.customers;
  return {
    customers: fromServer?.map(asKhataCustomer) ?? own.map(ownKhataCustomer),
    summary: totals.answer?.summary ?? summaryOf(own),
    cashInHand,
    loading: people.isLoading || totals.isLoading,
    error: people.refusal?.message,
    refresh: () => Promise.all([people.refresh(), totals.refresh()]),
    validateGallaExpense: (amount: number) => validateGallaExpense(cashOf(businessId), amount),
  };
}

const cashOf = (businessId: string): number => DukanStoreEngine.getDashboardSummary(businessId).cashInHand;

const asKhataCustomer = ({ id, name, phoneNumber, currentBalance }: ServerCustomer): KhataCustomer => ({
  id,
  name,
  mobile: phoneNumber ?? "",
  netOutstanding: currentBalance ?? 0,
});

const ownKhataCustomer = ({ id, name, mobile, netOutstanding }: Customer): KhataCustomer => ({
  id,
  name,
  mobile,
  netOutstanding,
});

function summaryOf(customers: readonly Customer[]): KhataSummary {
  const totalReceivable = sumOf(customers, ({ netOutstanding }) => Math.max(0, netOutstanding));
  const totalCustomers = customers.length;
  return { totalCustomers, totalSuppliers: 0, totalReceivable, totalPayable: 0, netKhataPosition: totalReceivable };
}

/** Whether the galla can pay an expense, and who should when it can't. */
export function validateGallaExpense(availableCash: number, amount: number): GallaCheck {
  if (amount <= availableCash) return { isOverdraw: false, availableCash, recommendedSource: "GALLAH" };
  return {
    isOverdraw: true,
    availableCash,
    recommendedSource: "OWNER_PERSONAL",
    warningMessage: `⚠️ Chetawani: Gallay me sirf ₹${groupIndian(availableCash)} cash hai. Kya aap dukan malik ke personal jeb/bank se add karna chahte hain?`,
  };
}
