/** The outlet's menu: what is on sale, what has run out, and the ways to change it. */

import { ActionIcon, Button, Menu, Select } from "@mantine/core";
import { dequal } from "dequal";
import { Ellipsis, LayoutGrid, Plus, Rows3, UtensilsCrossed } from "lucide-react";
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
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { lazyLayer } from "../../../ui/kit/layers/lazyPart.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { outletActor } from "../outletActor.ts";
import { useChange } from "../useChange.ts";
import type { PartnerTabProps } from "../usePartner.ts";
import { ArchiveDishes } from "./ArchiveDishes.tsx";
import { DishCard, type DishKeys, DishTable } from "./Dishes.tsx";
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

interface DishFilters {
  categoryId: string;
  search: string;
  foodType: FoodType | "ALL";
  availabilityStatus: MenuAvailability | "ALL";
}
const everyDish: DishFilters = { categoryId: "ALL", search: "", foodType: "ALL", availabilityStatus: "ALL" };

/** A menu of any length in one page: nothing that was just saved may be missing. */
const allDishes = Number.MAX_SAFE_INTEGER;

export default function MenuCatalogScreen({ profile, session, onOpenTestRunner }: PartnerTabProps) {
  const { businessId, id: restaurantId } = profile;
  const outlet = [businessId, restaurantId] as const;
  const actor = useMemo(() => outletActor(session, profile), [session, profile]);
  const [filters, setFilters] = useState(everyDish);
  const narrow = (changes: Partial<DishFilters>) => setFilters((now) => ({ ...now, ...changes }));
  const [isTable, setTable] = useState(false);
  const [picked, setPicked] = useState<readonly string[]>([]);
  const [edited, setEdited] = useState<MenuItem | "new">();
  const [panel, setPanel] = useState<Panel>();
  const [leaving, setLeaving] = useState<readonly MenuItem[]>();
  const change = useChange(savePartner);

  const stats = useStore(() => menu.getMenuStats(...outlet), PARTNER_MENU_EVENT);
  const status = useStore(() => menu.getMenuManifest(...outlet).publishStatus, PARTNER_MENU_EVENT);
  const categories = useStore(() => menu.getMenuCategories(...outlet), PARTNER_MENU_EVENT);
  const query = { ...filters, limit: allDishes };
  const items = useStore(() => menu.getMenuItems(...outlet, query).items, PARTNER_MENU_EVENT);

  const isNarrowed = !dequal(filters, everyDish);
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
      <MenuHead status={status} onPanel={setPanel} onOpenTestRunner={onOpenTestRunner} />

      <MenuFigures stats={stats} />

      <div className={styles.categories}>
        <Chips
          label="Filter By Category:"
          value={filters.categoryId}
          onChange={(categoryId) => narrow({ categoryId })}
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
        <Filters filters={filters} onChange={narrow} />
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
        <PickedDishes
          count={picked.length}
          onClear={() => setPicked([])}
          onApply={(action) => void applyToPicked(action)}
          onArchive={() => setLeaving(pickedDishes())}
        />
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
        <TileGrid label="Dishes" min="17.5rem" items={items}>
          {(dish) => <DishCard key={dish.itemId} dish={dish} keys={keys} />}
        </TileGrid>
      )}

      {edited && (
        <MenuItemEditorModal
          {...given}
          item={edited === "new" ? undefined : edited}
          categories={categories}
          listedId={filters.categoryId}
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
        <ArchiveDishes
          outlet={outlet}
          actor={actor}
          dishes={leaving}
          onArchived={(itemIds) => {
            setPicked(picked.filter((itemId) => !itemIds.includes(itemId)));
            setLeaving(undefined);
          }}
          onCancel={() => setLeaving(undefined)}
        />
      )}
    </div>
  );
}

interface MenuHeadProps {
  status: string;
  onPanel(panel: Panel): void;
  onOpenTestRunner: PartnerTabProps["onOpenTestRunner"];
}

function MenuHead({ status, onPanel, onOpenTestRunner }: MenuHeadProps) {
  const isNarrow = useNarrow();
  return (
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
      <Button variant="default" onClick={() => onPanel("PREVIEW")}>
        Digital Menu Preview
      </Button>
      <Button variant="default" onClick={() => onPanel("PUBLISH")}>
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
  );
}

const MenuFigures = ({ stats }: { stats: ReturnType<typeof menu.getMenuStats> }) => (
  <StatStrip label="Menu" brief>
    <StatCard label="Total Items" value={stats.totalItems} lines={[`${stats.activeCategories} Active Categories`]} />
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
);

interface FiltersProps {
  filters: DishFilters;
  onChange(changes: Partial<DishFilters>): void;
}

const Filters = ({ filters, onChange }: FiltersProps) => (
  <>
    <SearchBox
      value={filters.search}
      placeholder="Search dish name, description, or ingredient..."
      onChange={(search) => onChange({ search })}
    />
    <Select
      aria-label="Dietary"
      data={diets}
      value={filters.foodType}
      allowDeselect={false}
      onChange={(value) => onChange({ foodType: (value as FoodType | null) ?? "ALL" })}
    />
    <Select
      aria-label="Availability"
      data={stockStates}
      value={filters.availabilityStatus}
      allowDeselect={false}
      onChange={(value) => onChange({ availabilityStatus: (value as MenuAvailability | null) ?? "ALL" })}
    />
  </>
);

const pickedActions: readonly (readonly [MenuBulkAction, label: string])[] = [
  ["SET_AVAILABLE", "Mark Available"],
  ["SET_OUT_OF_STOCK", "Mark Out of Stock"],
  ["ACTIVATE", "Enable"],
  ["DEACTIVATE", "Disable"],
];

interface PickedDishesProps {
  count: number;
  onClear(): void;
  onApply(action: MenuBulkAction): void;
  onArchive(): void;
}

const PickedDishes = ({ count, onClear, onApply, onArchive }: PickedDishesProps) => (
  <section className={styles.picked} aria-label="Selected dishes">
    <b>{count} item(s) selected</b>
    <Button variant="subtle" color="gray" onClick={onClear}>
      Clear Selection
    </Button>
    {pickedActions.map(([action, label]) => (
      <Button key={action} variant="default" onClick={() => onApply(action)}>
        {label}
      </Button>
    ))}
    <Button variant="default" onClick={onArchive}>
      Archive Selected
    </Button>
  </section>
);
