/** A shop's stock: what the counter sells from, and beside it the books that purchases and corrections move. */
import { useState } from "react";
import { useLanguage } from "../../../ui/kit/hooks/useLanguage.ts";
import { PageTools } from "../../../ui/kit/layers/PageTools.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { productCatalogEngine } from "../../../utils/productCatalogEngine/index.ts";
import { CounterStock } from "./CounterStock.tsx";
import InventoryScreen from "./InventoryScreen.tsx";
import styles from "./Stock.module.css";

type Tab = "counter" | "ledger";

export default function StockView(props: ViewProps) {
  const { businessId } = props;
  const { profile, isRestaurant } = useIndustry();
  const [hasLedgerOnly] = useState(
    () =>
      DukanStoreEngine.getStockItemsForIndustry(profile, businessId).length === 0 &&
      (isRestaurant || productCatalogEngine.getBusinessProducts(businessId).length > 0),
  );
  const [tab, setTab] = useState<Tab>("counter");
  const { language } = useLanguage();
  const ledger = (
    // Its texts are not known in Hindi.
    <div className={styles.ledger} lang={language === "hi" ? "hi-Latn" : undefined}>
      <InventoryScreen {...props} />
    </div>
  );
  if (hasLedgerOnly) return ledger;
  return (
    <>
      <PageTools>
        <Tabs<Tab>
          label="Stock"
          items={[
            { value: "counter", label: "Counter" },
            { value: "ledger", label: "Purchase stock" },
          ]}
          value={tab}
          onChange={setTab}
        />
      </PageTools>
      {tab === "counter" ? <CounterStock businessId={businessId} /> : ledger}
    </>
  );
}
