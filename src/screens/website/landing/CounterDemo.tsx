/** The counter in miniature, alive: a bill to change, a network to switch off, and the slip that the customer gets. */
import { CloudOff, MessageCircle, Plus, Printer, Wifi } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { INDUSTRY_SAMPLE_STOCK } from "../../../config/industryRegistry/sampleStock.ts";
import type { IndustryType } from "../../../config/industryRegistry/types.ts";
import { INDUSTRY_WORDS } from "../../../config/industryRegistry/words.ts";
import { formatInr, roundPaise } from "../../../shared/money.ts";
import { Key, Toggle } from "../../../ui/kit/fields/Light.tsx";
import { InkKey, KeyRow } from "../../../ui/kit/fields/MainButton.tsx";
import { QtyStepper } from "../../../ui/kit/fields/QtyStepper.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import styles from "./CounterDemo.module.css";

/**
 * The name serves as the line's identity for React keys, quantity steps and additions, so a bill
 * holds a name once only. The quantity stays above zero, because a line that falls to zero is
 * dropped.
 */
interface Line {
  name: string;
  price: number;
  qty: number;
}

/**
 * Adds up to 1200 × 2 + 650 × 1 = 3050 for 3 pieces. The array is shared as a starting value,
 * hence readonly; changes to the bill build new arrays.
 */
const sampleBill: readonly Line[] = [
  { name: "Tyre & Screen Glass", price: 1200, qty: 2 },
  { name: "Refurbishment Polish & Labour", price: 650, qty: 1 },
];
/**
 * Each line is rounded before the lines are added, so the total is the sum of the very amounts
 * that stand beside them.
 */
const sumOf = ({ price, qty }: Line): number => roundPaise(price * qty);

/** Nothing of the bill leaves the page, so the network may be switched off as well. */
export function CounterDemo({ industry, onChange }: { industry: IndustryType; onChange(next: IndustryType): void }) {
  // Starting offline, the demo lets Print work from the first moment, while WhatsApp stays
  // disabled until the Internet switch is turned on.
  const [isOnline, setOnline] = useState(false);
  const [lines, setLines] = useState(sampleBill);
  // Undefined means that no slip is open. The two looks show the same content and differ only in
  // the data-look attribute that the stylesheet can read.
  const [slip, setSlip] = useState<"paper" | "message">();
  // The first two goods of the sample stock can be added by a press; a changed bill starts with
  // the last one, so that with three or more goods the shelf offers something new.
  const shelf = INDUSTRY_SAMPLE_STOCK[industry].slice(0, 2);
  // Another kind of shop has other goods on its bill.
  const shown = useRef(industry);
  // The shop's kind belongs to the parent, so a change from the select here and one from elsewhere
  // on the page both arrive as a prop and are answered in this one place.
  useEffect(() => {
    // On mounting, the ref already holds the current kind and the starting bill is left alone.
    // Only a real change gets past this line and discards what the visitor has put on the bill.
    if (shown.current === industry) return;
    shown.current = industry;
    // The slip draws the current lines, so an open one would suddenly show the goods of another
    // shop.
    setSlip(undefined);
    setLines(
      industry === "USED_CAR_DEALER_AUTO"
        ? sampleBill
        : INDUSTRY_SAMPLE_STOCK[industry].slice(-1).map(({ name, price }) => ({ name, price, qty: 1 })),
    );
  }, [industry]);

  // Works on the newest state, so quick presses add up. A step of -1 on a quantity of 1 gives 0,
  // and the filter then takes the line off the bill.
  const step = (name: string, by: number) =>
    setLines((old) =>
      old.map((line) => (line.name === name ? { ...line, qty: line.qty + by } : line)).filter(({ qty }) => qty > 0),
    );
  // A name already on the bill gets one more piece and keeps its old price; otherwise a new line
  // goes to the end. The full name is stored, though the shelf button cuts it off at " (".
  const add = (name: string, price: number) =>
    lines.some((line) => line.name === name) ? step(name, 1) : setLines([...lines, { name, price, qty: 1 }]);
  // Counts pieces, not lines, and is 0 for an empty bill, which disables both Print and WhatsApp.
  const pieces = lines.reduce((sum, { qty }) => sum + qty, 0);
  // Rounded once more, since adding decimal fractions can leave a tiny binary remainder even when
  // each amount was rounded.
  const total = roundPaise(lines.reduce((sum, line) => sum + sumOf(line), 0));
  return (
    <section className={styles.counter} aria-label="Counter, chala kar dekhein">
      <header>
        <select
          className={styles.shop}
          aria-label="Kis tarah ki dukaan"
          value={industry}
          onChange={(event) => onChange(event.currentTarget.value as IndustryType)}
        >
          {Object.values(INDUSTRY_WORDS).map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </select>
        <span className={styles.net} data-off={!isOnline || undefined}>
          {isOnline ? <Wifi size={16} aria-hidden /> : <CloudOff size={16} aria-hidden />}
          {isOnline ? "Online" : "Offline"}
        </span>
        <Toggle label="Internet" checked={isOnline} onChange={setOnline} />
      </header>
      {slip && <Slip look={slip} lines={lines} total={total} onClose={() => setSlip(undefined)} />}
      <ul className={styles.lines}>
        {lines.length === 0 && <li>Bill khaali hai. Neeche se item jodein.</li>}
        {lines.map((line) => (
          <li key={line.name}>
            <span className={styles.name}>
              <b>{line.name}</b>
              <small>{formatInr(line.price)}</small>
            </span>
            <QtyStepper qty={line.qty} label={line.name} onStep={(by) => step(line.name, by)} />
            <span className={styles.sum}>{formatInr(sumOf(line))}</span>
          </li>
        ))}
      </ul>
      <div className={styles.shelf}>
        {shelf.map(({ id, name, price }) => (
          <button key={id} type="button" onClick={() => add(name, price)}>
            <Plus size={18} aria-hidden />
            <span className={styles.name}>
              <b>{name.replace(/ \(.*/, "")}</b>
              <small>{formatInr(price)}</small>
            </span>
          </button>
        ))}
      </div>
      <TotalsBox
        total={total}
        paise
        label={`${pieces} ${pieces === 1 ? "piece" : "pieces"}`}
        note={isOnline ? "Save, aur WhatsApp par bhi" : "Isi device par save"}
      >
        <KeyRow>
          <InkKey icon={<Printer size={18} />} disabled={pieces === 0} onClick={() => setSlip("paper")}>
            Print
          </InkKey>
          <InkKey
            icon={<MessageCircle size={18} />}
            disabled={!isOnline || pieces === 0}
            onClick={() => setSlip("message")}
          >
            WhatsApp
          </InkKey>
        </KeyRow>
      </TotalsBox>
    </section>
  );
}

/** What the shop's customer holds in the hand a moment later. */
function Slip(props: { look: "paper" | "message"; lines: readonly Line[]; total: number; onClose(): void }) {
  // Nothing is copied when the slip opens: lines and total come from the bill as it is now, so a
  // step made meanwhile shows here too. The status role lets screen readers announce the slip.
  return (
    <div className={styles.slip} data-look={props.look} role="status">
      <div>
        <b>Aapki Dukaan</b>
        <dl>
          {props.lines.map((line) => (
            <div key={line.name}>
              <dt>
                {line.qty} × {line.name}
              </dt>
              <dd>{formatInr(sumOf(line), "paise")}</dd>
            </div>
          ))}
          <div>
            <dt>Total</dt>
            <dd>{formatInr(props.total, "paise")}</dd>
          </div>
        </dl>
        <p>Dhanyavaad, phir aaiyega!</p>
      </div>
      <Key onClick={props.onClose}>Bill par wapas</Key>
    </div>
  );
}
