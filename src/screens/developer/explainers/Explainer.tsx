/*
 * Gives the explainer drawings one common frame, with a badge, caption, title and introducing line
 * above whatever children the drawing passes in. Beside it stands a small titled list for plain
 * texts, which drawings place inside that frame. Both only render their props and hold no state.
 */
import type { ReactNode } from "react";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import styles from "./Explainers.module.css";

interface ExplainerProps {
  badge: string;
  caption: string;
  title: string;
  /** At the right of the head: a chip, keys. */
  tools?: ReactNode;
  line: ReactNode;
  children: ReactNode;
}

/** The head that all drawings share. */
export const Explainer = ({ badge, caption, title, tools, line, children }: ExplainerProps) => (
  <section className={styles.page}>
    <header>
      <p>
        <StateBadge tone="accent">{badge}</StateBadge> <small>{caption}</small>
        <span>{tools}</span>
      </p>
      <h2>{title}</h2>
      <p>{line}</p>
    </header>
    {children}
  </section>
);

/**
 * Each text is its own React key, so the items of one list must differ. The same mark is repeated
 * before each item. An empty list would still show its label, which is why a caller with nothing
 * to list has to choose another output.
 */
export const Facts = ({ label, items, mark }: { label: string; items: readonly string[]; mark?: ReactNode }) => (
  <>
    <h4>{label}</h4>
    <ul className={styles.facts}>
      {items.map((item) => (
        <li key={item}>
          {mark}
          {item}
        </li>
      ))}
    </ul>
  </>
);
