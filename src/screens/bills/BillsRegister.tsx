/** Looking back over all bills and money entries of the shop, correcting them, and the recycle bin. */
import { Button } from "@mantine/core";
import { CheckCheck } from "lucide-react";
import { useMemo, useState } from "react";
import { counterPayments } from "../../engines/account/khata.ts";
import { billsOnline, type OnlineBill } from "../../engines/account/onlineSales.ts";
import { ONLINE_STORE_UPDATED_EVENT } from "../../engines/onlineStore/books.ts";
import { oncePerVersions } from "../../shared/lists.ts";
import { formatInr, groupIndian } from "../../shared/money.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import { useSession } from "../../ui/page/useSession.ts";
import type { ViewProps } from "../../ui/page/view.ts";
import { getActiveSession } from "../../utils/counterStaffEngine/session.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import {
  RESTAURANT_OMNI_UPDATED_EVENT,
  type RestaurantBill,
  RestaurantOmniEngine,
} from "../../utils/restaurantOmniEngine/index.ts";
import { BillsList } from "./BillsList.tsx";
import styles from "./BillsRegister.module.css";
import { BillBook } from "./billBook.ts";
import { EntriesList } from "./EntriesList.tsx";
import type { BillFilter, ListedBill } from "./listedBills.ts";
import { expenseActors } from "./moneyEntries.ts";
import { newestFirst } from "./newestFirst.ts";
import { RecycleBin } from "./RecycleBin.tsx";
import { useCorrections } from "./useCorrections.tsx";

type RegisterProps = ViewProps<"sales-invoices" | "recycle-bin">;
type RegisterTab = "bills" | "entries" | "recycle-bin";

export default function BillsRegister(props: ViewProps<"sales-invoices">) {
  return <Register view={props} initialTab="bills" />;
}

export const RecycleBinFirst = (props: ViewProps<"recycle-bin">) => <Register view={props} initialTab="recycle-bin" />;

/** Kept while the page is open: the register stands at once when it is opened again. */
const billBook = new BillBook();
const noFilter: BillFilter = { validity: "ALL", paymentMode: "ALL", actor: "ALL", search: "" };

function Register({ view, initialTab }: { view: RegisterProps; initialTab: RegisterTab }) {
  useSession(); // another person at the counter may see other things
  const isOwner = !getActiveSession().hideDeleteAndRecycleBin;
  const books = useBooks(view.businessId);
  const [wantedTab, setTab] = useState(initialTab);
  const tab = wantedTab === "recycle-bin" && !isOwner ? "bills" : wantedTab;
  const [filter, setFilter] = useState(() => ({ ...noFilter, search: view.openedWith.search ?? "" }));
  const change = (changes: Partial<BillFilter>) => setFilter((now) => ({ ...now, ...changes }));
  const { corrections, layer } = useCorrections(view, isOwner);

  const listed = billBook.follow(books.bills, books.otherBills);
  const actors = useMemo(() => [...new Set([...listed.actors, ...expenseActors(books)])], [listed, books]);
  const entryCount = books.expenses.length + books.kitchenExpenses.length + books.udhaarPayments.length;

  return (
    <div className={styles.screen}>
      <PageTitle
        title="Bills & Recycle Bin"
        line={[
          `Total sale: ${formatInr(listed.total)}`,
          ...(listed.pending ? [`${listed.pending} waiting for approval`] : []),
        ].join(" · ")}
      >
        {isOwner && listed.pending > 0 && (
          <Button leftSection={<CheckCheck size={18} aria-hidden />} onClick={corrections.approveAll}>
            Approve {listed.pending} staff bill{listed.pending > 1 && "s"}
          </Button>
        )}
      </PageTitle>
      <Tabs<RegisterTab>
        label="Bills & Recycle Bin"
        value={tab}
        onChange={setTab}
        items={[
          { value: "bills", label: `Bills (${groupIndian(listed.bills.length)})` },
          { value: "entries", label: `Kharcha & Udhaar Jama (${groupIndian(entryCount)})` },
          ...(isOwner
            ? [{ value: "recycle-bin" as const, label: `Recycle Bin (${groupIndian(books.recycleBin.length)})` }]
            : []),
        ]}
      />
      {tab === "bills" && (
        <BillsList
          listed={listed}
          actors={actors}
          filter={filter}
          onFilter={change}
          corrections={corrections}
          isOwner={isOwner}
        />
      )}
      {tab === "entries" && (
        <EntriesList books={books} actors={actors} filter={filter} onFilter={change} corrections={corrections} />
      )}
      {tab === "recycle-bin" && <RecycleBin entries={books.recycleBin} corrections={corrections} />}
      {layer}
    </div>
  );
}

function useBooks(businessId: string) {
  return useStore(() => {
    const { bills, expenses, udhaarPayments, recycleBin } = DukanStoreEngine.getState(businessId);
    return {
      bills,
      expenses,
      udhaarPayments: counterPayments(businessId),
      takenHere: udhaarPayments,
      recycleBin,
      otherBills: joined(RestaurantOmniEngine.getBills(businessId), billsOnline(businessId)),
      kitchenExpenses: RestaurantOmniEngine.getKitchenExpenses(businessId),
    };
  }, [DUKAN_STORE_UPDATED_EVENT, RESTAURANT_OMNI_UPDATED_EVENT, ONLINE_STORE_UPDATED_EVENT]);
}

/** Mostly one of the two is empty, and the other stays the same list. */
const joined = oncePerVersions((tables: readonly RestaurantBill[], online: readonly OnlineBill[]) =>
  newestFirst<ListedBill>([tables, online], ({ createdAt }) => createdAt),
);
