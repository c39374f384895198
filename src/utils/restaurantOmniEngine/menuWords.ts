/** The categories of a menu that nobody has sorted yet. */
export const DEFAULT_MENU_CATEGORIES: readonly string[] = [
  "Main Course",
  "Chinese",
  "Combos",
  "Starters",
  "Beverages",
  "Roti/Rice",
];
