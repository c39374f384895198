import { Button } from "@mantine/core";
import { Bot } from "lucide-react";
import type { ReactNode } from "react";
import type { AiActionProposal, AiMessage } from "../../engines/assistant/index.ts";
import { type DayKey, toLocalDateKey } from "../../shared/days.ts";
import { rowTime } from "../../ui/kit/hooks/days.ts";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import styles from "./Assistant.module.css";

interface AnswerProps {
  message: AiMessage;
  /** The next step belongs to the newest answer. */
  isNewest: boolean;
  today: DayKey;
  onAsk(question: string): void;
  onAct(proposal: AiActionProposal): void;
}

export function Answer({ message, isNewest, today, onAsk, onAct }: AnswerProps) {
  const { role, content, intent, periodLabel, branchLabel, sources = [], suggestedQuestions = [] } = message;
  if (role === "user") {
    return (
      <p className={styles.mine} data-question="">
        {content}
      </p>
    );
  }
  const proposal = message.actionProposal;
  // "TODAY" in an answer of last week is that day.
  const asOf = toLocalDateKey(message.timestamp) !== today && `As of ${rowTime(message.timestamp)}`;
  const strip = [asOf, intent?.replaceAll("_", " "), periodLabel, branchLabel].filter(Boolean);
  return (
    <article className={styles.answer}>
      <Bot size={20} aria-label="Assistant" />
      <div>
        {strip.length > 0 && <p className={styles.caption}>{strip.join(" · ")}</p>}
        <p className={styles.content}>{withEmphasis(content)}</p>
        {sources.length > 0 && (
          <p className={styles.caption}>
            Authoritative Source:{" "}
            {sources.map(({ sourceEngine, sourceMetric }) => `${sourceEngine} (${sourceMetric})`).join(", ")}
          </p>
        )}
        {proposal && proposal.status !== "REJECTED" && (
          <section className={styles.proposal}>
            <p>
              <small>⚡ Recommended Action</small>
              <b>{proposal.title}</b>
              {proposal.description}
            </p>
            <Button variant={isNewest ? "filled" : "default"} onClick={() => onAct(proposal)}>
              {proposal.confirmationRequired ? "Review & Confirm" : "Execute Action"}
            </Button>
          </section>
        )}
        {suggestedQuestions.length > 0 && (
          <Chips wrap items={suggestedQuestions} value="" onChange={onAsk} label="Suggested Follow-ups:" />
        )}
      </div>
    </article>
  );
}

/** Two stars on each side are bold, one is a note. A figure's name stays plain: the figure behind it counts. */
const withEmphasis = (text: string): ReactNode[] =>
  text.split(/(\*\*[^*]+\*\*|\*[^*]+\*)/).map((piece, at, all) => {
    if (at % 2 === 0) return piece;
    const words = piece.replaceAll("*", "");
    if (!piece.startsWith("**")) return <small key={at}>{words}</small>;
    const isName = words.endsWith(":") && all[at - 1]?.endsWith("• ");
    return isName ? words : <b key={at}>{words}</b>;
  });
