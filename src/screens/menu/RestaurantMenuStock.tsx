/** A restaurant's menu, its kitchen stock and what it owes its vendors. */
import { Button } from "@mantine/core";
import { ClipboardList, FolderPen, Plus, ScanText, Trash2 } from "lucide-react";
import { useCallback, useMemo, useState } from "react";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { lazyLayer, lazyPart } from "../../ui/kit/layers/lazyPart.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { PageTools } from "../../ui/kit/layers/PageTools.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import { useSavedToast } from "../../ui/page/useSavedToast.ts";
import type { ViewProps } from "../../ui/page/view.ts";
import { useStaffSession } from "../../ui/staff/useStaffSession.ts";
import { useRestaurantPull } from "../../ui/tables/useRestaurantPull.ts";
import { getActiveSession } from "../../utils/counterStaffEngine/session.ts";
import { type MenuDish, RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { CategoryManager } from "./dishes/CategoryManager.tsx";
import { DishForm } from "./dishes/DishForm.tsx";
import { DishRecycleBin } from "./dishes/DishRecycleBin.tsx";
import { dishActions } from "./dishes/dishActions.ts";
import { type DishFields, dishChanges, dishOfFields, fieldsOfDish, newDishFields } from "./dishes/dishFields.ts";
import { uncategorized } from "./dishes/menuRules.ts";
import { ReadyMenu } from "./dishes/ReadyMenu.tsx";
import { useCategories } from "./dishes/useCategories.ts";
import { useMenu } from "./dishes/useMenu.ts";
import { type MenuTab, tabToOpen } from "./menuTabs.ts";
import styles from "./RestaurantMenuStock.module.css";

/**
 * These two tabs and the two layers after them are brought in through import(), apart from this
 * module's own code; the dish form, the category manager and the recycle bin are imported
 * directly.
 */
const KitchenStock = lazyPart(() => import("./kitchen/KitchenStock.tsx"));
const SupplierKhata = lazyPart(() => import("./kitchen/SupplierKhata.tsx"));
const RateSheet = lazyLayer(() => import("./kitchen/RateSheet.tsx"));
const MenuCardScan = lazyLayer(() => import("./scan/MenuCardScan.tsx"));

/**
 * What lies over the page, with whatever it needs to open. A dish layer without a dish means a new
 * one; its fields are the values the form started from, and saving compares against them.
 */
type Layer =
  | { is: "dish"; dish?: MenuDish; fields: DishFields }
  | { is: "categories" }
  | { is: "recycle-bin" }
  | { is: "scan" }
  | { is: "rates" };

/**
 * Holds which tab and which layer is open and hands everything else on. Dishes and counts come
 * from useMenu, writes go to the engine, and the same say function reports the outcome for the
 * actions, the categories and the layers. The staff session decides whether the recycle bin, dish
 * removal and the supplier tab are offered.
 */
export default function RestaurantMenuStock({ businessId, openedWith, openView }: ViewProps<"restaurant-menu">) {
  useRestaurantPull(businessId);
  const { hideDeleteAndRecycleBin, hideSupplierPayments } = useStaffSession();
  const isNarrow = useNarrow();
  const say = useSavedToast(2800, "menu");
  const data = useMenu(businessId);
  const categories = useCategories(businessId, say);
  // One state for all layers, so opening one replaces another and undefined means that none is
  // open.
  const [layer, setLayer] = useState<Layer>();
  const [tab, setTab] = useMenuTab(openedWith.tab, hideSupplierPayments);
  const close = () => setLayer(undefined);

  // Kept between renders while businessId and say stay the same. The staff name is passed as a
  // function, so it can be read when an action needs it and not frozen here; a missing or empty
  // name becomes "Owner".
  const actions = useMemo(
    () => dishActions(businessId, say, () => getActiveSession().staffName || "Owner"),
    [businessId, say],
  );
  const edit = useCallback(
    (dish: MenuDish) => {
      // Reads the categories from the engine at the moment of the click. That keeps them out of
      // the dependencies, so edit changes only with the restaurant.
      const fields = fieldsOfDish(dish, RestaurantOmniEngine.getCategories(businessId));
      setLayer({ is: "dish", dish, fields });
    },
    [businessId],
  );
  const addDish = () => setLayer({ is: "dish", fields: newDishFields(categories.forNewDish) });
  // Serves both new and existing dishes; the presence of dish decides which. Nothing is written
  // before the fields have proved to make a dish.
  const saveDish = (before: DishFields, after: DishFields, dish?: MenuDish) => {
    const made = dishOfFields(after);
    // Fields that make no dish end here: nothing is stored or announced, and the form stays open
    // with its input.
    if (!made) return;
    if (dish) {
      // Sends what dishChanges finds between the opening fields and the final ones, not the whole
      // dish. The exclamation mark relies on it giving a result whenever dishOfFields accepted the
      // same fields.
      RestaurantOmniEngine.updateDish(businessId, dish.id, dishChanges(before, after)!);
      say(`Updated "${made.name}" rates, icon & stock!`);
    } else {
      RestaurantOmniEngine.addDish(businessId, made);
      say(`Added "${made.name}" (${made.stockQty} plates) to Menu Stock!`);
    }
    // Comes after either write, so the form closes only once the engine call has returned.
    close();
  };

  const { counts, deleted } = data;
  // The counts may have no key for uncategorized dishes; that counts as 0 and leaves the figure
  // out of the title line.
  const loose = counts.byCategory[uncategorized] ?? 0;
  const figures = [
    `${counts.available} available`,
    `${counts.outOfStock} out of stock`,
    `${counts.lowStock} low stock`,
    ...(loose > 0 ? [`${loose} uncategorized`] : []),
  ];
  // On a narrow screen only the icon is drawn, so aria-label and title carry the name. The dish
  // layer is missing from the accepted kinds because it cannot open without fields.
  const tool = (label: string, Icon: typeof Plus, is: "categories" | "recycle-bin" | "scan" | "rates") => (
    <Button
      variant="subtle"
      color="gray"
      px={isNarrow ? "xs" : undefined}
      leftSection={isNarrow ? undefined : <Icon size={18} aria-hidden />}
      aria-label={label}
      title={label}
      onClick={() => setLayer({ is })}
    >
      {isNarrow ? <Icon size={20} aria-hidden /> : label}
    </Button>
  );

  return (
    <div className={styles.screen}>
      <PageTools>
        {tool("Scan Menu Card", ScanText, "scan")}
        {tool("Daily Rates", ClipboardList, "rates")}
        {tool("Categories", FolderPen, "categories")}
        {!hideDeleteAndRecycleBin && tool(`Recycle Bin (${deleted.length})`, Trash2, "recycle-bin")}
      </PageTools>
      <PageTitle title="Menu & Stock" line={figures.join(" · ")}>
        {tab === "READY_MENU" && (
          <Button leftSection={<Plus size={18} aria-hidden />} onClick={addDish}>
            Add Dish
          </Button>
        )}
      </PageTitle>
      <Tabs<MenuTab>
        label="Menu & Stock"
        value={tab}
        onChange={setTab}
        items={[
          { value: "READY_MENU", label: "Ready Menu" },
          { value: "KACHHA_MAAL", label: "Kachha Maal" },
          ...(hideSupplierPayments ? [] : [{ value: "SUPPLIER_KHATA" as const, label: "Supplier Khata" }]),
        ]}
      />
      {tab === "READY_MENU" && (
        <ReadyMenu
          {...data}
          shown={categories}
          actions={actions}
          canRemove={!hideDeleteAndRecycleBin}
          onEdit={edit}
          onNew={addDish}
        />
      )}
      {tab === "KACHHA_MAAL" && <KitchenStock businessId={businessId} />}
      {tab === "SUPPLIER_KHATA" && <SupplierKhata businessId={businessId} openView={openView} />}

      {layer?.is === "rates" && <RateSheet businessId={businessId} menu={data.menu} say={say} onClose={close} />}
      {layer?.is === "scan" && <MenuCardScan businessId={businessId} menu={data.menu} say={say} onClose={close} />}

      {layer?.is === "dish" && (
        <DishForm
          fields={layer.fields}
          isNew={!layer.dish}
          categories={data.categories}
          onSave={(fields) => saveDish(layer.fields, fields, layer.dish)}
          onClose={close}
        />
      )}
      {layer?.is === "categories" && (
        <CategoryManager names={data.categories} counts={counts.byCategory} categories={categories} onClose={close} />
      )}
      {layer?.is === "recycle-bin" && (
        <DishRecycleBin businessId={businessId} entries={deleted} say={say} onClose={close} />
      )}
    </div>
  );
}

/** Follows the tab that the shell names, each time it names one. */
function useMenuTab(wanted: string | undefined, hidesSuppliers: boolean) {
  // Keeps the shell's last request beside the open tab, so that a new request can be told from an
  // old one.
  const [state, setState] = useState(() => ({ wanted, tab: tabToOpen(wanted, hidesSuppliers, "READY_MENU") }));
  // While the request is unchanged the user's own choice counts. Say the shell asked for
  // KACHHA_MAAL and the user then tapped READY_MENU: later renders stay on READY_MENU until the
  // shell names a different tab. The present tab is passed along as the fallback.
  const tab = tabToOpen(wanted === state.wanted ? state.tab : wanted, hidesSuppliers, state.tab);
  // Sets state during the render, which React answers by rendering again at once. The condition
  // ends this, as both values are then equal; without it the render would never settle.
  if (wanted !== state.wanted) setState({ wanted, tab });
  // Stores the present request with the tapped tab, so the next render does not take that request
  // for a new one and undo the tap.
  return [tab, (next: MenuTab) => setState({ wanted, tab: next })] as const;
}
