/** One day of a shop as a strip of small scenes, each drawn by the widgets that the product itself is made of. */
import { ChevronLeft, ChevronRight } from "lucide-react";
import { type ReactNode, useEffect, useRef } from "react";
import { Key } from "../../../ui/kit/fields/Light.tsx";
import { InkStat, StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useStrip } from "../../../ui/kit/hooks/useStrip.ts";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { TableCard, type TableState } from "../../../ui/tables/TableCard.tsx";
import landing from "./Landing.module.css";
import styles from "./Showcase.module.css";

const stepMs = 3200;
const stepPx = 260;
/** So close to its end the strip begins anew. */
const endPx = 16;

const nothing = () => {};
const isStill = () => !!window.matchMedia?.("(prefers-reduced-motion: reduce)").matches;

function isInSight(element: HTMLElement): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  return !document.hidden && bottom > 0 && top < window.innerHeight;
}

export function Showcase() {
  const section = useRef<HTMLElement>(null);
  const strip = useRef<HTMLUListElement>(null);
  useStrip(strip);
  const scroll = (left: number) => strip.current?.scrollBy({ left, behavior: isStill() ? "auto" : "smooth" });
  useEffect(() => {
    if (isStill()) return;
    const timer = setInterval(() => {
      const element = strip.current;
      // Whoever points, touches or types there is reading; and nobody needs it to move out of sight.
      if (!element || section.current?.matches(":hover, :focus-within") || !isInSight(element)) return;
      const { scrollLeft, clientWidth, scrollWidth } = element;
      if (scrollLeft + clientWidth >= scrollWidth - endPx) element.scrollTo({ left: 0, behavior: "smooth" });
      else element.scrollBy({ left: stepPx, behavior: "smooth" });
    }, stepMs);
    return () => clearInterval(timer);
  }, []);

  return (
    <section id="din" ref={section} className={landing.section}>
      <header>
        <h2>Dukaan ka ek din</h2>
        <span className={styles.arrows}>
          <Key label="Peeche" onClick={() => scroll(-300)}>
            <ChevronLeft size={20} aria-hidden />
          </Key>
          <Key label="Aage" onClick={() => scroll(300)}>
            <ChevronRight size={20} aria-hidden />
          </Key>
        </span>
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: without a mouse the scenes are scrolled from here */}
      <ul ref={strip} className={styles.scenes} tabIndex={0}>
        <Scene time="10:20" name="Udhaar likha, yaad bhi dilaya">
          {udhaar.map(([name, when, amount]) => (
            <ListRow key={name} name={name} details={when} amount={amount} amountTone="due" />
          ))}
        </Scene>
        <Scene time="13:45" name="Sab tables ek nazar mein">
          <div className={styles.tables}>
            {tables.map(([title, state, figure, detail]) => (
              <TableCard key={title} title={title} state={state} figure={figure} detail={detail} onOpen={nothing} />
            ))}
          </div>
        </Scene>
        <Scene time="13:52" name="Parchi seedha kitchen mein">
          <Badged rows={kitchen} />
        </Scene>
        <Scene time="21:30" name="Galla gina, hisaab mila">
          <StatStrip label="Aaj" small="column">
            <InkStat label="Aaj ki bikri" amount={21640} />
            <StatCard label="Cash galle mein" value="₹9,870" />
            <StatCard label="Udhaar baaki" value="₹6,315" tone="due" />
          </StatStrip>
        </Scene>
        <Scene time="21:40" name="Khatam hone se pehle pata">
          <Badged rows={stock} />
        </Scene>
      </ul>
      <p className={styles.sample}>Naam aur rakam sirf dikhane ke liye hain.</p>
    </section>
  );
}

const Scene = ({ time, name, children }: { time: string; name: string; children: ReactNode }) => (
  <li>
    <p>
      <time>{time}</time> {name}
    </p>
    <div className={styles.scene} inert>
      {children}
    </div>
  </li>
);

type BadgedRow = readonly [name: string, details: string, tone: BadgeTone, state: string];

const Badged = ({ rows }: { rows: readonly BadgedRow[] }) =>
  rows.map(([name, details, tone, state]) => (
    <ListRow key={name} name={name} details={details} badge={<StateBadge tone={tone}>{state}</StateBadge>} />
  ));

const udhaar = [
  ["Sunita, Gali 4", "12 din late", "₹2,480"],
  ["Bablu Tailor", "Aaj likha", "₹615"],
  ["Chhaya Canteen", "3 din baaki", "₹1,940"],
  ["Master ji", "Kal dena hai", "₹1,280"],
] as const;

const tables: readonly (readonly [title: string, state: TableState, figure: string, detail: string])[] = [
  ["T1", "busy", "₹1,180", "38m"],
  ["T2", "vacant", "Vacant", ""],
  ["T3", "held", "₹540", "16m"],
  ["T4", "printed", "₹860", "49m"],
  ["T5", "booked", "8:30 PM", "4 log"],
  ["T6", "vacant", "Vacant", ""],
  ["T7", "busy", "₹320", "5m"],
  ["T8", "vacant", "Vacant", ""],
];

const kitchen: readonly BadgedRow[] = [
  ["2× Veg Pulao", "T3 · Kam teekha", "yellow", "PREPARING"],
  ["4× Tandoori Roti", "T3", "green", "READY"],
  ["1× Paneer Tikka", "T1 · Half", "red", "Received"],
  ["2× Adrak Chai", "Parcel", "red", "Received"],
];

const stock: readonly BadgedRow[] = [
  ["Toor Dal", "3 kg bacha", "yellow", "LOW"],
  ["Sarson Tel 1 L", "0 bacha", "red", "OUT"],
  ["Chakki Atta 5 kg", "26 packet", "green", "OK"],
  ["Desi Ghee 500 ml", "9 jar", "green", "OK"],
];
