/** The units in which a kitchen buys, and which of them can be turned into another. */

export type RawMaterialUnit = "Kg" | "Gram" | "Litre" | "Packet" | "Piece" | "Crate";

const writings: Readonly<Record<string, RawMaterialUnit>> = {
  gram: "Gram",
  g: "Gram",
  gm: "Gram",
  litre: "Litre",
  ltr: "Litre",
  l: "Litre",
  packet: "Packet",
  pkt: "Packet",
  piece: "Piece",
  pc: "Piece",
  pcs: "Piece",
  crate: "Crate",
  box: "Crate",
};

const wordOf = (unit: unknown): string =>
  String(unit ?? "")
    .trim()
    .toLowerCase();

export const normalizeRawMaterialUnit = (unit: unknown): RawMaterialUnit =>
  Object.hasOwn(writings, wordOf(unit)) ? writings[wordOf(unit)]! : "Kg";

/** Money owed without goods, such as a vendor's opening balance; it never is stock. */
export const isLot = (unit: unknown): boolean => wordOf(unit) === "lot";

/** A quantity in another unit; nothing when the two measure different things. */
export function convertUnit(quantity: number, from: unknown, to: unknown): number | undefined {
  const given = normalizeRawMaterialUnit(from);
  const wanted = normalizeRawMaterialUnit(to);
  if (given === wanted) return quantity;
  if (given === "Gram" && wanted === "Kg") return quantity / 1000;
  if (given === "Kg" && wanted === "Gram") return quantity * 1000;
  return undefined;
}
