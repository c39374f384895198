import { type ReactNode, useState } from "react";
import { AnswerRow } from "../../ui/kit/fields/AnswerRows.tsx";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import styles from "./Dashboard.module.css";

interface FoldProps {
  label: string;
  /** What is found inside. */
  line: string;
  children: ReactNode;
}

/** On a phone, what stands below the day opens by a tap; a counter's screen has the room for all of it. */
export function Fold({ label, line, children }: FoldProps) {
  const isNarrow = useNarrow();
  const [wasOpened, setOpened] = useState(false);
  if (!isNarrow) return children;
  return (
    <div className={styles.fold}>
      <AnswerRow label={label} value={line} onOpen={() => setOpened(true)}>
        {wasOpened && children}
      </AnswerRow>
    </div>
  );
}
