/** A list that somebody works off: what waits stands above, the record that is looked at beside it with its next steps. */
import { type ReactNode, useCallback, useState } from "react";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { useFound } from "../../ui/kit/hooks/useFound.ts";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { Group, Records } from "../../ui/kit/layers/Console.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../ui/kit/lists/ListRow.tsx";
import { VirtualList } from "../../ui/kit/lists/VirtualList.tsx";

/**
 * What a screen has to tell the desk about its records; the desk itself knows nothing of their
 * fields.
 */
interface DeskProps<T> {
  /** "Support tickets" */
  label: string;
  records: readonly T[];
  /**
   * Must be unique within `records` and stay the same when a record changes, as it is both the
   * list key and the way the open record is found again.
   */
  idOf(record: T): string;
  isWaiting(record: T): boolean;
  /** What the search looks through. */
  textOf(record: T): string;
  row(record: T): { name: ReactNode; details?: ReactNode; time?: ReactNode; badge?: ReactNode };
  detail(record: T): ReactNode;
  /** The next step last. */
  actions(record: T): ReactNode;
  filters?: ReactNode;
  /** When the list is empty. */
  empty: string;
  /** The names of its two parts. */
  groups?: readonly [waiting: string, done: string];
  /**
   * Give this together with `onOpen` when the parent has to choose the open record itself; leave
   * out both and the desk remembers it.
   */
  openId?: string | undefined;
  onOpen?(id: string | undefined): void;
}

export function Desk<T>(props: DeskProps<T>) {
  const { label, records, idOf, isWaiting, textOf, groups = ["Needs you", "Taken care of"] } = props;
  const isNarrow = useNarrow();
  const [ownId, setOwnId] = useState<string>();
  // The defaults apply to undefined only. A parent that passes `onOpen` and an undefined `openId`
  // falls back to `ownId`, which then is never set, so nothing counts as chosen.
  const { openId = ownId, onOpen = setOwnId } = props;
  const [search, setSearch] = useState("");
  const wanted = search.trim().toLowerCase();
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is looked through depends on the record alone
  const matches = useCallback((record: T) => textOf(record).toLowerCase().includes(wanted), [wanted]);
  // A search of blanks only trims to "" and passes no matcher.
  const found = useFound(records, wanted ? matches : undefined);
  const waiting = found.filter(isWaiting);
  const done = found.filter((record) => !isWaiting(record));
  // Looks among the found records only, so a chosen one that the search hides is no longer open. A
  // wide screen then takes the first waiting record, or else the first done one; a narrow screen
  // takes none and stays with the list. With nothing chosen, two done and none waiting, a wide
  // screen opens the first done.
  const open = found.find((record) => idOf(record) === openId) ?? (isNarrow ? undefined : (waiting[0] ?? done[0]));

  // An empty part yields false, which React draws as nothing, so no heading stands over an empty
  // list.
  const part = (name: string, list: readonly T[]) =>
    list.length > 0 && (
      <>
        <Group name={name} count={list.length} />
        <VirtualList items={list} keyOf={idOf} label={name}>
          {(record) => (
            <ListRow {...props.row(record)} selected={record === open} onClick={() => onOpen(idOf(record))} />
          )}
        </VirtualList>
      </>
    );
  return (
    <Records
      label={label}
      filters={
        <>
          <SearchBox value={search} placeholder={`Search ${label.toLowerCase()}`} onChange={setSearch} />
          {props.filters}
        </>
      }
      list={
        <>
          {part(groups[0], waiting)}
          {part(groups[1], done)}
        </>
      }
      detail={open ? props.detail(open) : <EmptyText>{wanted ? "Nothing was found." : props.empty}</EmptyText>}
      actions={open && props.actions(open)}
      onBack={isNarrow && open ? () => onOpen(undefined) : undefined}
    />
  );
}
