import { Button, Select } from "@mantine/core";
import { ChevronDown, CircleCheck, CircleDashed, CircleX, Clock, Download, LoaderCircle, Play } from "lucide-react";
import { type ReactNode, useState } from "react";
import { downloadJson } from "../../page/download.ts";
import { SearchBox } from "../fields/SearchBox.tsx";
import { StatCard, StatStrip } from "../figures/StatCard.tsx";
import { StateBadge } from "../figures/StateBadge.tsx";
import type { SuiteRun } from "../hooks/useSuite.ts";
import { Chips } from "../lists/Chips.tsx";
import { EmptyText } from "../lists/EmptyText.tsx";
import { Dialog } from "./Dialog.tsx";
import { PageTitle } from "./PageHeader.tsx";
import styles from "./SuiteFrame.module.css";

/** One case as the screen shows it; the suite's own rows keep the names that its downloads carry. */
export interface SuiteLine {
  id: string;
  /** Left out where the title already begins with it. */
  shownId?: ReactNode;
  title: string;
  category?: string;
  /** Nothing for a case that has not run; no filter hides it. */
  passed?: boolean;
  /** The verdict's word: "PASSED", "FAIL", "READY". */
  word?: string;
  /** "12ms" */
  time?: string;
  message?: ReactNode;
  /** Stands open, or behind the words of `unfold`. */
  details?: ReactNode;
}

/** A row of any suite, which keeps the names that its downloads carry. */
interface SuiteRow {
  id?: string;
  testId?: string;
  name?: string;
  title?: string;
  passed?: boolean;
  status?: string;
  durationMs?: number;
  executionTimeMs?: number;
}

/** The lines of a suite's rows; `more` says what else its screen shows of each. */
export const linesOf = <Row extends SuiteRow>(
  rows: readonly Row[] = [],
  more?: (row: Row, at: number) => Partial<SuiteLine>,
): SuiteLine[] =>
  rows.map((row, at) => {
    const ms = row.durationMs ?? row.executionTimeMs;
    return {
      id: row.id ?? row.testId ?? "",
      title: row.name ?? row.title ?? "",
      passed: row.passed ?? ["PASSED", "PASS"].includes(row.status ?? ""),
      ...(ms !== undefined && { time: `${ms}ms` }),
      ...more?.(row, at),
    };
  });

/** A figure's name, and what stands below it. */
type CountWords = string | readonly [label: string, line: string];

interface SuiteCounts {
  total: CountWords;
  passed: CountWords;
  failed: CountWords;
  /** Further figures, such as the time that the run took. */
  more?: readonly (readonly [label: string, value: ReactNode, line?: string])[];
  small?: "row";
}

interface SuiteFrameProps {
  suite: SuiteRun<unknown>;
  title: string;
  badges?: ReactNode;
  /** What the suite looks at, in one line. */
  line?: ReactNode;
  /** The run button, before and after the first run and while it works. */
  run: { label: string; again?: string; running: string };
  /** Buttons beside it, such as the way to the engine's own screen. */
  tools?: ReactNode;
  /** A button that saves the report as JSON, once there is one. */
  download?: { label: string; fileName(): string };
  /** What the run came to, between head and rows: how many cases passed, or something of its own such as a `SuiteBanner`. */
  counts?: SuiteCounts | undefined;
  summary?: ReactNode;
  /** Over the lines: "Verification Test Matrix"; or told what the filters leave, once there are any. */
  heading?: string | ((shown: number, category: string, status: string) => string);
  lines: readonly SuiteLine[];
  /** One category at a time: chips or a select; its first choice shows all. */
  categories?: {
    label: string;
    all?: string;
    as?: "chips" | "select";
    names?: readonly string[] /** Shorter words for the choices. */;
    labels?: Readonly<Record<string, string>>;
  };
  /** A select for passed and failed ones. */
  statuses?: { all: string; passed: string; failed: string };
  /** Finds a line by id, title, message or details. `exact` looks for blanks as they are typed. */
  search?: { placeholder: string; exact?: boolean };
  /** Details open on a click: the words of the button. Without it they stand in sight. */
  unfold?: { show: string; hide: string };
  /** In place of the rows: before a first run (with a button that starts it), while it works, and when the filters leave nothing. */
  empty?: {
    before?: ReactNode;
    icon?: ReactNode;
    hint?: string;
    startLabel?: string;
    running?: string;
    filtered?: string;
  };
  /** Further sections below the rows. */
  children?: ReactNode;
  footer?: ReactNode;
  /** Given for a suite that lies over another screen: it is then a dialog. */
  onClose?(): void;
}

/** The screen of a verification suite: its head with the run button, what the run came to, and a line for each case. */
export function SuiteFrame(props: SuiteFrameProps) {
  const { suite, run, download, onClose, title, badges, line } = props;
  const buttons = (
    <>
      {props.tools}
      {download && suite.report !== undefined && (
        <Button
          variant="default"
          leftSection={<Download size={18} aria-hidden />}
          onClick={() => downloadJson(download.fileName(), suite.report)}
        >
          {download.label}
        </Button>
      )}
      <Button
        disabled={suite.isRunning}
        leftSection={
          suite.isRunning ? (
            <LoaderCircle size={18} className={styles.turning} aria-hidden />
          ) : (
            <Play size={18} aria-hidden />
          )
        }
        onClick={suite.start}
      >
        {suite.isRunning ? run.running : ((suite.report ? run.again : undefined) ?? run.label)}
      </Button>
    </>
  );
  const body = (
    <>
      {suite.hasBrokenOff && (
        <SuiteBanner good={false} title="The run broke off" line="Nothing was verified. Run it again." />
      )}
      {props.counts && props.lines.length > 0 && <Counts {...props.counts} lines={props.lines} />}
      {props.summary}
      {typeof props.heading === "string" && <PageTitle section title={props.heading} />}
      <Lines {...props} />
      {props.children}
    </>
  );
  if (!onClose) {
    return (
      <div className={styles.page}>
        <PageTitle title={title} badge={badges} line={line}>
          {buttons}
        </PageTitle>
        {body}
        {props.footer}
      </div>
    );
  }
  return (
    <Dialog
      title={title}
      subtitle={line}
      width={940}
      onClose={onClose}
      footer={
        <>
          <span className={styles.footText}>{props.footer}</span>
          <Button variant="default" onClick={onClose}>
            Close
          </Button>
          {buttons}
        </>
      }
    >
      <div className={styles.stack}>
        {badges && <div className={styles.badges}>{badges}</div>}
        {body}
      </div>
    </Dialog>
  );
}

function Counts({ lines, total, passed, failed, more = [], small }: SuiteCounts & Pick<SuiteFrameProps, "lines">) {
  const card = (words: CountWords, value: number, tone?: "paid" | "due") => {
    const [label, ...under] = typeof words === "string" ? [words] : words;
    return <StatCard label={label} value={value} lines={under} tone={tone} />;
  };
  const good = lines.filter((line) => line.passed).length;
  const bad = lines.length - good;
  return (
    <StatStrip label="Results" small={small}>
      {card(total, lines.length)}
      {card(passed, good, "paid")}
      {card(failed, bad, bad > 0 ? "due" : undefined)}
      {more.map(([label, value, line]) => (
        <StatCard key={label} label={label} value={value} lines={line ? [line] : []} />
      ))}
    </StatStrip>
  );
}

const everything = "ALL";

function Lines({ suite, lines, categories, statuses, search, unfold, heading, empty = {} }: SuiteFrameProps) {
  const [category, setCategory] = useState(everything);
  const [status, setStatus] = useState(everything);
  const [typed, setTyped] = useState("");
  const names = categories?.names ?? [...new Set(lines.map((line) => line.category ?? ""))];
  const wanted = (search?.exact ? typed : typed.trim()).toLowerCase();
  const shown = lines.filter(
    (line) =>
      line.passed === undefined ||
      ((category === everything || line.category === category) &&
        (status === everything || line.passed === (status === "PASSED")) &&
        (!typed.trim() || [line.id, line.title, line.message, line.details].join("\n").toLowerCase().includes(wanted))),
  );
  const choices = [
    { value: everything, label: categories?.all ?? everything },
    ...names.map((name) => ({ value: name, label: categories?.labels?.[name] ?? name })),
  ];

  return (
    <>
      {(lines.length > 0 || categories?.names) && (categories || statuses || search) && (
        <div className={styles.filters}>
          {search && <SearchBox value={typed} placeholder={search.placeholder} onChange={setTyped} />}
          {categories?.as === "select" && (
            <Select
              aria-label={categories.label}
              data={choices}
              value={category}
              onChange={(value) => setCategory(value ?? everything)}
            />
          )}
          {statuses && (
            <Select
              aria-label={statuses.all}
              data={[
                { value: everything, label: statuses.all },
                { value: "PASSED", label: statuses.passed },
                { value: "FAILED", label: statuses.failed },
              ]}
              value={status}
              onChange={(value) => setStatus(value ?? everything)}
            />
          )}
          {categories && categories.as !== "select" && (
            <Chips wrap items={choices} value={category} onChange={setCategory} label={categories.label} />
          )}
        </div>
      )}
      {suite.isRunning && empty.running ? (
        <p className={styles.working} role="status">
          <LoaderCircle size={20} className={styles.turning} aria-hidden /> {empty.running}
        </p>
      ) : !lines.length && empty.before ? (
        <EmptyText icon={empty.icon} hint={empty.hint} actionLabel={empty.startLabel} onAction={suite.start}>
          {empty.before}
        </EmptyText>
      ) : !shown.length && empty.filtered ? (
        <EmptyText>{empty.filtered}</EmptyText>
      ) : (
        <>
          {typeof heading === "function" && lines.length > 0 && (
            <PageTitle section title={heading(shown.length, category, status)} />
          )}
          <ol className={styles.lines}>
            {shown.map((line) => (
              <Line key={line.id} line={line} unfold={unfold} />
            ))}
          </ol>
        </>
      )}
    </>
  );
}

function Line({ line, unfold }: { line: SuiteLine; unfold: SuiteFrameProps["unfold"] }) {
  const [isOpen, setOpen] = useState(false);
  const isWaiting = line.passed === undefined;
  const Icon = isWaiting ? CircleDashed : line.passed ? CircleCheck : CircleX;
  return (
    <li className={styles.line} data-failed={line.passed === false ? "" : undefined}>
      <Icon size={20} aria-hidden />
      <div className={styles.words}>
        <p className={styles.name}>
          {line.shownId !== null && <span className={styles.id}>{line.shownId ?? line.id}</span>} <b>{line.title}</b>{" "}
          {line.category && <StateBadge>{line.category}</StateBadge>}
        </p>
        {line.message && <div>{line.message}</div>}
        {line.details && unfold && (
          <button type="button" className={styles.unfold} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
            {isOpen ? unfold.hide : unfold.show} <ChevronDown size={16} aria-hidden />
          </button>
        )}
        {line.details && (isOpen || !unfold) && <pre className={styles.details}>{line.details}</pre>}
      </div>
      {line.time && (
        <span className={styles.time}>
          <Clock size={14} aria-hidden /> {line.time}
        </span>
      )}
      <StateBadge tone={isWaiting ? "gray" : line.passed ? "green" : "red"}>
        {line.word ?? (line.passed ? "PASSED" : "FAILED")}
      </StateBadge>
    </li>
  );
}

/** The run in one sentence: green when everything holds, else a warning. */
export const SuiteBanner = ({ good, title, line, aside }: SuiteBannerProps) => (
  <section className={styles.banner} data-good={good || undefined} role="status">
    {good ? <CircleCheck size={24} aria-hidden /> : <CircleX size={24} aria-hidden />}
    <div>
      <strong>{title}</strong>
      {line && <p>{line}</p>}
    </div>
    {aside && <span className={styles.aside}>{aside}</span>}
  </section>
);

interface SuiteBannerProps {
  good: boolean;
  title: ReactNode;
  line?: ReactNode;
  aside?: ReactNode;
}
