/**
 * The sheet that a day-book is drawn on. Text is set in runs, because each font file holds one script and a line can
 * mix them ("Paneer पनीर ₹500"); a place in points counts from the top left corner.
 */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import PDFDocument from "pdfkit";

/** The content column. */
export const column = { x: 36, width: 523 } as const;

export const colors = {
  ink: "#18171F",
  text: "#403F4A",
  faint: "#6F6E7C",
  line: "#E2E2EA",
  band: "#F7F7FA",
  white: "#FFFFFF",
  red: "#DC2626",
  green: "#059669",
  amber: "#D97706",
  blue: "#2563EB",
  indigo: "#4338CA",
  rose: "#BE123C",
} as const;

export interface TextStyle {
  size?: number;
  isBold?: boolean;
  color?: string;
  align?: "left" | "center" | "right";
  /** The box that the text is aligned in; what is wider is set smaller, on two lines if need be. */
  width?: number;
}

const weights = { plain: 400, bold: 700 } as const;
/** In the order in which they are asked for a letter. */
const scripts = ["latin", "devanagari", "latin-ext"] as const;

const requireFile = createRequire(import.meta.url);
const fontFiles = new Map<string, Buffer>();
function fontFile(script: string, weight: number): Buffer {
  const name = `@fontsource/mukta/files/mukta-${script}-${weight}-normal.woff`;
  const known = fontFiles.get(name) ?? readFileSync(requireFile.resolve(name));
  fontFiles.set(name, known);
  return known;
}

/** What pdfkit's type does not tell: the font that is set now, and whether it has a letter. */
interface OpenFont {
  font: { hasGlyphForCodePoint(codePoint: number): boolean };
}

interface Run {
  font: string;
  text: string;
  width: number;
}

/** More letters than two lines of the whole column take. */
const widest = 600;

export class Paper {
  readonly doc: PDFKit.PDFDocument;
  private readonly done: Promise<Buffer>;

  constructor(info: { Title: string; Author: string }) {
    this.doc = new PDFDocument({
      size: "A4",
      margins: { top: 36, bottom: 18, left: column.x, right: column.x },
      info,
      bufferPages: true,
    });
    for (const script of scripts) {
      for (const [name, weight] of Object.entries(weights)) {
        this.doc.registerFont(`${script} ${name}`, fontFile(script, weight));
      }
    }
    const pieces: Buffer[] = [];
    this.done = new Promise((resolve, reject) => {
      this.doc.on("data", (piece: Buffer) => pieces.push(piece));
      this.doc.on("end", () => resolve(Buffer.concat(pieces)));
      this.doc.on("error", reject);
    });
  }

  finish(): Promise<Buffer> {
    this.doc.end();
    return this.done;
  }

  get pageCount(): number {
    return this.doc.bufferedPageRange().count;
  }

  text(text: string, x: number, y: number, style: TextStyle = {}): void {
    this.doc.fillColor(style.color ?? colors.ink);
    const lines = this.linesOf(text.slice(0, widest), style);
    for (const { text: part, style: own, down } of lines) this.line(this.runsOf(part, own), x, y + down, own);
  }

  /** One line as asked for, or what is wider in a smaller size: on one line, else on two in the height of a row. */
  private linesOf(text: string, style: TextStyle): { text: string; style: TextStyle; down: number }[] {
    const { size = 8, width } = style;
    const fits = (part: string, own: TextStyle) => width === undefined || widthOf(this.runsOf(part, own)) <= width;
    if (fits(text, style)) return [{ text, style, down: 0 }];
    const small = { ...style, size: size * 0.8 };
    if (fits(text, small)) return [{ text, style: small, down: size * 0.1 }];
    const first = this.wordsWithin(text, (part) => fits(part, small));
    const rest = text.slice(first.length).trim();
    const second = fits(rest, small) ? rest : `${longest(rest, (part) => fits(`${part}…`, small))}…`;
    return [
      { text: first.trim(), style: small, down: -size * 0.42 },
      { text: second, style: small, down: size * 0.52 },
    ];
  }

  /** As many whole words as fit; a first word that is too long is broken. */
  private wordsWithin(text: string, fits: (part: string) => boolean): string {
    let taken = "";
    for (const word of text.split(/(?<= )/)) {
      if (!fits((taken + word).trimEnd())) break;
      taken += word;
    }
    return taken || longest(text, fits);
  }

  private line(runs: readonly Run[], x: number, y: number, { size = 8, align = "left", width }: TextStyle): void {
    const spare = (width ?? 0) - widthOf(runs);
    let at = x + (align === "right" ? spare : align === "center" ? spare / 2 : 0);
    // The places are those of a font whose letters begin right at the top of the line.
    const baseline = y + size * 0.74;
    for (const run of runs) {
      this.doc.font(run.font, size).text(run.text, at, baseline, { lineBreak: false, baseline: "alphabetic" });
      at += run.width;
    }
  }

  private runsOf(text: string, { size = 8, isBold = false }: TextStyle): Run[] {
    const weight = isBold ? "bold" : "plain";
    const key = `${weight} ${text}`;
    const runs = this.runs.get(key) ?? this.shape(text, weight);
    this.runs.set(key, runs);
    return runs.map((run) => ({ ...run, width: run.width * size }));
  }

  /** By text, with widths for a size of one point: shaping is most of the work, and tables repeat themselves. */
  private readonly runs = new Map<string, Run[]>();

  private shape(text: string, weight: string): Run[] {
    const runs: Run[] = [];
    for (const letter of text.replace(/[\r\n\t]+/g, " ").replace(unseen, "")) {
      const last = runs.at(-1);
      const script = this.scriptOf(letter, weight, last?.font);
      const font = script ?? `latin ${weight}`;
      const shown = script ? letter : "?";
      if (last?.font === font) last.text += shown;
      else runs.push({ font, text: shown, width: 0 });
    }
    for (const run of runs) run.width = this.doc.font(run.font, 100).widthOfString(run.text) / 100;
    return runs;
  }

  /** A blank or a digit stays in the script around it, so that Hindi is shaped as a whole. */
  private scriptOf(letter: string, weight: string, current: string | undefined): string | undefined {
    const fonts = scripts.map((script) => `${script} ${weight}`);
    const order = current && letter === " " ? [current, ...fonts] : fonts;
    return order.find((font) => this.has(font, letter.codePointAt(0)!));
  }

  private readonly letters = new Map<string, boolean>();
  private has(font: string, codePoint: number): boolean {
    const key = `${font} ${codePoint}`;
    let isThere = this.letters.get(key);
    if (isThere === undefined) {
      this.doc.font(font);
      isThere = (this.doc as unknown as { _font: OpenFont })._font.font.hasGlyphForCodePoint(codePoint);
      this.letters.set(key, isThere);
    }
    return isThere;
  }

  box(x: number, y: number, width: number, height: number, fill: string, { radius = 0, border = "" } = {}): void {
    const shape = radius ? this.doc.roundedRect(x, y, width, height, radius) : this.doc.rect(x, y, width, height);
    if (border) shape.lineWidth(0.75).fillAndStroke(fill, border);
    else shape.fill(fill);
  }

  rule(x: number, y: number, width: number, color: string, thickness: number): void {
    this.doc
      .moveTo(x, y)
      .lineTo(x + width, y)
      .lineWidth(thickness)
      .stroke(color);
  }
}

const widthOf = (runs: readonly Run[]): number => runs.reduce((sum, { width }) => sum + width, 0);

/** Joiners and variation marks print nothing, or a box where there is nothing to join: only Hindi's half letters need them. */
const unseen = /(?<!\u094D)[\p{Cf}\p{Variation_Selector}\p{Cc}]/gu;

/** The longest beginning of a text that fits, found by halving. */
function longest(text: string, fits: (part: string) => boolean): string {
  const letters = [...text];
  let short = 0;
  let long = letters.length;
  while (short < long) {
    const middle = Math.ceil((short + long) / 2);
    if (fits(letters.slice(0, middle).join(""))) short = middle;
    else long = middle - 1;
  }
  return letters.slice(0, Math.max(1, short)).join("");
}
