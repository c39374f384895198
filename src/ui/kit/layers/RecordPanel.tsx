import { type ReactNode, useState } from "react";
import { type TabItem, Tabs } from "../lists/Tabs.tsx";
import styles from "./RecordPanel.module.css";
import { SidePanel } from "./SidePanel.tsx";

interface RecordPanelProps<Tab extends string> {
  title: ReactNode;
  /** Beside the title: a code and a `StateBadge`. */
  beside?: ReactNode;
  line?: ReactNode;
  icon?: ReactNode;
  /** Buttons of the whole record: "Archive". */
  tools?: ReactNode;
  /** What is looked at: "Customer". */
  label: string;
  tabs: readonly (TabItem<Tab> & {
    /** Drawn while its tab is open; may lead to another tab. */
    content(show: (tab: Tab) => void): ReactNode;
  })[];
  firstTab?: Tab;
  /** A `TotalsBox` while money is due; it stays on every tab. */
  footer?: ReactNode;
  onClose(): void;
}

/** One record in full over its list: who it is, its tabs, and at the foot the money with the next step. */
export function RecordPanel<Tab extends string>({ tabs, firstTab, label, ...panel }: RecordPanelProps<Tab>) {
  const [wanted, show] = useState(firstTab);
  const open = tabs.find(({ value }) => value === wanted) ?? tabs[0];
  return (
    <SidePanel {...panel} tabs={open && <Tabs<Tab> items={tabs} value={open.value} onChange={show} label={label} />}>
      <div className={styles.stack}>{open?.content(show)}</div>
    </SidePanel>
  );
}
