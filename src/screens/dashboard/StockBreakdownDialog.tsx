/*
 * Shows the stock as a table under two tabs, one for what is in stock and one for what is low or
 * out. Rows come from kitchen materials and the menu for a restaurant, or from the stock items of
 * a shop, and share one shape, so the table need not know which. Each render splits them by
 * status, takes the half of the open tab and narrows it by the search text. The footer button
 * leads to the screen where stock is managed.
 */
import { Button } from "@mantine/core";
import { useState } from "react";
import { KitchenInventoryEngine } from "../../engines/rawMaterials/kitchenInventoryEngine.ts";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import type { BadgeTone } from "../../ui/kit/figures/StateBadge.tsx";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { badgeColumn, type Column, DataTable } from "../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import { useIndustry } from "../../ui/page/useIndustry.ts";
import type { OpenView } from "../../ui/page/view.ts";
import type { StockState } from "../../ui/shop/stockHealth.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import styles from "./Dashboard.module.css";
import { kitchenStockRows, type StockBreakdownRow, shopStockRows } from "./stockBreakdown.ts";

/**
 * AVAILABLE stands for IN_STOCK rows alone, LOW for those that are LOW_STOCK or OUT_OF_STOCK.
 */
export type StockMode = "AVAILABLE" | "LOW";

interface StockBreakdownDialogProps {
  businessId: string;
  isRestaurant: boolean;
  startMode: StockMode;
  openView: OpenView;
  onClose(): void;
}

export function StockBreakdownDialog(props: StockBreakdownDialogProps) {
  const { businessId, isRestaurant, openView, onClose } = props;
  const { profile } = useIndustry();
  // The prop gives only the first tab; a later change of startMode does not move an open dialog.
  const [mode, setMode] = useState(props.startMode);
  const [search, setSearch] = useState("");
  // Passed as a function, so the engines are read on the first render and not again at each
  // keystroke. No setter is kept, which means the figures stay as they were on opening until the
  // dialog is mounted anew.
  const [rows] = useState(() =>
    isRestaurant
      ? kitchenStockRows(
          KitchenInventoryEngine.getState(businessId).materials,
          RestaurantOmniEngine.getState(businessId).menu,
        )
      : shopStockRows(businessId, DukanStoreEngine.getStockItemsForIndustry(profile, businessId)),
  );

  const inStock = rows.filter(({ status }) => status === "IN_STOCK");
  // The exact complement of inStock, so a row counts under one tab only: of 10 rows with 7 in
  // stock, 3 are alerts.
  const alerts = rows.filter(({ status }) => status !== "IN_STOCK");
  // Trimmed and in lower case, as name and category are compared in lower case too. A blank search
  // becomes an empty string, which every text includes, so all rows of the tab remain.
  const wanted = search.trim().toLowerCase();
  // The search narrows only this list. The title and tab labels count inStock and alerts, so their
  // numbers hold still while someone types.
  const shown = (mode === "AVAILABLE" ? inStock : alerts).filter(
    ({ name, category }) => name.toLowerCase().includes(wanted) || category.toLowerCase().includes(wanted),
  );
  return (
    <Dialog
      title={
        mode === "AVAILABLE"
          ? `Available Stock Breakdown (${inStock.length} In Stock)`
          : `Low & Out-of-Stock Breakdown (${alerts.length} Alerts)`
      }
      subtitle="Live itemized quantity, unit & status across your store"
      width={820}
      onClose={onClose}
      footer={
        <Button
          variant="default"
          onClick={() => {
            // The dialog closes before the view changes. A restaurant lands on the KACHHA_MAAL tab
            // of its menu screen, a shop on its inventory.
            onClose();
            if (isRestaurant) openView("restaurant-menu", { tab: "KACHHA_MAAL" });
            else openView("inventory");
          }}
        >
          Manage Stock →
        </Button>
      }
    >
      <div className={styles.form}>
        <Tabs<StockMode>
          label="Stock"
          items={[
            { value: "AVAILABLE", label: `In Stock (${inStock.length})` },
            { value: "LOW", label: `Low / Out (${alerts.length})` },
          ]}
          value={mode}
          onChange={setMode}
        />
        <SearchBox value={search} placeholder="Search item or category..." onChange={setSearch} />
        <DataTable
          label="Stock breakdown"
          columns={columns}
          rows={shown}
          keyOf={({ id }) => id}
          empty={
            <EmptyText>
              {mode === "LOW"
                ? "Great! All items currently have healthy stock levels."
                : "No matching in-stock items found."}
            </EmptyText>
          }
        />
      </div>
    </Dialog>
  );
}

/**
 * Typed as a Record over StockState, so a state added there without a text and tone here does not
 * compile. Like columns, it may stand below the component, because it is read only on rendering,
 * after the module has run.
 */
const states: Record<StockState, [text: string, tone: BadgeTone]> = {
  IN_STOCK: ["In Stock", "green"],
  LOW_STOCK: ["Low Stock", "yellow"],
  OUT_OF_STOCK: ["Out of Stock", "red"],
};

/**
 * Kept outside the component, so the table gets the same array on each render. Only the status
 * column needs a lookup, turning the row's state into its badge text and tone.
 */
const columns: readonly Column<StockBreakdownRow>[] = [
  { key: "name", label: "Item Name", phone: "name", cell: ({ name }) => <b translate="no">{name}</b> },
  { key: "category", label: "Category", cell: ({ category }) => category },
  { key: "qty", label: "Available Qty", number: true, phone: "amount", cell: ({ qtyDisplay }) => qtyDisplay },
  { key: "unit", label: "Unit", cell: ({ unit }) => unit },
  badgeColumn("status", "Status", ({ status }) => states[status]),
];
