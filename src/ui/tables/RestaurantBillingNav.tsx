import { Tabs } from "../kit/lists/Tabs.tsx";

const tabs = [
  { value: "sales-pos", label: "Touch POS" },
  { value: "restaurant-tables", label: "Table Management" },
  { value: "restaurant-menu", label: "Menu & Stock" },
  { value: "sales-invoices", label: "Bills & Recycle Bin" },
] as const;

type BillingView = (typeof tabs)[number]["value"];

interface RestaurantBillingNavProps {
  /** The reports stand beside them and light none. */
  activeTab: BillingView | "monthly-profit-margin";
  /** Without it there is nowhere to go, and the bar is not shown. */
  onNavigate?: ((view: BillingView) => void) | undefined;
  activeKotCount?: number;
}

/** Moves between the four billing views of a restaurant. */
export function RestaurantBillingNav({ activeTab, onNavigate, activeKotCount = 0 }: RestaurantBillingNavProps) {
  if (!onNavigate) return null;
  const items = tabs.map(({ value, label }) => ({
    value,
    label: value === "sales-pos" && activeKotCount > 0 ? `${label} (${activeKotCount} KOT)` : label,
  }));
  return (
    <Tabs<BillingView>
      label="Restaurant Billing Navigation"
      items={items}
      value={activeTab as BillingView}
      onChange={onNavigate}
    />
  );
}
