import { type ComponentProps, Fragment, type ReactNode, useState } from "react";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { Group, Records } from "../../ui/kit/layers/Console.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../ui/kit/lists/ListRow.tsx";
import { VirtualList } from "../../ui/kit/lists/VirtualList.tsx";
import styles from "./WorkList.module.css";

interface WorkListProps<Row> {
  /** "Alerts": names the list, and on a phone the way back to it. */
  label: string;
  /** What waits for somebody first. A group without a name has no head. */
  groups: readonly (readonly [name: string, rows: readonly Row[]])[];
  keyOf(row: Row): string;
  filters?: ReactNode;
  row(row: Row): Omit<ComponentProps<typeof ListRow>, "selected" | "onClick">;
  detail(row: Row): ReactNode;
  /** The record's steps: the red one last. */
  actions?(row: Row): ReactNode;
  /** When there is nothing, or the filters leave nothing. */
  empty: string;
}

/** Records in groups, with the first one that needs somebody open beside them; a phone begins with the list. */
export function WorkList<Row>({ label, groups, keyOf, filters, row, detail, actions, empty }: WorkListProps<Row>) {
  const isNarrow = useNarrow();
  const [openKey, open] = useState<string>();
  const all = groups.flatMap(([, rows]) => rows);
  const opened = all.find((each) => keyOf(each) === openKey) ?? (isNarrow ? undefined : all[0]);
  return (
    <Records
      label={label}
      filters={filters}
      list={
        all.length ? (
          groups.map(
            ([name, rows]) =>
              rows.length > 0 && (
                <Fragment key={name}>
                  {name && <Group name={name} count={rows.length} />}
                  <VirtualList items={rows} keyOf={keyOf} label={name || label}>
                    {(each) => <ListRow {...row(each)} selected={each === opened} onClick={() => open(keyOf(each))} />}
                  </VirtualList>
                </Fragment>
              ),
          )
        ) : (
          <EmptyText>{empty}</EmptyText>
        )
      }
      onBack={isNarrow && opened ? () => open(undefined) : undefined}
      detail={opened && detail(opened)}
      actions={opened && actions?.(opened)}
    />
  );
}

/** Two short choices share a line over the list. */
export const Pair = ({ children }: { children: ReactNode }) => <div className={styles.pair}>{children}</div>;

/** Whether a record says what somebody typed, in any of these texts. */
export const says = (typed: string, ...texts: (string | null | undefined)[]): boolean =>
  texts.join("\n").toLowerCase().includes(typed.trim().toLowerCase());
