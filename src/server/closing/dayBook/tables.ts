/** The day-book's tables: they go on over as many pages as they need, each with the columns' names on top. */
import { letOthersIn } from "../../../db/longWork.ts";
import { colors, column, type Paper, type TextStyle } from "./paper.ts";

export interface Column<Row> {
  label: string;
  x: number;
  width: number;
  isRight?: boolean;
  isBold?: boolean;
  color?: string;
  of(row: Row, number: number): string;
}

export interface TableOptions {
  /** A row that would begin further down goes to the next page. */
  breakAt: number;
  /** Said under the head when there are no rows. */
  empty: string;
}

/** Where the content of a page without a banner begins. */
export const pageTop = 72;
const rowHeight = 18;

/** Rows that are drawn in one go: about as long as a till's request takes. */
const atOnce = 25;

/** Draws from `y` down and answers where it ended. */
export async function drawTable<Row>(
  paper: Paper,
  y: number,
  rows: readonly Row[],
  columns: readonly Column<Row>[],
  { breakAt, empty }: TableOptions,
): Promise<number> {
  let at = drawHead(paper, y, columns);
  if (rows.length === 0) {
    paper.text(empty, column.x + 4, at + 6, { size: 8.5, color: colors.faint });
    return at + 26;
  }
  for (const [index, row] of rows.entries()) {
    if (index % atOnce === 0) await letOthersIn();
    if (at > breakAt) {
      paper.doc.addPage();
      at = drawHead(paper, pageTop, columns);
    }
    if (index % 2 === 1) paper.box(column.x, at, column.width, rowHeight, colors.band);
    for (const cell of columns) paper.text(cell.of(row, index + 1), cell.x, at + 5, styleOf(cell));
    at += rowHeight;
  }
  return at;
}

function drawHead<Row>(paper: Paper, y: number, columns: readonly Column<Row>[]): number {
  paper.box(column.x, y, column.width, 20, colors.line);
  paper.rule(column.x, y + 20, column.width, colors.faint, 0.75);
  for (const cell of columns) {
    paper.text(cell.label, cell.x, y + 6, { ...styleOf(cell), isBold: true, color: colors.text });
  }
  return y + 22;
}

const styleOf = <Row>({ width, isRight, isBold, color }: Column<Row>): TextStyle => ({
  size: 8,
  width,
  isBold,
  color,
  align: isRight ? "right" : "left",
});

/** Heads a section: a dark band with its name. The content goes on 30 points below its top. */
export function drawBanner(paper: Paper, y: number, title: string): void {
  paper.box(column.x, y, column.width, 22, colors.ink, { radius: 5 });
  paper.text(title, column.x + 10, y + 6, { size: 9, isBold: true, color: colors.white });
}
