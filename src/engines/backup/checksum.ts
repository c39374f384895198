/** The checksum of a backup: equal books have equal checksums, in whatever order their fields stand. */
import { breather, type OnProgress } from "./breathe.ts";
import { textPieces } from "./textPieces.ts";

/** 64 hexadecimal digits for any value that JSON can hold. */
export function computeBackupChecksum(value: unknown): string {
  const hash = new TextHash();
  for (const piece of textPieces(value, "byName")) hash.add(piece);
  return hash.digits();
}

/** The same for the books of years, without holding up the page; with the length of their JSON text. */
export async function checksumInSteps(
  value: unknown,
  onProgress?: OnProgress,
  records = 0,
): Promise<{ checksum: string; length: number }> {
  const hash = new TextHash();
  const breathe = breather();
  let done = 0;
  for (const piece of textPieces(value, "byName")) {
    hash.add(piece);
    done++;
    const pause = breathe();
    if (!pause) continue;
    // Each record comes with the comma after it.
    onProgress?.(Math.min(1, done / 2 / Math.max(records, 1)));
    await pause;
  }
  return { checksum: hash.digits(), length: hash.length };
}

/** cyrb53 with seed 0, of which both halves are kept whole. */
class TextHash {
  length = 0;
  private h1 = 0xdeadbeef;
  private h2 = 0x41c6ce57;

  add(text: string): void {
    let { h1, h2 } = this;
    for (let at = 0; at < text.length; at++) {
      const unit = text.charCodeAt(at);
      h1 = Math.imul(h1 ^ unit, 0x9e3779b1);
      h2 = Math.imul(h2 ^ unit, 0x5f356495);
    }
    this.h1 = h1;
    this.h2 = h2;
    this.length += text.length;
  }

  digits(): string {
    let { h1, h2 } = this;
    h1 = Math.imul(h1 ^ (h1 >>> 16), 0x85ebca6b);
    h1 ^= Math.imul(h2 ^ (h2 >>> 13), 0xc2b2ae35);
    h2 = Math.imul(h2 ^ (h2 >>> 16), 0x85ebca6b);
    h2 ^= Math.imul(h1 ^ (h1 >>> 13), 0xc2b2ae35);
    const half = (lane: number) => (lane >>> 0).toString(16).padStart(8, "0");
    return (half(h1) + half(h2)).repeat(4);
  }
}
