/** Sizes and ink of a printed slip, from the paper and the shop's printer settings. */
import { clamped, cutFeedLines } from "../../../utils/printing/receiptFacts.ts";
import type {
  FontScale,
  LineSpacing,
  PaperWidth,
  PrintBrightness,
  ReceiptFraming,
  ReceiptTemplate,
} from "../../../utils/printing/types.ts";

const fontFactors: Record<FontScale, number> = { COMPACT: 0.9, NORMAL: 1, LARGE: 1.1 };
const templateFactors: Record<ReceiptTemplate, number> = { CLASSIC_CLEAN: 1, COMPACT_SAVER: 0.92, BOLD_HEADER: 1.04 };
const spacings: Record<LineSpacing, { lineHeight: number; rowSpace: number }> = {
  TIGHT: { lineHeight: 1.18, rowSpace: 1.5 },
  NORMAL: { lineHeight: 1.3, rowSpace: 2.5 },
  RELAXED: { lineHeight: 1.48, rowSpace: 4.5 },
};
const inks: Record<PrintBrightness, { color: string; weight: number }> = {
  LIGHT: { color: "#333333", weight: 500 },
  NORMAL: { color: "#000000", weight: 600 },
  DARK: { color: "#000000", weight: 700 },
};

/** In per cent: line number, name, quantity, rate, amount. */
const itemColumns = { narrow: [9, 37, 11, 20, 23], wide: [9, 41, 11, 18, 21] } as const;

/** 1 mm on paper, in the pixels of a document. */
const pxPerMm = 96 / 25.4;

export type PrintLook = ReturnType<typeof printLook>;

export function printLook(paperWidth: PaperWidth | string, framing: ReceiptFraming = {}) {
  const isNarrow = paperWidth === "58mm";
  const template = framing.receiptTemplate ?? "CLASSIC_CLEAN";
  const isSaver = template === "COMPACT_SAVER";
  const factor = (fontFactors[framing.fontScale ?? "NORMAL"] ?? 1) * (templateFactors[template] ?? 1);
  const spacing = spacings[framing.lineSpacing ?? "NORMAL"] ?? spacings.NORMAL;
  const marginLeftMm = clamped(framing.marginLeftMm, 0, 8, 1);
  const marginRightMm = clamped(framing.marginRightMm, 0, 8, 1);
  const bodyMm = isNarrow ? 48 : 72;
  return {
    isNarrow,
    isBoldHeader: template === "BOLD_HEADER",
    pageMm: isNarrow ? 58 : 80,
    bodyMm,
    contentPx: (bodyMm - marginLeftMm - marginRightMm) * pxPerMm,
    marginLeftMm,
    marginRightMm,
    topMm: isSaver ? 1 : 2,
    bottomPx: Math.max(4, cutFeedLines(framing) * 3.5),
    lineHeight: isSaver ? Math.max(1.12, spacing.lineHeight - 0.12) : spacing.lineHeight,
    rowSpacePx: isSaver ? 1 : spacing.rowSpace,
    ink: inks[framing.printBrightness ?? "NORMAL"] ?? inks.NORMAL,
    isLight: framing.printBrightness === "LIGHT",
    isDark: framing.printBrightness === "DARK",
    hasLightBars: framing.removeDarkBars === true,
    logo: logoBox(isNarrow, framing),
    columns: isNarrow ? itemColumns.narrow : itemColumns.wide,
    /** A base size for 58 mm and one for 80 mm paper, scaled as the shop wants it. */
    font: (narrow: number, wide: number): number => Number(((isNarrow ? narrow : wide) * factor).toFixed(1)),
  };
}

export function logoBox(isNarrow: boolean, framing: ReceiptFraming): { height: number; width: number } {
  const zoom = Math.round(clamped(framing.logoZoomPercent, 50, 150, 100)) / 100;
  const [height, width] = isNarrow ? [44, 115] : [56, 150];
  return { height: Math.round(height * zoom), width: Math.round(width * zoom) };
}

/** Whether figures fit their columns; those that don't stand on a line of their own instead of being cut. */
export function figuresFit(texts: readonly string[], columnsPx: readonly number[], fontPx: number): boolean {
  const em = (text: string) => [...text].reduce((width, sign) => width + (/[,.]/.test(sign) ? 0.28 : 0.6), 0);
  return texts.every((text, index) => em(text) * fontPx + 2 <= (columnsPx[index] ?? 0));
}
