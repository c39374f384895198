/** The categories of a menu that nobody has sorted yet. */
export const DEFAULT_MENU_CATEGORIES: readonly string[] = [
  "Main Course",
  "Chinese",
  "Combos",
  "Starters",
  "Beverages",
  "Roti/Rice",
];

/** Names are the same whatever their case and outer blanks. */
export const categoryKey = (name: string | undefined): string =>
  String(name ?? "")
    .trim()
    .toLowerCase();

/** Trimmed, without blanks; of equal names the first form stays. */
export function distinctNames(names: readonly (string | undefined)[]): string[] {
  const known = new Set<string>([""]);
  return names.flatMap((name) => {
    const key = categoryKey(name);
    if (known.has(key)) return [];
    known.add(key);
    return [String(name).trim()];
  });
}
