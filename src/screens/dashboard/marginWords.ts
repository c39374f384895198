/** A day with the month's rent in it has lost many times its sales; nobody reads a percentage from that. */
export const marginWords = (percent = 0): string => (percent < -100 ? "Kharcha zyada" : `${percent}% margin`);
