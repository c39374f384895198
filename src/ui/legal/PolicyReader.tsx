/** A legal document as its readers see it: what it is called, since when it counts, and its text with the company's name. */
import type { ReactNode } from "react";
import { dmy } from "../../shared/days.ts";
import { type LegalPolicy, LegalPolicyEngine } from "../../utils/legal/index.ts";
import { Key } from "../kit/fields/Light.tsx";
import { Sheet } from "../kit/layers/Sheet.tsx";
import styles from "./PolicyReader.module.css";

/** "1 Jan 2026", of a day as documents carry it. */
export const policyDay = (day: string): string => dmy(`${day.slice(0, 10)}T00:00:00`) || day;

interface PolicyReaderProps {
  policy: LegalPolicy;
  /** Beside the title: version and dates, as the page words them. */
  facts: ReactNode;
  tools?: ReactNode;
  /** Between head and text. */
  children?: ReactNode;
}

export const PolicyReader = ({ policy, facts, tools, children }: PolicyReaderProps) => (
  <article className={styles.reader} aria-label={policy.title}>
    <header>
      <div>
        <h2>{policy.title}</h2>
        <p>{facts}</p>
      </div>
      {tools}
    </header>
    {children}
    <PolicyText content={policy.content} />
  </article>
);

interface PolicySheetProps {
  policy: LegalPolicy;
  /** In place of version and day. */
  subtitle?: string;
  /** Above the text, for those who read no further. */
  summary?: string;
  /** At the foot, beside the way out. */
  aside?: string;
  closeLabel: string;
  onClose(): void;
}

/** The same over the page, so that nobody has to leave an order to read what he agrees to. */
export const PolicySheet = ({ policy, subtitle, summary, aside, closeLabel, onClose }: PolicySheetProps) => (
  <Sheet
    id="policy-modal-backdrop"
    closeId="policy-modal-close-btn"
    title={policy.title}
    subtitle={subtitle ?? `Version ${policy.version} · Effective: ${policyDay(policy.effectiveDate)}`}
    footer={
      <>
        {aside && <small className={styles.aside}>{aside}</small>}
        <Key onClick={onClose}>{closeLabel}</Key>
      </>
    }
    onClose={onClose}
  >
    {summary && (
      <p className={styles.summary}>
        <b>Policy Summary:</b> {summary}
      </p>
    )}
    <PolicyText content={policy.content} />
  </Sheet>
);

/** Word for word, signs included; only the weight of headings and labels helps the eye. */
const PolicyText = ({ content }: { content: string }) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: without a mouse a long text is scrolled from here
  <div className={styles.text} tabIndex={0}>
    {LegalPolicyEngine.interpolateContent(content)
      .split("\n")
      .map((line, at) => (
        <p key={at} data-heading={line.startsWith("## ") || undefined}>
          {line
            .split(/(^## |\*\*[^*]+\*\*)/)
            .map((piece, part) => (part % 2 === 0 ? piece : <Marked key={part} text={piece} />))}
        </p>
      ))}
  </div>
);

const Marked = ({ text }: { text: string }) =>
  text === "## " ? (
    <i>{text}</i>
  ) : (
    <b>
      <i>**</i>
      {text.slice(2, -2)}
      <i>**</i>
    </b>
  );
