import { Tabs } from "../kit/Tabs.tsx";

const tabs = [
  { value: "sales-pos", label: "Touch POS" },
  { value: "restaurant-tables", label: "Table Management" },
  { value: "restaurant-menu", label: "Menu & Stock" },
  { value: "sales-invoices", label: "Bills & Recycle Bin" },
] as const;

interface RestaurantBillingNavProps {
  /** The open view; one that is not among the tabs selects none. */
  activeTab: string;
  /** Without it there is nowhere to go, and the bar is not shown. */
  onNavigate?: ((viewId: string) => void) | undefined;
  activeKotCount?: number;
}

/** Moves between the four billing views of a restaurant. */
export function RestaurantBillingNav({ activeTab, onNavigate, activeKotCount = 0 }: RestaurantBillingNavProps) {
  if (!onNavigate) return null;
  const items = tabs.map(({ value, label }) => ({
    value: value as string,
    label: value === "sales-pos" && activeKotCount > 0 ? `${label} (${activeKotCount} KOT)` : label,
  }));
  return <Tabs label="Restaurant Billing Navigation" items={items} value={activeTab} onChange={onNavigate} />;
}
