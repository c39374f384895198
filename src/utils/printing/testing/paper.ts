/** Reads a printer's bytes as the paper would show them, for goldens and for the stand-in printer. */

const ESC = 0x1b;
const GS = 0x1d;

/**
 * A strip of paper with its edges: centred where the printer centres, broken where the paper ends.
 * Emphasised lines are marked at the right.
 */
export function paperOf(bytes: Uint8Array, cols: number): string {
  const lines: string[] = [];
  let text = "";
  let isCentred = false;
  let isBold = false;

  const feed = () => {
    for (let rest = text, isFirst = true; isFirst || rest; isFirst = false) {
      const part = rest.slice(0, cols);
      rest = rest.slice(cols);
      const left = isCentred ? Math.floor((cols - part.length) / 2) : 0;
      const mark = isBold && part.trim() ? "  bold" : "";
      lines.push(`|${(" ".repeat(left) + part).padEnd(cols)}|${mark}`);
    }
    text = "";
  };

  for (let at = 0; at < bytes.length; at++) {
    const byte = bytes[at]!;
    const command = String.fromCharCode(bytes[at + 1] ?? 0);
    const value = bytes[at + 2] ?? 0;
    if (byte === ESC && command === "@") {
      isCentred = false;
      isBold = false;
      at += 1;
    } else if (byte === ESC && "aEG".includes(command)) {
      if (command === "a") isCentred = value === 1;
      if (command === "E") isBold = value === 1;
      at += 2;
    } else if (byte === GS && command === "V") {
      lines.push(`+${"- ".repeat(cols / 2)}+  cut`);
      at += 3;
    } else if (byte === 0x0a) {
      feed();
    } else {
      text += String.fromCharCode(byte);
    }
  }
  if (text) feed();
  return `${lines.join("\n")}\n`;
}
