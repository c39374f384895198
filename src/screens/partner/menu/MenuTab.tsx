/** The outlet's menu: what is on sale, what has run out, and the ways to change it. */
import { ActionIcon, Button, Checkbox, Menu, Select } from "@mantine/core";
import { Archive, Ellipsis, LayoutGrid, Pencil, Plus, Rows3, UtensilsCrossed } from "lucide-react";
import { useMemo, useState } from "react";
import { savePartner } from "../../../engines/partner/savePartner.ts";
import {
  type FoodType,
  type MenuAvailability,
  type MenuBulkAction,
  type MenuItem,
  restaurantMenuEngine as menu,
  PARTNER_MENU_EVENT,
} from "../../../engines/partnerMenu/index.ts";
import { TileGrid } from "../../../ui/bills/ItemTile.tsx";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { lazyLayer } from "../../../ui/kit/layers/lazyPart.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { DataTable, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { paise, vegKinds } from "../food.ts";
import { outletActor } from "../outletActor.ts";
import { useChange } from "../useChange.ts";
import type { PartnerTabProps } from "../usePartner.ts";
import styles from "./menu.module.css";

const MenuItemEditorModal = lazyLayer(() => import("./MenuItemEditorModal.tsx"));
const MenuCategoriesModal = lazyLayer(() => import("./MenuCategoriesModal.tsx"));
const MenuAddonsModal = lazyLayer(() => import("./MenuAddonsModal.tsx"));
const MenuPublishModal = lazyLayer(() => import("./MenuPublishModal.tsx"));
const LiveMenuPreviewModal = lazyLayer(() => import("./LiveMenuPreviewModal.tsx"));

type Panel = "CATEGORIES" | "ADDONS" | "PUBLISH" | "PREVIEW";

const diets: { value: FoodType | "ALL"; label: string }[] = [
  { value: "ALL", label: "Dietary: All Food Types" },
  { value: "VEG", label: "🟢 Pure Veg" },
  { value: "NON_VEG", label: "🔴 Non-Veg" },
  { value: "EGG", label: "🟡 Egg" },
  { value: "VEGAN", label: "🌱 Vegan" },
];

const stockStates: { value: MenuAvailability | "ALL"; label: string }[] = [
  { value: "ALL", label: "Availability: All Status" },
  { value: "AVAILABLE", label: "✓ Available (In Stock)" },
  { value: "OUT_OF_STOCK", label: "✕ Out of Stock" },
  { value: "TEMP_UNAVAILABLE", label: "⏳ Temp Unavailable" },
];

/** A menu of any length in one page: nothing that was just saved may be missing. */
const allDishes = Number.MAX_SAFE_INTEGER;

export default function MenuCatalogScreen({ profile, session, onOpenTestRunner }: PartnerTabProps) {
  const { businessId, id: restaurantId } = profile;
  const outlet = [businessId, restaurantId] as const;
  const isNarrow = useNarrow();
  const actor = useMemo(() => outletActor(session, profile, menu.getDefaultMenuActor), [session, profile]);
  const [categoryId, setCategoryId] = useState("ALL");
  const [search, setSearch] = useState("");
  const [foodType, setFoodType] = useState<FoodType | "ALL">("ALL");
  const [availabilityStatus, setAvailability] = useState<MenuAvailability | "ALL">("ALL");
  const [isTable, setTable] = useState(false);
  const [picked, setPicked] = useState<readonly string[]>([]);
  const [edited, setEdited] = useState<MenuItem | "new">();
  const [panel, setPanel] = useState<Panel>();
  const [leaving, setLeaving] = useState<readonly MenuItem[]>();
  const change = useChange(savePartner);

  const stats = useStore(() => menu.getMenuStats(...outlet), PARTNER_MENU_EVENT);
  const status = useStore(() => menu.getMenuManifest(...outlet).publishStatus, PARTNER_MENU_EVENT);
  const categories = useStore(() => menu.getMenuCategories(...outlet), PARTNER_MENU_EVENT);
  const query = { categoryId, search, foodType, availabilityStatus, limit: allDishes };
  const items = useStore(() => menu.getMenuItems(...outlet, query).items, PARTNER_MENU_EVENT);

  const isNarrowed = [categoryId, foodType, availabilityStatus].some((filter) => filter !== "ALL") || search !== "";
  const names = new Map(categories.map((category) => [category.categoryId, category.name]));
  const keys: DishKeys = {
    categoryOf: (dish) => names.get(dish.categoryId) ?? "Unassigned",
    isPicked: (dish) => picked.includes(dish.itemId),
    onPick: ({ itemId }) =>
      setPicked(picked.includes(itemId) ? picked.filter((id) => id !== itemId) : [...picked, itemId]),
    onStock: ({ itemId, isAvailable }) => void change(() => menu.setMenuItemAvailability(itemId, !isAvailable, actor)),
    onEdit: setEdited,
    onArchive: (dish) => setLeaving([dish]),
  };
  const applyToPicked = async (action: MenuBulkAction) => {
    const isDone = await change(() => menu.applyMenuBulkAction({ itemIds: picked, action }, ...outlet, actor));
    if (isDone) setPicked([]);
  };
  const pickedDishes = () =>
    picked.flatMap((itemId) => {
      const dish = menu.getMenuItemById(itemId, ...outlet);
      return dish && !dish.isArchived ? [dish] : [];
    });
  const closePanel = () => setPanel(undefined);
  const given = { businessId, restaurantId, actor, onClose: closePanel };

  return (
    <div className={styles.tab}>
      <PageTitle
        title="Menu & Catalog Management"
        badge={
          <StateBadge tone={status === "PUBLISHED" ? "green" : status === "DRAFT" ? "yellow" : "gray"}>
            ● {status === "PUBLISHED" ? "LIVE ON PLATFORM" : status}
          </StateBadge>
        }
        line={
          !isNarrow &&
          "Manage food categories, items, portion variants, custom spice levels, add-on dips, and live operational availability."
        }
      >
        <Button variant="default" onClick={() => setPanel("PREVIEW")}>
          Digital Menu Preview
        </Button>
        <Button variant="default" onClick={() => setPanel("PUBLISH")}>
          Publish Catalog
        </Button>
        {!isNarrow && (
          <Menu position="bottom-end">
            <Menu.Target>
              <ActionIcon aria-label="More for the menu">
                <Ellipsis size={20} aria-hidden />
              </ActionIcon>
            </Menu.Target>
            <Menu.Dropdown>
              <Menu.Item onClick={onOpenTestRunner}>Run Phase 11B Suite</Menu.Item>
            </Menu.Dropdown>
          </Menu>
        )}
      </PageTitle>

      <StatStrip label="Menu" brief>
        <StatCard
          label="Total Items"
          value={stats.totalItems}
          lines={[`${stats.activeCategories} Active Categories`]}
        />
        <StatCard label="Live & Available" value={stats.availableItems} lines={["Ready for Customer Ordering"]} />
        <StatCard label="Out of Stock" value={stats.outOfStockItems} lines={["Temporarily Unavailable"]} />
        <StatCard label="Pure Veg Dishes" value={stats.vegItemsCount} lines={["100% Vegetarian Options"]} />
        <StatCard
          label="Non-Veg / Egg"
          value={stats.nonVegItemsCount + stats.eggItemsCount}
          lines={[`${stats.nonVegItemsCount} Non-Veg, ${stats.eggItemsCount} Egg`]}
        />
        <StatCard label="Shared Add-ons" value={stats.totalAddons} lines={["Dips, Extras & Drinks"]} />
      </StatStrip>

      <div className={styles.categories}>
        <Chips
          label="Filter By Category:"
          value={categoryId}
          onChange={setCategoryId}
          items={[
            { value: "ALL", label: `All Categories (${stats.totalItems})` },
            ...categories.map(({ categoryId: value, name, isActive }) => ({
              value,
              label: isActive ? name : `${name} (Inactive)`,
            })),
          ]}
        />
        <Button variant="subtle" color="accent" onClick={() => setPanel("CATEGORIES")}>
          Manage Categories ({categories.length})
        </Button>
        <Button variant="subtle" color="accent" onClick={() => setPanel("ADDONS")}>
          Add-ons & Dips ({stats.totalAddons})
        </Button>
      </div>

      <div className={styles.tools}>
        <SearchBox value={search} placeholder="Search dish name, description, or ingredient..." onChange={setSearch} />
        <Select
          aria-label="Dietary"
          data={diets}
          value={foodType}
          allowDeselect={false}
          onChange={(value) => setFoodType((value as FoodType | null) ?? "ALL")}
        />
        <Select
          aria-label="Availability"
          data={stockStates}
          value={availabilityStatus}
          allowDeselect={false}
          onChange={(value) => setAvailability((value as MenuAvailability | null) ?? "ALL")}
        />
        <div className={styles.views} role="group" aria-label="View">
          <ActionIcon aria-label="Grid View" title="Grid View" aria-pressed={!isTable} onClick={() => setTable(false)}>
            <LayoutGrid size={18} aria-hidden />
          </ActionIcon>
          <ActionIcon aria-label="Table View" title="Table View" aria-pressed={isTable} onClick={() => setTable(true)}>
            <Rows3 size={18} aria-hidden />
          </ActionIcon>
        </div>
        <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setEdited("new")}>
          Add New Item
        </Button>
      </div>

      {picked.length > 0 && (
        <section className={styles.picked} aria-label="Selected dishes">
          <b>{picked.length} item(s) selected</b>
          <Button variant="subtle" color="gray" onClick={() => setPicked([])}>
            Clear Selection
          </Button>
          <Button variant="default" onClick={() => void applyToPicked("SET_AVAILABLE")}>
            Mark Available
          </Button>
          <Button variant="default" onClick={() => void applyToPicked("SET_OUT_OF_STOCK")}>
            Mark Out of Stock
          </Button>
          <Button variant="default" onClick={() => void applyToPicked("ACTIVATE")}>
            Enable
          </Button>
          <Button variant="default" onClick={() => void applyToPicked("DEACTIVATE")}>
            Disable
          </Button>
          <Button variant="default" onClick={() => setLeaving(pickedDishes())}>
            Archive Selected
          </Button>
        </section>
      )}

      {items.length === 0 ? (
        <EmptyText
          icon={<UtensilsCrossed size={24} />}
          hint={
            isNarrowed
              ? "No items match your active search or filter criteria. Try resetting the filters."
              : "Your restaurant catalog is currently empty. Start by adding your first signature dish!"
          }
          actionLabel="Add Your First Dish"
          onAction={() => setEdited("new")}
        >
          No Menu Items Found
        </EmptyText>
      ) : isTable ? (
        <DishTable
          dishes={items}
          keys={keys}
          isEachPicked={picked.length > 0 && picked.length === items.length}
          onPickEach={() => setPicked(picked.length === items.length ? [] : items.map(({ itemId }) => itemId))}
        />
      ) : (
        <TileGrid label="Dishes" min="17.5rem">
          {items.map((dish) => (
            <DishCard key={dish.itemId} dish={dish} keys={keys} />
          ))}
        </TileGrid>
      )}

      {edited && (
        <MenuItemEditorModal
          {...given}
          item={edited === "new" ? undefined : edited}
          categories={categories}
          onClose={() => setEdited(undefined)}
        />
      )}
      {panel === "CATEGORIES" && <MenuCategoriesModal {...given} />}
      {panel === "ADDONS" && <MenuAddonsModal {...given} />}
      {panel === "PUBLISH" && <MenuPublishModal {...given} />}
      {panel === "PREVIEW" && (
        <LiveMenuPreviewModal profile={profile} categories={categories} items={items} onClose={closePanel} />
      )}
      {leaving && (
        <Confirm
          danger
          title={leaving.length === 1 ? `Archive "${leaving[0]!.name}"?` : `Archive ${leaving.length} dishes?`}
          message={<LeavingWords dishes={leaving} />}
          confirmLabel="Archive"
          onConfirm={async () => {
            const itemIds = leaving.map(({ itemId }) => itemId);
            const answer = await savePartner(() =>
              itemIds.length === 1
                ? menu.archiveMenuItem(itemIds[0]!, actor)
                : menu.applyMenuBulkAction({ itemIds, action: "ARCHIVE" }, ...outlet, actor),
            );
            if (typeof answer === "object" && "error" in answer) return answer;
            setPicked(picked.filter((itemId) => !itemIds.includes(itemId)));
            setLeaving(undefined);
            return undefined;
          }}
          onCancel={() => setLeaving(undefined)}
        />
      )}
    </div>
  );
}

function LeavingWords({ dishes }: { dishes: readonly MenuItem[] }) {
  if (dishes.length === 1) {
    return `Are you sure you want to archive "${dishes[0]!.name}"? It will be safely hidden from active menu catalog.`;
  }
  const names = dishes.slice(0, 5).map(({ name }) => name);
  const rest = dishes.length - names.length;
  return (
    <>
      {names.join(", ")}
      {rest > 0 && ` and ${rest} more`} leave the menu. Nothing brings them back.
    </>
  );
}

interface DishKeys {
  categoryOf(dish: MenuItem): string;
  isPicked(dish: MenuItem): boolean;
  onPick(dish: MenuItem): void;
  onStock(dish: MenuItem): void;
  onEdit(dish: MenuItem): void;
  onArchive(dish: MenuItem): void;
}

interface DishProps {
  dish: MenuItem;
  keys: DishKeys;
}

const StockKey = ({ dish, keys }: DishProps) => (
  <button
    type="button"
    className={styles.stock}
    data-on={dish.isAvailable || undefined}
    title="Click to toggle operational stock availability"
    aria-label={`${dish.name}: ${dish.isAvailable ? "Available" : "Out of Stock"}`}
    onClick={() => keys.onStock(dish)}
  >
    {dish.isAvailable ? "Available" : "Out of Stock"}
  </button>
);

const DishTools = ({ dish, keys }: DishProps) => (
  <span className={styles.dishTools}>
    <IconTool label="Edit Item Details" of={dish.name} icon={Pencil} onClick={() => keys.onEdit(dish)} />
    <IconTool label="Archive Item" of={dish.name} icon={Archive} onClick={() => keys.onArchive(dish)} />
  </span>
);

const DishTick = ({ dish, keys }: DishProps) => (
  <Checkbox aria-label={`Select ${dish.name}`} checked={keys.isPicked(dish)} onChange={() => keys.onPick(dish)} />
);

function DishCard({ dish, keys }: DishProps) {
  const { name, price, compareAtPrice = 0, variants = [], customizationGroups: groups = [], taxRatePercent } = dish;
  return (
    <article
      className={styles.card}
      data-picked={keys.isPicked(dish) || undefined}
      data-off={!dish.isAvailable || undefined}
      aria-label={name}
    >
      <header>
        <DishTick dish={dish} keys={keys} />
        <VegMark kind={vegKinds[dish.foodType]} />
        <span className={styles.of}>{keys.categoryOf(dish)}</span>
        <StockKey dish={dish} keys={keys} />
      </header>
      <h3>{name}</h3>
      <p className={styles.twoLines}>{dish.shortDescription || dish.description}</p>
      <p className={styles.tags}>
        {[
          variants.length > 0 && `${variants.length} Size Variants`,
          groups.length > 0 && `${groups.length} Customization Options`,
          taxRatePercent > 0 && `GST ${taxRatePercent}% (${dish.taxInclusive ? "Inc." : "Excl."})`,
        ]
          .filter(Boolean)
          .join(" · ")}
      </p>
      <footer>
        <b>{paise(price)}</b> {compareAtPrice > price && <s>{paise(compareAtPrice)}</s>}
        <DishTools dish={dish} keys={keys} />
      </footer>
    </article>
  );
}

interface DishTableProps {
  dishes: readonly MenuItem[];
  keys: DishKeys;
  isEachPicked: boolean;
  onPickEach(): void;
}

const DishTable = ({ dishes, keys, isEachPicked, onPickEach }: DishTableProps) => (
  <DataTable
    label="Dishes"
    rows={dishes}
    keyOf={({ itemId }) => itemId}
    pageSize={100}
    columns={[
      {
        key: "pick",
        label: "Select",
        head: <Checkbox aria-label="Select all listed dishes" checked={isEachPicked} onChange={onPickEach} />,
        width: "2.75rem",
        phone: "badge",
        cell: (dish) => <DishTick dish={dish} keys={keys} />,
      },
      {
        key: "name",
        label: "Dish / Item",
        phone: "name",
        cell: (dish) => <NameCell name={dish.name}>{dish.shortDescription}</NameCell>,
      },
      { key: "category", label: "Category", cell: keys.categoryOf },
      {
        key: "diet",
        label: "Dietary",
        tight: true,
        phone: "hidden",
        cell: (dish) => (
          <>
            <VegMark kind={vegKinds[dish.foodType]} label="" /> {dish.foodType}
          </>
        ),
      },
      { key: "price", label: "Base Price", number: true, phone: "amount", cell: (dish) => paise(dish.price) },
      {
        key: "sizes",
        label: "Variants",
        tight: true,
        cell: ({ variants = [] }) => (variants.length > 0 ? `${variants.length} Sizes` : "Standard"),
      },
      { key: "stock", label: "Availability", cell: (dish) => <StockKey dish={dish} keys={keys} /> },
      { key: "active", label: "Status", cell: ({ isActive }) => (isActive ? "Active" : "Disabled") },
      { key: "tools", label: "Actions", phone: "tools", cell: (dish) => <DishTools dish={dish} keys={keys} /> },
    ]}
  />
);
