/**
 * What all consoles share: the state in a sentence on ink, the tabs, and the open one. Most tabs are
 * `Records` (a list with the record that is looked at beside it); the others are a `Sheet`.
 */
import { ActionIcon, Button } from "@mantine/core";
import { ArrowLeft, type LucideIcon } from "lucide-react";
import { createContext, type KeyboardEvent, type ReactNode, useContext } from "react";
import { useNarrow } from "../hooks/useNarrow.ts";
import { type TabItem, Tabs } from "../lists/Tabs.tsx";
import styles from "./Console.module.css";
import { PageTools } from "./PageTools.tsx";

export type ConsoleFigure = readonly [name: string, value: ReactNode, note?: ReactNode];

interface ConsoleProps<Tab extends string> {
  /** The console's own title, over the sentence. Without it the page bar's name is enough. */
  title?: ReactNode;
  badges?: readonly string[];
  /** What an operator must know first: "2 alerts need you". */
  state: ReactNode;
  /** Why it is so, with times. */
  proof?: ReactNode;
  /** Five at most; a phone shows the first three. */
  figures?: readonly ConsoleFigure[];
  /** What the console is for, in one line at the foot of its sheets. */
  about?: ReactNode;
  /** What is only recorded, simulated or a sample: one line at the foot of every tab. */
  note?: ReactNode;
  tabs: readonly TabItem<Tab>[];
  tab: Tab;
  onTab(tab: Tab): void;
  /** Names the tabs for people who hear the page: "Alerting". */
  label: string;
  /** The console's own steps, in the page bar: `ConsoleTool`s. */
  tools?: ReactNode;
  children: ReactNode;
}

interface ConsoleToolProps {
  label: string;
  icon: LucideIcon;
  busy?: boolean;
  onClick(): void;
}

/** A step of the whole console, such as "Refresh". A phone's page bar has room for its sign only. */
export function ConsoleTool({ label, icon: Icon, busy = false, onClick }: ConsoleToolProps) {
  const isNarrow = useNarrow();
  const sign = <Icon size={18} aria-hidden />;
  return isNarrow ? (
    <ActionIcon aria-label={label} title={label} loading={busy} onClick={onClick}>
      {sign}
    </ActionIcon>
  ) : (
    <Button variant="subtle" color="gray" leftSection={sign} loading={busy} onClick={onClick}>
      {label}
    </Button>
  );
}

const FootLines = createContext<Pick<ConsoleProps<string>, "about" | "note">>({});

export function Console<Tab extends string>(props: ConsoleProps<Tab>) {
  const { tabs, tab, onTab, label, figures = [], title, badges = [] } = props;
  const isNarrow = useNarrow();
  const row = <Tabs items={tabs} value={tab} onChange={onTab} label={label} />;
  const isInBar = tabs.length <= 4 && !isNarrow;
  return (
    <div className={styles.console}>
      <PageTools>
        {isInBar && row}
        {props.tools}
      </PageTools>
      {!isInBar && <div className={styles.tabs}>{row}</div>}
      <header className={styles.state} data-ink="">
        {title && (
          <p className={styles.title}>
            <strong>{title}</strong>
            {badges.map((badge) => (
              <span key={badge}>{badge}</span>
            ))}
          </p>
        )}
        <div className={styles.words}>
          <h1>{props.state}</h1>
          {props.proof && <p>{props.proof}</p>}
        </div>
        {figures.length > 0 && (
          <dl>
            {figures.map(([name, value, note]) => (
              <div key={name}>
                <dd>{value}</dd>
                <dt>{name}</dt>
                {note && <dd className={styles.small}>{note}</dd>}
              </div>
            ))}
          </dl>
        )}
      </header>
      <FootLines value={props}>
        <div className={styles.open} key={tab}>
          {props.children}
        </div>
      </FootLines>
    </div>
  );
}

/** The console's standing lines, where its open tab ends. */
function Foot({ withAbout }: { withAbout?: boolean }) {
  const { about, note } = useContext(FootLines);
  return (
    <>
      {withAbout && about && <p className={styles.note}>{about}</p>}
      {note && <p className={styles.note}>{note}</p>}
    </>
  );
}

/** A tab that is read from top to bottom. */
export const Sheet = ({ children }: { children: ReactNode }) => (
  <div className={styles.sheet}>
    {children}
    <Foot withAbout />
  </div>
);

interface RecordsProps {
  /** "Alerts": names the list, and on a phone the way back to it. */
  label: string;
  /** Search and chips; they stay while the list scrolls. */
  filters?: ReactNode;
  /** `ListRow`s with `onClick` and `selected`, in `Group`s; the arrow keys walk them. */
  list: ReactNode;
  detail?: ReactNode;
  /** The detail's buttons: the red one last. */
  actions?: ReactNode;
  /** Given while a record is open. A phone shows the list or the record. */
  onBack?: (() => void) | undefined;
}

export function Records({ label, filters, list, detail, actions, onBack }: RecordsProps) {
  const isNarrow = useNarrow();
  const showsList = !isNarrow || !onBack;
  return (
    <div className={styles.columns} data-open={onBack ? "" : undefined}>
      {showsList && (
        <section className={styles.list} aria-label={label}>
          {filters && <div className={styles.filters}>{filters}</div>}
          {/* biome-ignore lint/a11y/noStaticElementInteractions: the rows inside take the focus */}
          <div className={styles.rows} onKeyDown={walk}>
            {list}
          </div>
          {isNarrow && <Foot />}
        </section>
      )}
      {(!isNarrow || onBack) && (
        <section className={styles.detail}>
          {isNarrow && (
            <button type="button" className={styles.back} onClick={onBack}>
              <ArrowLeft size={18} aria-hidden /> {label}
            </button>
          )}
          <div className={styles.body}>{detail}</div>
          <Foot />
          {actions && (
            <footer className={styles.actions} data-keep-clear="">
              {actions}
            </footer>
          )}
        </section>
      )}
    </div>
  );
}

/** Up and down open the row above and below; Tab goes on to the detail. */
function walk(event: KeyboardEvent<HTMLElement>): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (!step) return;
  event.preventDefault();
  const rows = [...event.currentTarget.querySelectorAll<HTMLButtonElement>("button[aria-current]")];
  const row = rows[rows.indexOf(document.activeElement as HTMLButtonElement) + step];
  row?.focus();
  row?.click();
}

/** Parts the list where the work ends: "Needs you", then "Taken care of". */
export const Group = ({ name, count }: { name: string; count: number }) => (
  <h2 className={styles.group}>
    {name} <span>{count}</span>
  </h2>
);

/** What happened to a record, newest first. */
export const History = ({ items }: { items: readonly (readonly [time: string, text: ReactNode])[] }) => (
  <ol className={styles.history}>
    {items.map(([time, text], at) => (
      <li key={at}>
        <time>{time}</time> {text}
      </li>
    ))}
  </ol>
);

/** What went wrong with a record, in the words of whoever refused. */
export const Trouble = ({ children }: { children: ReactNode }) => <p className={styles.trouble}>{children}</p>;

/** A record or an answer as it is stored, on side ground. */
export const Json = ({ value }: { value: unknown }) => (
  <pre className={styles.json}>{JSON.stringify(value, null, 2)}</pre>
);
