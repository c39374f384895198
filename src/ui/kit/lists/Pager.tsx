import { ChevronLeft, ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import styles from "./Pager.module.css";

interface PagerProps {
  /** Counted from 1. */
  page: number;
  pages: number;
  onPage(page: number): void;
  /** "1–50 of 230", "Showing page 2 of 3 (23 items total)". */
  children: ReactNode;
  /** What is turned over, for people who hear the page. */
  label: string;
}

/** Turns the pages of a list; absent while there is only one. */
export function Pager({ page, pages, onPage, children, label }: PagerProps) {
  if (pages <= 1) return null;
  return (
    <nav className={styles.pager} aria-label={`Pages of ${label}`}>
      <span>{children}</span>
      <button type="button" aria-label="Previous page" disabled={page <= 1} onClick={() => onPage(page - 1)}>
        <ChevronLeft size={20} aria-hidden />
        Previous
      </button>
      <button type="button" aria-label="Next page" disabled={page >= pages} onClick={() => onPage(page + 1)}>
        Next
        <ChevronRight size={20} aria-hidden />
      </button>
    </nav>
  );
}
