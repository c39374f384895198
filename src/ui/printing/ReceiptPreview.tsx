/** How a slip will come out of the printer, beside the button that prints it. */
import { MapPin, Phone } from "lucide-react";
import type { CSSProperties, ReactNode } from "react";
import { figuresFit, logoBox } from "../../engines/printing/document/look.ts";
import { getReceiptFraming, type ReceiptFraming, type ReceiptPayload } from "../../engines/printing/index.ts";
import { formatReceiptDateAndTime } from "../../utils/printing/moment.ts";
import {
  clamped,
  footerNote,
  formatInrNumber,
  formatQtyDisplay,
  isCleanKot,
  isGstBill,
  itemsCount,
  khataLine,
  namedCustomer,
  paymentTexts,
  quantityText,
  receiptTitle,
  sumLines,
  tableText,
} from "../../utils/printing/receiptFacts.ts";
import styles from "./ReceiptPreview.module.css";

interface ReceiptPreviewProps {
  payload: ReceiptPayload;
  paperWidth?: "58mm" | "80mm" | "A4";
  /** The payload's own when not given, else the printer's present settings. */
  framing?: ReceiptFraming;
  className?: string;
}

export function ReceiptPreview({ payload, paperWidth = "80mm", className = "", ...props }: ReceiptPreviewProps) {
  const framing = props.framing ?? payload.framing ?? getReceiptFraming();
  const isKitchen = isCleanKot(payload, framing);
  const paper = paperLook(paperWidth, framing, isKitchen);
  return (
    <div
      className={`${styles.paper} ${className}`}
      style={paper.style}
      data-as-printed=""
      data-light-bars={framing.removeDarkBars || undefined}
    >
      {isKitchen ? (
        <KitchenTicket ticket={payload} />
      ) : (
        <CustomerReceipt receipt={payload} framing={framing} paper={paper} />
      )}
    </div>
  );
}

const fontFactors = { COMPACT: 0.92, NORMAL: 1, LARGE: 1.1 };
const templateFactors = { CLASSIC_CLEAN: 1, COMPACT_SAVER: 0.92, BOLD_HEADER: 1.04 };
const lineHeights = { TIGHT: 1.2, NORMAL: 1.32, RELAXED: 1.48 };
const rowSpaces = { TIGHT: 0, NORMAL: 2, RELAXED: 4 };
const itemColumns = [9, 37, 11, 20, 23];

type PaperLook = ReturnType<typeof paperLook>;

function paperLook(paperWidth: "58mm" | "80mm" | "A4", framing: ReceiptFraming, isKitchen: boolean) {
  const isNarrow = paperWidth === "58mm";
  const isSheet = paperWidth === "A4" && !isKitchen;
  const { receiptTemplate = "CLASSIC_CLEAN", fontScale = "NORMAL", lineSpacing = "NORMAL" } = framing;
  const isSaver = receiptTemplate === "COMPACT_SAVER";
  const width = isSheet ? 512 : isNarrow ? 240 : 320;
  const side = (marginMm?: number) => (isSheet ? 24 : Math.max(4, clamped(marginMm, 0, 8, 1) * 3.78));
  const left = side(framing.marginLeftMm);
  const right = side(framing.marginRightMm);
  const billSize = isNarrow ? 10 : 11;
  const kitchenSize = isNarrow ? 10.5 : 12;
  const baseSize = isSheet ? 12 : isKitchen ? kitchenSize : billSize;
  const fontPx = baseSize * (fontFactors[fontScale] ?? 1) * (templateFactors[receiptTemplate] ?? 1);
  const lineHeight = lineHeights[lineSpacing] ?? lineHeights.NORMAL;
  const top = isSheet ? 24 : isKitchen ? 8 : isSaver ? 6 : 10;
  const bottom = isSheet ? 24 : Math.max(10, (framing.cutFeedLines ?? 4) * 4);
  const isDark = framing.printBrightness === "DARK";
  const style: CSSProperties & Record<`--${string}`, string> = {
    width,
    padding: `${top}px ${right}px ${bottom}px ${left}px`,
    fontSize: fontPx,
    lineHeight: isSaver ? Math.max(1.12, lineHeight - 0.12) : lineHeight,
    color: framing.printBrightness === "LIGHT" ? "#333333" : "#000000",
    ...(isDark && { fontWeight: 700, WebkitTextStroke: "0.15px #000" }),
    "--row-space": `${isSaver ? 0 : (rowSpaces[lineSpacing] ?? 2)}px`,
  };
  return { isNarrow, fontPx, contentPx: width - left - right, style };
}

const Row = ({ left, right, className = "" }: { left: ReactNode; right: ReactNode; className?: string }) => (
  <div className={`${styles.row} ${className}`}>
    <span>{left}</span>
    <span>{right}</span>
  </div>
);

const rupees = (amount: number | undefined) => `₹${formatInrNumber(amount)}`;

interface ReceiptProps {
  receipt: ReceiptPayload;
  framing: ReceiptFraming;
  paper: PaperLook;
}

function CustomerReceipt({ receipt, framing, paper }: ReceiptProps) {
  const shopName = receipt.shopName || "QUENVO BILL";
  return (
    <>
      <ShopHead receipt={receipt} framing={framing} paper={paper} shopName={shopName} />
      <div className={styles.title}>
        <span>{receiptTitle(receipt)}</span>
      </div>
      <BillDetails receipt={receipt} />
      <div className={styles.dashed} />
      <ItemTable receipt={receipt} paper={paper} />
      <div className={styles.dashed} />
      <Totals receipt={receipt} />
      <div className={styles.dashed} />
      <div className={styles.center}>
        <div className={styles.thanks}>Thank You for Visiting!</div>
        <div className={styles.again}>— Please Visit Again —</div>
        <div className={`${styles.pill} ${styles.bar}`}>{shopName}</div>
        <div>{footerNote(receipt)}</div>
        {receipt.terms && <div>{receipt.terms}</div>}
        <img className={styles.mark} src="/images/quenvo-logo-mono.png" alt="Quenvo" />
        <div>Powered by Vornaxa Solutions</div>
      </div>
    </>
  );
}

function ShopHead({ receipt, framing, paper, shopName }: ReceiptProps & { shopName: string }) {
  const { tagline, address, phone, email, gstin, fssai, headerNote } = receipt;
  const logo = receipt.showLogo !== false && (receipt.monoLogoUrl || receipt.logoUrl);
  const logoSize = logoBox(paper.isNarrow, framing);
  const nameSize = (framing.receiptTemplate === "BOLD_HEADER" ? 18 : 16) + (paper.isNarrow ? 0 : 2);
  return (
    <div className={styles.center}>
      {logo && (
        <img
          className={styles.logo}
          src={logo}
          alt={shopName}
          style={{
            maxHeight: logoSize.height,
            maxWidth: logoSize.width,
            opacity: framing.printBrightness === "LIGHT" ? 0.8 : 1,
          }}
        />
      )}
      <div className={styles.shop} style={{ fontSize: nameSize }}>
        {shopName}
      </div>
      {tagline && <div className={`${styles.pill} ${styles.bar}`}>{tagline}</div>}
      {address && (
        <div className={styles.line}>
          <MapPin size="1em" aria-hidden />
          {address}
        </div>
      )}
      {phone && (
        <div className={styles.line}>
          <Phone size="1em" aria-hidden />
          Contact: {phone}
        </div>
      )}
      {isGstBill(receipt) && gstin && <div>GSTIN: {gstin}</div>}
      {fssai && <div>FSSAI: {fssai}</div>}
      {email && <div>{email}</div>}
      {headerNote && <div>{headerNote}</div>}
    </div>
  );
}

function BillDetails({ receipt }: { receipt: ReceiptPayload }) {
  const { dateStr, timeStr } = formatReceiptDateAndTime(receipt.createdAtIso, receipt.dateText);
  const customer = namedCustomer(receipt);
  const { customerPhone } = receipt;
  return (
    <>
      <Row
        className={styles.roomy}
        left={<Labelled label="Bill No:" text={receipt.billNumber} />}
        right={<Labelled label="Date:" text={dateStr} />}
      />
      <Row
        left={<Labelled label="Cashier:" text={receipt.cashierName?.trim() || "Admin"} />}
        right={<Labelled label="Time:" text={timeStr} />}
      />
      {tableText(receipt) && <Labelled label="Table / Order:" text={tableText(receipt)} />}
      {(customer || customerPhone) && (
        <Row
          left={customer && <Labelled label="Customer:" text={customer} />}
          right={customerPhone && <Labelled label="Ph:" text={customerPhone} />}
        />
      )}
    </>
  );
}

const Labelled = ({ label, text }: { label: string; text: string }) => (
  <>
    <b>{label}</b> {text}
  </>
);

function ItemTable({ receipt, paper }: { receipt: ReceiptPayload; paper: PaperLook }) {
  const columnsPx = itemColumns.slice(2).map((percent) => (percent / 100) * paper.contentPx);
  return (
    <table className={styles.items}>
      <colgroup>
        {itemColumns.map((percent, at) => (
          <col key={at} style={{ width: `${percent}%` }} />
        ))}
      </colgroup>
      <thead>
        <tr>
          {["No.", "Item Name", "Qty", "Rate", "Amount"].map((heading, at) => (
            <th key={heading} className={styles.bar} data-right={at > 1 || undefined}>
              {heading}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {receipt.items.flatMap((item, at) => {
          const quantity = Number(item.quantity) || 1;
          const count = quantityText(item);
          const rate = rupees(item.price);
          const amount = rupees((Number(item.price) || 0) * quantity);
          const name = (
            <>
              {item.name || "Item"}
              {item.note && <small> · {item.note}</small>}
            </>
          );
          const isOneRow = figuresFit([count, rate, amount], columnsPx, paper.fontPx);
          const hasColumns = isOneRow || figuresFit([rate, amount], columnsPx.slice(1), paper.fontPx);
          const figures = (
            <>
              <td data-right colSpan={isOneRow ? 1 : hasColumns ? 3 : 5} data-amount={!hasColumns || undefined}>
                {hasColumns ? count : `${count} x ${rate} = ${amount}`}
              </td>
              {hasColumns && <td data-right>{rate}</td>}
              {hasColumns && (
                <td data-right data-amount>
                  {amount}
                </td>
              )}
            </>
          );
          return [
            <tr key={at}>
              <td>{at + 1}</td>
              <td colSpan={isOneRow ? 1 : 4}>{name}</td>
              {isOneRow && figures}
            </tr>,
            !isOneRow && <tr key={`${at} figures`}>{figures}</tr>,
          ];
        })}
      </tbody>
    </table>
  );
}

function Totals({ receipt }: { receipt: ReceiptPayload }) {
  const { subTotal, grandTotal, advancePaid = 0, balanceDue = 0 } = receipt;
  const khata = khataLine(receipt);
  const showsSubtotal = typeof subTotal === "number" && subTotal !== grandTotal;
  return (
    <>
      <Row
        className={styles.roomy}
        left={`Total Items : ${itemsCount(receipt)}`}
        right={showsSubtotal && `Subtotal: ${rupees(subTotal)}`}
      />
      {sumLines(receipt).map(({ label, sign, amount }) => (
        <Row key={label} left={label} right={sign + rupees(amount)} />
      ))}
      <Row className={`${styles.total} ${styles.bar}`} left="Grand Total :" right={rupees(grandTotal)} />
      {advancePaid > 0 && <Row left="Advance / Paid :" right={rupees(advancePaid)} />}
      {balanceDue > 0 && <Row className={styles.due} left="Balance Udhaari :" right={rupees(balanceDue)} />}
      {khata && <Row left={khata.label} right={rupees(khata.amount)} />}
      <div>
        Payment Mode :{" "}
        {paymentTexts(receipt, "₹").map((part, at) => (
          <b key={at}>
            {at > 0 && " + "}
            <span className={styles.whole}>{part}</span>
          </b>
        ))}
      </div>
    </>
  );
}

function KitchenTicket({ ticket }: { ticket: ReceiptPayload }) {
  const { dateStr, timeStr } = formatReceiptDateAndTime(ticket.createdAtIso, ticket.dateText);
  return (
    <>
      <div className={styles.kotHead}>
        <div className={styles.kotNumber}>
          KITCHEN KOT · <span className={styles.whole}>{ticket.billNumber}</span>
        </div>
        {tableText({ ...ticket, tableLabel: ticket.tableLabel || "Counter" })}
      </div>
      <Row left={`Date: ${dateStr}`} right={`Time: ${timeStr}`} />
      <table className={`${styles.items} ${styles.kotItems}`}>
        <thead>
          <tr>
            <th>Item Name</th>
            <th data-right style={{ width: "22%" }}>
              Qty
            </th>
          </tr>
        </thead>
        <tbody>
          {ticket.items.map((item, at) => (
            <tr key={at}>
              <td>
                {item.name}
                {item.note?.trim() && <div>Note: {item.note.trim()}</div>}
              </td>
              <td data-right>{formatQtyDisplay(Number(item.quantity) || 1)}</td>
            </tr>
          ))}
        </tbody>
      </table>
      {ticket.kitchenNote?.trim() && <div className={styles.kitchenNote}>NOTE: {ticket.kitchenNote}</div>}
    </>
  );
}
