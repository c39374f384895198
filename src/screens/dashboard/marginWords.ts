/**
 * A day with the month's rent in it has lost many times its sales, and one that took dear goods of older bills back has
 * earned more than it sold; nobody reads a percentage from that.
 */
export function marginWords(percent: number): string {
  if (percent > 100) return "Wapsi zyada";
  return percent < -100 ? "Kharcha zyada" : `${percent}% margin`;
}
