/** What lies in the shop and what it is worth. It changes only by movements, each with its reason and its person. */
import { ActionIcon, Button } from "@mantine/core";
import { ClipboardList, Download, PackagePlus, Scale, SlidersHorizontal } from "lucide-react";
import { useState } from "react";
import "../../../engines/account/shelf.ts";
import {
  INVENTORY_UPDATED_EVENT,
  type InventoryProductRow,
  type InventoryQuery,
  type StockStatus,
  inventoryEngine as stock,
} from "../../../engines/inventory/index.ts";
import { isDemonstrationBusiness } from "../../../shared/demonstration.ts";
import { formatInr, groupIndian } from "../../../shared/money.ts";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useDirectory } from "../../../ui/kit/hooks/useDirectory.ts";
import { type Column, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { Directory } from "../../../ui/kit/lists/Directory.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import { DUKAN_STORE_UPDATED_EVENT } from "../../../utils/dukanStoreEngine/index.ts";
import {
  PRODUCT_CATALOG_UPDATED_EVENT,
  type Product,
  productCatalogEngine,
} from "../../../utils/productCatalogEngine/index.ts";
import { LocationSelect } from "./LocationSelect.tsx";
import { OpeningStockModal } from "./OpeningStockModal.tsx";
import { PolicyPanel } from "./PolicyPanel.tsx";
import styles from "./Stock.module.css";
import { StockAdjustmentModal } from "./StockAdjustmentModal.tsx";
import { StockLedgerDrawer } from "./StockLedgerDrawer.tsx";
import { exportStock } from "./stockCsv.ts";
import { useInventory } from "./useInventory.ts";

/**
 * The criteria the list starts with. "ALL" is the first option of both filters below, so a fresh
 * screen narrows nothing by status or category. The keys must match both the keys under filters
 * and the field names of the query, because the criteria are spread straight into it and the cast
 * there hides a misspelt one.
 */
const everything = { search: "", status: "ALL", categoryId: "ALL" };
/**
 * One key picks the component, its success message in done and the button that opens it. The three
 * take the same StockDialogProps, which is what lets a single element at the bottom of the screen
 * render whichever is open; a new dialog must accept those props too.
 */
const dialogs = { adjust: StockAdjustmentModal, opening: OpeningStockModal, ledger: StockLedgerDrawer };

/**
 * The chosen store and the directory's criteria together make the query for the rows. The figures
 * at the top are asked for by business alone, so picking a store or typing a search does not
 * narrow them. A row or one of its buttons sets open, the matching dialog is drawn over the list,
 * and its onSuccess comes back here as a toast while its onClose clears open.
 */
export default function InventoryScreen({ businessId, actor, openView }: ViewProps) {
  // Asked for whenever the screen opens; what it shows is the page's own stock.
  useInventory(businessId);
  // The function form reads the config on the first render only. If the default location changes
  // while the screen is open, the chosen store stays where it is.
  const [locationId, setLocation] = useState(() => stock.getInventoryConfig(businessId).defaultLocationId);
  // The store lives outside the directory's criteria, so it is taken from the state above on each
  // query. The cast is needed because the criteria hold plain strings where the query wants its
  // own types. The three events cover stock, catalogue and store changes, since a renamed product
  // alters these rows as much as a movement does; their names go in as one string parted by
  // spaces.
  const list = useDirectory(
    everything,
    (criteria) => stock.queryInventoryProducts({ businessId, locationId, ...criteria } as InventoryQuery),
    `${INVENTORY_UPDATED_EVENT} ${PRODUCT_CATALOG_UPDATED_EVENT} ${DUKAN_STORE_UPDATED_EVENT}`,
  );
  // Two places write this: the Policy Config button flips it, and the panel's own close button
  // sets it to false.
  const [isPolicyShown, showPolicy] = useState(false);
  // Undefined means that no dialog is open. The product is kept as it was when its row was
  // clicked, so the dialogs ask the engine for the balance themselves instead of trusting a figure
  // carried over from the row.
  const [open, setOpen] = useState<{ dialog: keyof typeof dialogs; product: Product }>();
  const say = useSavedToast(4000, "inventory");
  // Read again on every render, so the figures are as fresh as the last redraw. The total of
  // products also decides whether the empty list offers to add one.
  const summary = stock.getInventorySummary(businessId);
  // Either being an admin or holding the module is enough. It matters only when the business has
  // no products at all; a search that finds nothing in a filled shop shows the hint without the
  // button.
  const mayAddProducts = actor.isAdmin || actor.allowedModules.includes("MENU_CATEGORIES");
  const { answer } = list;
  // The capital letter is required: JSX would take a lower-case name for an HTML tag. It is
  // undefined while nothing is open.
  const OpenDialog = open && dialogs[open.dialog];
  // Must have an entry for each key of dialogs, as the toast looks its text up by the open dialog.
  // The ledger's text speaks of a reversal because that is the one action in the drawer that
  // reports success.
  const done = {
    adjust: "Stock adjusted.",
    opening: "Opening stock recorded.",
    ledger: "Reversal movement created successfully! Stock ledger updated.",
  };

  // Total Units is drawn only when the products share exactly one unit code. Products in kilos and
  // bottles give a set of 2 and the card is left out; a business without products gives 0 and it
  // is left out as well. The spread in empty adds the button's label and action together, or adds
  // nothing when its condition is false.
  return (
    <Directory
      title="Inventory & Stock Ledger"
      badge={isDemonstrationBusiness(businessId) && <StateBadge>PHASE 5B</StateBadge>}
      line="Transaction-based stock movement ledger, location balances, adjustments, and valuation."
      actions={
        <>
          <Button
            variant="default"
            leftSection={<SlidersHorizontal size={18} aria-hidden />}
            aria-expanded={isPolicyShown}
            onClick={() => showPolicy(!isPolicyShown)}
          >
            Policy Config
          </Button>
          <Button
            variant="default"
            leftSection={<Download size={18} aria-hidden />}
            onClick={() => exportStock(businessId)}
          >
            Export Stock CSV
          </Button>
        </>
      }
      figures={
        <>
          <StatCard
            label="Total Items"
            value={summary.totalProducts}
            lines={[`${summary.trackedProducts} Inventory Tracked`]}
          />
          {unitsInUse(businessId) === 1 && (
            <StatCard
              label="Total Units"
              value={groupIndian(summary.totalStockQuantity, "upToThree")}
              lines={["Physical Units In Stock"]}
            />
          )}
          <StatCard
            label="Low Stock"
            value={summary.lowStockCount}
            tone={summary.lowStockCount > 0 ? "warn" : "plain"}
            lines={["Below Reorder Level"]}
          />
          <StatCard
            label="Out of Stock"
            value={summary.outOfStockCount}
            tone={summary.outOfStockCount > 0 ? "due" : "plain"}
            lines={["Zero Stock Balance"]}
          />
          <StatCard label="Negative Stock" value={summary.negativeStockCount} lines={["Overdraft Status"]} />
          <StatCard
            label="Stock Valuation"
            value={formatInr(summary.totalInventoryValuation, "whole")}
            lines={["Total Asset Value"]}
          />
        </>
      }
      list={list}
      search="Search by Item Name, SKU, Barcode..."
      filters={{
        status: [
          ["ALL", "All Stock Statuses"],
          ["IN_STOCK", "In Stock"],
          ["LOW_STOCK", "Low Stock (Alerts)"],
          ["OUT_OF_STOCK", "Out of Stock"],
          ["NEGATIVE_STOCK", "Negative Stock"],
        ],
        categoryId: [
          ["ALL", "All Categories"],
          ...productCatalogEngine.getBusinessCategories(businessId).map(({ id, name }) => [id, name] as const),
        ],
      }}
      tools={
        <>
          <LocationSelect
            className={styles.location}
            ariaLabel="Store"
            prefix="Store: "
            mark="(Main)"
            businessId={businessId}
            value={locationId}
            onChange={(chosen) => {
              // The query above closes over this state, so setting it makes the next render ask
              // for the new store's rows.
              setLocation(chosen);
              // Back to the first page, because a page reached under the old store, say the
              // fourth, may lie past the end of the new store's list.
              list.goTo(1);
            }}
          />
          {isPolicyShown && <PolicyPanel businessId={businessId} actor={actor} onClose={() => showPolicy(false)} />}
        </>
      }
      label="Stock"
      columns={columns((dialog, product) => setOpen({ dialog, product }))}
      rows={answer.products}
      keyOf={({ id }) => id}
      onOpen={(product) => setOpen({ dialog: "ledger", product })}
      pageText={`Showing page ${list.page} of ${answer.totalPages} (${answer.totalCount} items total)`}
      empty={{
        text: "No inventory items found matching filter criteria",
        hint: "Adjust search parameters or create new products in Product Catalog.",
        ...(summary.totalProducts === 0 &&
          mayAddProducts && { actionLabel: "Add Product", onAction: () => openView("products") }),
      }}
    >
      {open && OpenDialog && (
        <OpenDialog
          businessId={businessId}
          product={open.product}
          actor={actor}
          onSuccess={() => void say(done[open.dialog])}
          onClose={() => setOpen(undefined)}
        />
      )}
    </Directory>
  );
}

/** Kilos and bottles make no sum. */
const unitsInUse = (businessId: string): number =>
  new Set(productCatalogEngine.getBusinessProducts(businessId).map(({ unitCode }) => unitCode)).size;

/**
 * The Record type makes the compiler ask for an entry whenever a status is added to StockStatus.
 * Out of stock and negative share the red tone, so the word is what tells them apart.
 */
const states: Readonly<Record<StockStatus, [BadgeTone, string]>> = {
  IN_STOCK: ["green", "IN STOCK"],
  LOW_STOCK: ["yellow", "LOW STOCK"],
  OUT_OF_STOCK: ["red", "OUT OF STOCK"],
  NEGATIVE_STOCK: ["red", "NEGATIVE"],
};

/**
 * A function and not a constant, because the buttons in the last column need the screen's opener.
 * It runs on each render of the screen and reads nothing but its argument and the row.
 */
const columns = (open: (dialog: keyof typeof dialogs, product: Product) => void): Column<InventoryProductRow>[] => [
  {
    key: "name",
    label: "Item & SKU",
    phone: "name",
    // The image has an empty alt because the name stands right beside it. The barcode is joined to
    // the SKU only when there is one: SKU "A1" with barcode "890" reads "A1 · BC: 890", and
    // without it just "A1".
    cell: ({ name, sku, barcode, imageUrl }) => (
      <NameCell icon={imageUrl && <img src={imageUrl} alt="" loading="lazy" />} name={name}>
        {sku}
        {barcode && ` · BC: ${barcode}`}
      </NameCell>
    ),
  },
  { key: "category", label: "Category", phone: "hidden", cell: ({ categoryName }) => categoryName },
  { key: "unit", label: "Unit", phone: "hidden", cell: ({ unitCode }) => unitCode },
  {
    key: "stock",
    label: "Current Stock",
    number: true,
    phone: "amount",
    // The unit stands beside each quantity because rows of different units share this column.
    cell: ({ currentStock, unitCode }) => (
      <>
        <b>{groupIndian(currentStock, "upToThree")}</b> <small>{unitCode}</small>
      </>
    ),
  },
  {
    key: "levels",
    label: "Min / Reorder",
    tight: true,
    // Both levels are printed as they come, without the digit grouping that the stock column gets.
    cell: ({ minStock, reorderLevel }) => `Min: ${minStock} • Reorder: ${reorderLevel}`,
  },
  {
    key: "status",
    label: "Status",
    phone: "badge",
    // Shows the status the engine already decided; stock and reorder level are not compared again
    // here, so the badge and the status filter go by the engine's word.
    cell: ({ stockStatus }) => {
      const [tone, word] = states[stockStatus];
      return <StateBadge tone={tone}>{word}</StateBadge>;
    },
  },
  {
    key: "value",
    label: "Asset Valuation",
    number: true,
    phone: "hidden",
    // Rows show paise while the Stock Valuation card shows whole rupees, so adding up the rows by
    // hand can differ from the card by the rounding.
    cell: ({ totalValuation }) => formatInr(totalValuation, "paise"),
  },
  {
    key: "tools",
    label: "Stock Actions",
    width: "9rem",
    phone: "tools",
    // Each button hands the whole row on as the dialog's product. The keys must be those of
    // dialogs, which the type of open checks. Opening the row itself leads to the ledger as well,
    // the same as the last button.
    cell: (product) => (
      <ActionIcon.Group>
        <IconTool label="Adjust Stock" of={product.name} icon={Scale} onClick={() => open("adjust", product)} />
        <IconTool
          label="Set Opening Stock"
          of={product.name}
          icon={PackagePlus}
          onClick={() => open("opening", product)}
        />
        <IconTool
          label="View Stock Ledger"
          of={product.name}
          icon={ClipboardList}
          onClick={() => open("ledger", product)}
        />
      </ActionIcon.Group>
    ),
  },
];
