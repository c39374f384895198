/** The parts of a spreadsheet's file. */

import { strFromU8, unzipSync } from "fflate";
import { Refused } from "../../shared/refused.ts";

/**
 * Every part, unpacked; nothing when it is no such file at all. A file keeps a checksum of each part, and most programs
 * never look at it: a byte that changed on a worn-out USB stick would make ₹100 into ₹900.
 */
export function partsOf(file: ArrayBuffer): Record<string, Uint8Array> | undefined {
  const bytes = new Uint8Array(file);
  const checksums = checksumsIn(bytes);
  if (!checksums) return undefined;
  try {
    const parts = unzipSync(bytes);
    if ([...checksums].every(([name, checksum]) => crc32(parts[name] ?? bytes) === checksum)) return parts;
  } catch {
    // What can't even be unpacked is as damaged.
  }
  throw new Refused("INVALID", "This Excel file is damaged. Open another copy of it.");
}

/** By part, as the list at the end of the file has them. */
function checksumsIn(bytes: Uint8Array): Map<string, number> | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const farthest = Math.max(0, bytes.length - 65_557);
  let end = bytes.length - 22;
  while (end >= farthest && view.getUint32(end, true) !== 0x06054b50) end--;
  if (end < farthest) return undefined;

  const checksums = new Map<string, number>();
  let at = view.getUint32(end + 16, true);
  for (let left = view.getUint16(end + 10, true); left > 0; left--) {
    if (at + 46 > bytes.length || view.getUint32(at, true) !== 0x02014b50) return new Map([["", 0]]);
    const name = view.getUint16(at + 28, true);
    const extra = view.getUint16(at + 30, true);
    const comment = view.getUint16(at + 32, true);
    checksums.set(strFromU8(bytes.subarray(at + 46, at + 46 + name)), view.getUint32(at + 16, true));
    at += 46 + name + extra + comment;
  }
  return checksums;
}

const table = Uint32Array.from({ length: 256 }, (_, byte) => {
  let value = byte;
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? 0xedb88320 ^ (value >>> 1) : value >>> 1;
  return value;
});

function crc32(bytes: Uint8Array): number {
  let sum = 0xffffffff;
  for (let at = 0; at < bytes.length; at++) sum = table[(sum ^ bytes[at]!) & 0xff]! ^ (sum >>> 8);
  return (sum ^ 0xffffffff) >>> 0;
}
