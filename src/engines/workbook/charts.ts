/** The three charts of the workbook as parts of its file, so that any spreadsheet program draws them itself. */
import { escapeXml } from "./sheetXml.ts";

export interface BarChart {
  title: string;
  /** Where the categories stand, such as "'Days'!$A$2:$A$31". */
  catFormula: string;
  series: readonly { name: string; valFormula: string; hexColor: string }[];
}

export interface LineChart {
  title: string;
  catFormula: string;
  seriesName: string;
  valFormula: string;
  hexColor: string;
}

const fillOf = (color: string) => `<a:solidFill><a:srgbClr val="${color}"/></a:solidFill>`;

export const buildBarChartXml = ({ title, catFormula, series }: BarChart): string =>
  chartXml(title, [1001, 1002], (axes) => {
    const bars = series.map(({ name, valFormula, hexColor }, at) =>
      seriesXml(at, name, `<c:spPr>${fillOf(hexColor)}</c:spPr><c:invertIfNegative val="0"/>`, catFormula, valFormula),
    );
    return `<c:barChart><c:barDir val="col"/><c:grouping val="clustered"/><c:varyColors val="0"/>${bars.join("")}${axes}</c:barChart>`;
  });

export const buildLineChartXml = ({ title, catFormula, seriesName, valFormula, hexColor }: LineChart): string =>
  chartXml(title, [2001, 2002], (axes) => {
    const shape = `<c:spPr><a:ln w="28575">${fillOf(hexColor)}</a:ln></c:spPr><c:marker><c:symbol val="circle"/><c:size val="6"/></c:marker>`;
    const line = seriesXml(0, seriesName, shape, catFormula, valFormula);
    return `<c:lineChart><c:grouping val="standard"/><c:varyColors val="0"/>${line}<c:marker val="1"/>${axes}</c:lineChart>`;
  });

const seriesXml = (at: number, name: string, shape: string, categories: string, values: string): string =>
  `<c:ser><c:idx val="${at}"/><c:order val="${at}"/><c:tx><c:v>${escapeXml(name)}</c:v></c:tx>${shape}` +
  `<c:cat><c:strRef><c:f>${escapeXml(categories)}</c:f></c:strRef></c:cat>` +
  `<c:val><c:numRef><c:f>${escapeXml(values)}</c:f></c:numRef></c:val></c:ser>`;

function chartXml(title: string, [category, value]: [number, number], plotOf: (axes: string) => string): string {
  const axis = (kind: "catAx" | "valAx", id: number, other: number, side: "b" | "l") =>
    `<c:${kind}><c:axId val="${id}"/><c:scaling><c:orientation val="minMax"/></c:scaling><c:delete val="0"/>` +
    `<c:axPos val="${side}"/><c:crossAx val="${other}"/></c:${kind}>`;
  const heading =
    `<c:title><c:tx><c:rich><a:bodyPr/><a:p><a:r><a:rPr lang="en-IN" sz="1200" b="1"/>` +
    `<a:t>${escapeXml(title)}</a:t></a:r></a:p></c:rich></c:tx><c:overlay val="0"/></c:title>`;
  return (
    `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n` +
    `<c:chartSpace xmlns:c="http://schemas.openxmlformats.org/drawingml/2006/chart" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">` +
    `<c:roundedCorners val="0"/><c:chart>${heading}<c:autoTitleDeleted val="0"/><c:plotArea><c:layout/>` +
    plotOf(`<c:axId val="${category}"/><c:axId val="${value}"/>`) +
    axis("catAx", category, value, "b") +
    axis("valAx", value, category, "l") +
    `</c:plotArea><c:legend><c:legendPos val="b"/><c:overlay val="0"/></c:legend><c:plotVisOnly val="1"/></c:chart></c:chartSpace>`
  );
}

const days = "'Date-Wise Profit, Loss & Income'";

/** The chart parts over the rows of the days' sheet, from the second to the last. */
export function chartsOf(lastRow: number): Record<string, string> {
  const column = (letter: string) => `${days}!$${letter}$2:$${letter}$${lastRow}`;
  const catFormula = column("A");
  return {
    "xl/charts/chart1.xml": buildBarChartXml({
      title: "Date-Wise Sales Revenue (₹)",
      catFormula,
      series: [{ name: "Sales Revenue", valFormula: column("C"), hexColor: "DC2626" }],
    }),
    "xl/charts/chart2.xml": buildLineChartXml({
      title: "Date-Wise Net Profit / Loss (₹)",
      catFormula,
      seriesName: "Net Profit / Loss",
      valFormula: column("F"),
      hexColor: "059669",
    }),
    "xl/charts/chart3.xml": buildBarChartXml({
      title: "Income vs Expense (₹)",
      catFormula,
      series: [
        { name: "Income (Revenue)", valFormula: column("C"), hexColor: "2563EB" },
        { name: "Expenses", valFormula: column("E"), hexColor: "F59E0B" },
      ],
    }),
  };
}

const relationships = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
const frames = [
  { name: "Date-Wise Sales Chart", from: [0, 15], to: [3, 31] },
  { name: "Profit Loss Trend Chart", from: [3, 15], to: [6, 31] },
  { name: "Income vs Expense Chart", from: [0, 32], to: [6, 48] },
] as const;

/** Where on the first sheet each chart stands. */
export function drawingParts(): Record<string, string> {
  const corner = (name: "from" | "to", [column, row]: readonly [number, number]) =>
    `<xdr:${name}><xdr:col>${column}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;
  const anchors = frames.map(
    ({ name, from, to }, at) =>
      `<xdr:twoCellAnchor>${corner("from", from)}${corner("to", to)}<xdr:graphicFrame macro="">` +
      `<xdr:nvGraphicFramePr><xdr:cNvPr id="${at + 2}" name="${name}"/><xdr:cNvGraphicFramePr/></xdr:nvGraphicFramePr>` +
      `<xdr:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/></xdr:xfrm><a:graphic>` +
      `<a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/chart"><c:chart xmlns:c="http://schemas.openxmlformats.org/drawingml/2006/chart" r:id="rId${at + 1}"/></a:graphicData>` +
      `</a:graphic></xdr:graphicFrame><xdr:clientData/></xdr:twoCellAnchor>`,
  );
  const links = frames.map(
    (_, at) => `<Relationship Id="rId${at + 1}" Type="${relationships}/chart" Target="../charts/chart${at + 1}.xml"/>`,
  );
  const head = `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n`;
  return {
    "xl/drawings/drawing1.xml": `${head}<xdr:wsDr xmlns:xdr="http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="${relationships}">${anchors.join("")}</xdr:wsDr>`,
    "xl/drawings/_rels/drawing1.xml.rels": `${head}<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${links.join("")}</Relationships>`,
  };
}
