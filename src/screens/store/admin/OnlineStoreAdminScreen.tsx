/** The owner's console for the online stores: orders worked to their end, what is on the shelf, and the store's rules. */
import { Select } from "@mantine/core";
import { Plus, Store } from "lucide-react";
import { useState } from "react";
import {
  onlineStoreEngine as engine,
  ONLINE_STORE_UPDATED_EVENT,
  type OnlineStore,
  type StoreStatus,
} from "../../../engines/onlineStore/index.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Console, ConsoleTool, History, Sheet } from "../../../ui/kit/layers/Console.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { OrdersTab } from "./OrdersTab.tsx";
import { isWaiting } from "./orderSteps.ts";
import { ProductsTab } from "./ProductsTab.tsx";
import { SettingsTab } from "./SettingsTab.tsx";
import { StoreForm } from "./StoreForm.tsx";

type Tab = "ORDERS" | "PRODUCTS" | "SETTINGS" | "HISTORY";

export default function OnlineStoreAdminScreen({ businessId, shop, openView, actor }: ViewProps) {
  const stores = useStore(() => engine.listOnlineStores(businessId), ONLINE_STORE_UPDATED_EVENT);
  const [chosenId, choose] = useState<string>();
  const [isCreating, setCreating] = useState(false);
  const store = stores.find(({ storeId }) => storeId === chosenId) ?? stores[0];
  return (
    <>
      {store ? (
        <StoreConsole
          key={store.storeId}
          store={store}
          stores={stores}
          actor={actor}
          onChoose={choose}
          onCreate={() => setCreating(true)}
          onShow={() => openView("online-storefront")}
        />
      ) : (
        <EmptyText
          icon={<Store size={24} />}
          hint="Jo saman Stock ya Products mein hai, wahi customer ko dikhega. Ginti aur daam apne aap sahi rehte hain."
          actionLabel="Online store kholein"
          onAction={() => setCreating(true)}
        >
          Apni dukaan customer ke phone par
        </EmptyText>
      )}
      {isCreating && (
        <StoreForm
          businessId={businessId}
          shop={shop}
          actor={actor}
          onCreated={({ storeId }) => choose(storeId)}
          onClose={() => setCreating(false)}
        />
      )}
    </>
  );
}

interface StoreConsoleProps {
  store: OnlineStore;
  stores: readonly OnlineStore[];
  actor: ViewProps["actor"];
  onChoose(storeId: string): void;
  onCreate(): void;
  onShow(): void;
}

const statusWords: Record<StoreStatus, string> = {
  ACTIVE: "Khula hai",
  PAUSED: "Ruka hua hai",
  ARCHIVED: "Band kiya gaya",
  SUSPENDED: "Roka gaya",
  DRAFT: "Abhi khula nahi",
};

function StoreConsole({ store, stores, actor, onChoose, onCreate, onShow }: StoreConsoleProps) {
  const { businessId, storeId, storeName, status } = store;
  const [tab, openTab] = useState<Tab>("ORDERS");
  const orders = useStore(() => engine.listOnlineOrders(businessId, { storeId }), ONLINE_STORE_UPDATED_EVENT);
  const trail = useStore(() => engine.getStoreAuditLogs(businessId, storeId), ONLINE_STORE_UPDATED_EVENT);
  const totals = useStore(() => engine.getOnlineStoreAnalytics(businessId, storeId), ONLINE_STORE_UPDATED_EVENT);
  const waiting = orders.filter(isWaiting).length;
  return (
    <Console<Tab>
      label="Online store"
      state={
        waiting > 0
          ? `${countOf(waiting, "order")} aapka intezaar ${waiting > 1 ? "kar rahe hain" : "kar raha hai"}`
          : "Koi order ruka nahi hai"
      }
      proof={`${storeName} · ${statusWords[status] ?? status}`}
      figures={[
        ["Orders", totals.totalOrders],
        ["Sales", formatInr(totals.totalOnlineRevenue)],
        ["Per order", formatInr(totals.avgOrderValue)],
        ["Customers", totals.uniqueCustomers],
        ["Delivery / Pickup", `${totals.deliveryOrders} / ${totals.pickupOrders}`],
      ]}
      note="Store abhi sirf isi device par khulta hai, internet par nahi. Paisa milte hi order bikri, munafe aur GST ki report mein aata hai; uska GST bill nahi banta."
      tools={
        <>
          {stores.length > 1 && (
            <Select
              aria-label="Store"
              data={stores.map((one) => ({ value: one.storeId, label: one.storeName }))}
              value={storeId}
              onChange={(id) => id && onChoose(id)}
            />
          )}
          <ConsoleTool label="Storefront" icon={Store} onClick={onShow} />
          <ConsoleTool label="New store" icon={Plus} onClick={onCreate} />
        </>
      }
      tabs={[
        { value: "ORDERS", label: `Orders (${orders.length})` },
        { value: "PRODUCTS", label: "Products" },
        { value: "SETTINGS", label: "Settings" },
        { value: "HISTORY", label: "History" },
      ]}
      tab={tab}
      onTab={openTab}
    >
      {tab === "ORDERS" && <OrdersTab orders={orders} trail={trail} actor={actor} />}
      {tab === "PRODUCTS" && <ProductsTab store={store} actor={actor} />}
      {tab === "SETTINGS" && <SettingsTab store={store} actor={actor} />}
      {tab === "HISTORY" && (
        <Sheet>
          <History
            items={trail.map(({ timestamp, description, actor: who }) => [
              dateTimeText(timestamp),
              `${description} (${who.name})`,
            ])}
          />
        </Sheet>
      )}
    </Console>
  );
}
