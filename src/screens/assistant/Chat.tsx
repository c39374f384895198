import { Button } from "@mantine/core";
import { SendHorizontal } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import type { AiActionProposal } from "../../engines/assistant/index.ts";
import { useBusinessDay } from "../../ui/kit/hooks/useBusinessDay.ts";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import { Answer } from "./Answer.tsx";
import styles from "./Assistant.module.css";
import { onlyPrepared, quickQuestions } from "./quickQuestions.ts";
import type { useCopilot } from "./useCopilot.ts";

interface ChatProps {
  messages: ReturnType<typeof useCopilot>["messages"];
  isBusy: boolean;
  /** What is being asked; it waits while somebody looks at another tab. */
  text: string;
  onType(text: string): void;
  onSend(question: string): void;
  onAct(proposal: AiActionProposal): void;
}

/** Whoever asks every morning has hundreds of answers after a year, and looks at the last ones. */
const shownAtOnce = 50;

export function Chat({ messages, isBusy, text, onType, onSend, onAct }: ChatProps) {
  const isNarrow = useNarrow();
  const { today } = useBusinessDay();
  const log = useRef<HTMLDivElement>(null);
  const [shownCount, setShownCount] = useState(shownAtOnce);
  const first = Math.max(0, messages.length - shownCount);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every new message is brought into sight
  useEffect(() => showNewest(log.current, isBusy), [messages, isBusy]);

  return (
    <section className={styles.chat}>
      <div ref={log} className={styles.messages} role="log">
        {first > 0 && (
          <Button variant="subtle" color="gray" onClick={() => setShownCount(shownCount + shownAtOnce)}>
            Earlier messages
          </Button>
        )}
        {messages.slice(first).map((message, at) => (
          <Answer
            key={`${message.id} ${first + at}`}
            message={message}
            isNewest={first + at === messages.length - 1}
            today={today}
            onAsk={onSend}
            onAct={onAct}
          />
        ))}
        {isBusy && (
          <p className={styles.busy} role="status">
            <i aria-hidden /> Extracting authoritative data from business engines...
          </p>
        )}
        {isNarrow && <p className={styles.caption}>{onlyPrepared}</p>}
      </div>
      {isNarrow && (
        <Chips
          label="Quick Ask:"
          items={quickQuestions.map(([label, value]) => ({ value, label }))}
          value=""
          onChange={onSend}
        />
      )}
      <form
        className={styles.ask}
        onSubmit={(event) => {
          event.preventDefault();
          onSend(text);
        }}
      >
        <input
          autoFocus={!isNarrow}
          value={text}
          enterKeyHint="send"
          autoComplete="off"
          maxLength={500}
          aria-label="Question"
          placeholder="Ask about sales, profits, stock, receivables, or draft messages... (English / हिंदी)"
          onChange={(event) => onType(event.currentTarget.value)}
        />
        <button type="submit" aria-label="Send" disabled={isBusy || !text.trim()}>
          <SendHorizontal size={20} aria-hidden />
        </button>
      </form>
    </section>
  );
}

/** Down to the end, but never past the last question: a long answer begins with its figures. */
function showNewest(log: HTMLElement | null, isBusy: boolean): void {
  const questions = log?.querySelectorAll<HTMLElement>("[data-question]");
  const last = questions?.[questions.length - 1];
  const top = last ? last.offsetTop - log!.offsetTop - 16 : 0;
  log?.scrollTo?.({ top, behavior: isBusy ? "instant" : "smooth" });
}
