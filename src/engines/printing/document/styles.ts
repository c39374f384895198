/*
 * Builds the CSS text for two kinds of printed slip, one with a shop heading, totals and bars, the
 * other for the kitchen. Both exported builders take a PrintLook, put the shared page rules first
 * and append their own, so an appended rule wins over a shared one of equal weight. Sizes come
 * from the look's font function, which gets a pair of numbers for each text. Nothing is kept
 * between calls.
 */
import type { PrintLook } from "./look.ts";

/**
 * Line height and font size are parameters because the kitchen slip fixes its own. The page size
 * is declared twice: a browser that rejects the form with auto drops that declaration and keeps
 * the 297mm one. Exact colour adjustment makes the browser print backgrounds, without which white
 * text on a black bar would vanish.
 */
const pageStyles = (look: PrintLook, lineHeight: number, fontPx: number): string => `
@page{margin:0;size:${look.pageMm}mm 297mm;size:${look.pageMm}mm auto}
*{box-sizing:border-box;-webkit-print-color-adjust:exact;print-color-adjust:exact}
html{background:#fff}
body{margin:0 auto;width:${look.bodyMm}mm;max-width:${look.isNarrow ? 384 : 576}px;background:#fff;
padding:${look.topMm}mm ${look.marginRightMm}mm ${look.bottomPx}px ${look.marginLeftMm}mm;
font:${fontPx}px/${lineHeight} Arial,Helvetica,sans-serif;overflow-wrap:anywhere}
table{width:100%;border-collapse:collapse;table-layout:fixed;font-variant-numeric:tabular-nums}
.center{text-align:center}.right{text-align:right}
.whole{white-space:nowrap}
.row{display:flex;justify-content:space-between;gap:6px}.row>:last-child{white-space:nowrap}
.roomy{flex-wrap:wrap;gap:0 6px}.roomy>:last-child{margin-left:auto}`;

export const receiptStyles = (look: PrintLook): string => {
  const { font, ink } = look;
  // Bare declarations without braces, because they go into both the .bar rule and the middle of
  // the .total rule.
  const bar = look.hasLightBars
    ? "background:#fff;color:#000;border:1.5px solid #000"
    : "background:#000;color:#fff;border:0";
  // The borders sit on a table row, which draws them only because the shared rules collapse the
  // table's borders.
  const headingRow = look.hasLightBars
    ? "background:#fff;color:#000;border-top:1.5px solid #000;border-bottom:1.5px solid #000"
    : "background:#000;color:#fff";
  // Thickness of the solid lines in the two double rules. Borders count within the 5.5px height,
  // so a bold header leaves 5.5 - 2 - 1.5 = 2px between solid and dotted line.
  const [above, below] = look.isBoldHeader ? [2, 2] : [1.5, 1];
  // A dark look strokes all text in black, so bars, total and table head set the stroke back to 0
  // to keep white letters clear.
  return `${pageStyles(look, look.lineHeight, font(9.5, 11))}
body{color:${ink.color};font-weight:${ink.weight}${look.isDark ? ";-webkit-text-stroke:.15px #000" : ""}}
.logo{display:block;margin:0 auto 3px;max-height:${look.logo.height}px;max-width:min(${look.logo.width}px,100%);object-fit:contain${look.isLight ? ";opacity:.82" : ""}}
.shop{font-size:${look.isBoldHeader ? font(17, 21) : font(15, 19)}px;font-weight:900;letter-spacing:.3px;line-height:1.12;text-transform:uppercase}
.bar,.total,thead{-webkit-text-stroke:0}.bar{${bar}}
.tagline{display:inline-block;margin:3px 0;padding:1px 9px;border-radius:99px;font-size:${font(7.8, 9)}px;font-weight:800;text-transform:uppercase}
.line{font-size:${font(8.8, 10)}px}
.rule-above{margin-top:5px;height:5.5px;border-top:${above}px solid #000;border-bottom:1.5px dotted #000}
.rule-below{height:5.5px;border-top:1.5px dotted #000;border-bottom:${below}px solid #000}
.title{padding:2px 0;text-align:center;font-size:${font(10, 11.5)}px;font-weight:900;text-transform:uppercase}
.details{margin:4px 0;font-size:${font(8.8, 10.2)}px}
.dashed{border-top:1.2px dashed #000;margin:3px 0}.dotted{border-top:1.2px dotted #000;margin:3px 0}
thead tr{${headingRow}}${look.hasLightBars ? "" : "th:not(:last-child){box-shadow:1px 0 #000}"}
th{padding:2px 1px;text-align:left;white-space:nowrap;font-size:${font(8.2, 9.8)}px;font-weight:800}
td{padding:${look.rowSpacePx}px 1px;vertical-align:top;font-size:${font(8.8, 10.4)}px;font-weight:${ink.weight}}
th.right,td.right{text-align:right;white-space:nowrap}td.amount{font-weight:700}td.below{padding-top:0;white-space:normal}
.sum{font-size:${font(9, 10.5)}px;font-weight:700}
.total{${bar};margin:4px 0;padding:4px 7px;border-radius:5px;font-size:${font(11.2, 13.5)}px;font-weight:900}
.thanks{margin-top:4px;font:italic 900 ${font(13, 15.5)}px/1.2 Georgia,'Times New Roman',serif}
.again{font-size:${font(8.5, 9.8)}px;font-style:italic;color:${ink.color}}
.shop-pill{display:inline-block;margin:4px 0;padding:2px 10px;border-radius:5px;font-size:${font(8.5, 10)}px;font-weight:900;text-transform:uppercase}
.mark{display:block;margin:4px auto 2px;width:auto;max-height:${look.isNarrow ? 26 : 32}px}
.powered{font-size:${font(8, 9.2)}px;font-weight:600;color:#111111}`;
};

export const kitchenStyles = (look: PrintLook): string => {
  const { font } = look;
  // The spread copies the look, so the 2mm top margin does not reach the caller's object. The
  // look's own line height and ink are not used here.
  return `${pageStyles({ ...look, topMm: 2 }, 1.3, font(10.5, 12))}
body{color:#000}
.head{padding:4px 0;border-top:2px solid #000;border-bottom:2px solid #000;text-align:center}
.kot{font-size:${font(15, 18)}px;font-weight:900;letter-spacing:.6px}
.table{font-size:${font(12, 14)}px;font-weight:800}
.when{margin:4px 0;font-size:${font(9.5, 11)}px;font-weight:700}
th{padding:3px 0;border-top:1.2px dashed #000;border-bottom:1.2px dashed #000;text-align:left;font-size:${font(9.5, 11)}px}
td{padding:3px 0;border-bottom:1px dotted #ccc;vertical-align:top;font-size:${font(11, 12.5)}px;font-weight:800}
th.right,td.right{text-align:right}
.note{font-size:${font(9.5, 10.5)}px;font-weight:700}
.box{margin-top:6px;padding:4px 6px;border:1.2px solid #000;font-size:${font(10, 11.5)}px;font-weight:800}`;
};
