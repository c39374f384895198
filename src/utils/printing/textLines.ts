/** Text on a strip of paper with a fixed number of columns. */

export const padRight = (text: string, width: number): string => text.slice(0, width).padEnd(width);
export const padLeft = (text: string, width: number): string => text.slice(0, width).padStart(width);

/** Left and right on one line; the left text gives way, the right one is never cut. */
export function formatColumns(left: string, right: string, cols: number): string {
  const kept = left.slice(0, Math.max(4, cols - right.length - 1));
  return kept + " ".repeat(Math.max(1, cols - kept.length - right.length)) + right;
}

/** Left and right on one line when both fit whole, else the right text below, at the right end. */
export function besideOrBelow(left: string, right: string, cols: number): string[] {
  if (left.length + 1 + right.length <= cols) return [formatColumns(left, right, cols)];
  return [...wrapText(left, cols), right.padStart(cols)];
}

export function centerText(text: string, cols: number): string {
  const trimmed = text.trim().slice(0, cols);
  return " ".repeat(Math.floor((cols - trimmed.length) / 2)) + trimmed;
}

/** Breaks between words; a word longer than the line is broken too, and nothing is lost. */
export function wrapText(text: string, width: number): string[] {
  const lines: string[] = [];
  let line = "";
  for (const word of text.split(/\s+/).filter(Boolean)) {
    if (line && line.length + 1 + word.length <= width) {
      line += ` ${word}`;
      continue;
    }
    if (line) lines.push(line);
    line = word;
    while (line.length > width) {
      lines.push(line.slice(0, width));
      line = line.slice(width);
    }
  }
  return line ? [...lines, line] : lines;
}

/** Joins parts with a separator, breaking only between them. */
export function wrapParts(lead: string, parts: readonly string[], separator: string, cols: number): string[] {
  const lines: string[] = [];
  let line = lead;
  parts.forEach((part, index) => {
    const text = index < parts.length - 1 ? part + separator.trimEnd() : part;
    if (`${line} ${text}`.trim().length <= cols) {
      line = `${line} ${text}`.trim();
    } else {
      lines.push(line);
      line = text;
    }
  });
  return [...lines, line].flatMap((full) => wrapText(full, cols));
}

const typedSigns: Readonly<Record<string, string>> = {
  "‘": "'",
  "’": "'",
  "“": '"',
  "”": '"',
  "–": "-",
  "…": "...",
  "×": "x",
};

/** "Café" and "Haldiram’s", as phones write them, in letters that every printer has. */
export const plainLetters = (text: string): string =>
  text
    .normalize("NFC")
    .replace(/[\u00c0-\u024f\u1e00-\u1eff]/g, (letter) => letter.normalize("NFD").charAt(0))
    .replace(/[‘’“”–…×]/g, (sign) => typedSigns[sign]!);

/** What a receipt printer's plain character set can show: "₹" as "Rs.", a dash, and a blank for every other sign. */
export const asciiText = (text: string): string =>
  text
    .replaceAll("₹", "Rs.")
    .replaceAll("—", "-")
    .replace(/[^\x20-\x7e\n]/g, " ");

export const encodeAscii = (text: string): Uint8Array =>
  Uint8Array.from(asciiText(text), (character) => character.charCodeAt(0) & 0x7f);
