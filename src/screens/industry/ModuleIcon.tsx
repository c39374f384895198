/*
 * Turns an icon name from the catalogue into a drawn icon, hidden from screen readers because the
 * name stands beside it in words.
 */
import {
  Apple,
  Cake,
  Coffee,
  Factory,
  Gem,
  type LucideIcon,
  Pill,
  Scissors,
  Shirt,
  Smartphone,
  Store,
  Truck,
  Utensils,
  Wrench,
} from "lucide-react";

const INDUSTRY_ICON_MAP: Readonly<Record<string, LucideIcon>> = {
  Utensils,
  Store,
  Apple,
  Pill,
  Truck,
  Factory,
  Scissors,
  Shirt,
  Smartphone,
  Gem,
  Wrench,
  Cake,
  Coffee,
};

export function ModuleIcon({ name = "" }: { name?: string | undefined }) {
  // An icon must be imported and listed above to be found; any other name falls back to Store.
  const Icon = INDUSTRY_ICON_MAP[name] ?? Store;
  return <Icon size={20} aria-hidden />;
}
