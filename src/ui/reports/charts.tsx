/**
 * Drawings of a report: one ink family instead of hues, and the amounts that matter written into them. The figures stand
 * at once; the code that draws comes behind them into the room that is kept for it.
 */
import { type ComponentType, type ReactNode, useDeferredValue } from "react";
import { formatInr } from "../../shared/money.ts";
import { lazyPart } from "../kit/layers/lazyPart.tsx";
import styles from "./charts.module.css";
import type { BarsProps, LevelProps, TwinBarsProps } from "./drawings.tsx";

export type { Bar, TwinBar } from "./drawings.tsx";

interface ChartBoxProps {
  title: string;
  /** What the drawing says, in a few words: "Lowest ₹39,162 on 5 Jan". */
  note?: ReactNode;
  /** Solid is now, hollow was before, hatched is still open or only expected. */
  legend?: Partial<Record<"before" | "now" | "expected", string>>;
  children: ReactNode;
}

export const ChartBox = ({ title, note, legend, children }: ChartBoxProps) => (
  <section className={styles.chart} aria-label={title}>
    <header>
      <h2>{title}</h2>
      {note && <p>{note}</p>}
      {legend && (
        <p className={styles.legend}>
          {Object.entries(legend).map(([look, name]) => (
            <span key={look}>
              <i data-of={look} aria-hidden /> {name}
            </span>
          ))}
        </p>
      )}
    </header>
    {children}
  </section>
);

/** Drawings side by side; the first takes the whole width. */
export const Charts = ({ children }: { children: ReactNode }) => <div className={styles.charts}>{children}</div>;

const drawings = () => import("./drawings.tsx");

function drawn<Props extends object>(load: () => Promise<ComponentType<Props>>, heightOf: (props: Props) => number) {
  const Drawing = lazyPart(async () => ({ default: await load() }));
  return (props: Props) => (
    <Room height={heightOf(props)}>
      <Drawing {...props} />
    </Room>
  );
}

/** A drawing takes as long as all figures around it: they are painted first, also when its code is there. */
function Room({ height, children }: { height: number; children: ReactNode }) {
  const isDrawn = useDeferredValue(true, false);
  return <div style={{ minHeight: height }}>{isDrawn && children}</div>;
}

/** One bar a day, a week or a month. */
export const Bars = drawn<BarsProps>(
  async () => (await drawings()).Bars,
  ({ height = 142 }) => height,
);
/** The same weeks or months beside those before, each with its amount on top. */
export const TwinBars = drawn<TwinBarsProps>(
  async () => (await drawings()).TwinBars,
  ({ height = 212 }) => height,
);
/** A level that steps from day to day, such as the cash that is there. */
export const Level = drawn<LevelProps>(
  async () => (await drawings()).Level,
  ({ height = 170 }) => height,
);
interface RanksProps {
  items: readonly { name: string; value: number }[];
  format?(value: number): string;
}

/** What is largest first, as names on their bars: what earns most, where the money went. */
export const Ranks = ({ items, format = formatInr }: RanksProps) => {
  const most = Math.max(...items.map(({ value }) => value));
  return (
    <dl className={styles.ranks}>
      {items.map(({ name, value }) => (
        <div key={name}>
          <dt title={name}>
            <i style={{ width: `${most > 0 ? Math.max(0, value / most) * 100 : 0}%` }} />
            {name}
          </dt>
          <dd>{format(value)}</dd>
        </div>
      ))}
    </dl>
  );
};
