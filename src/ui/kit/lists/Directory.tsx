import { ListFilter } from "lucide-react";
import { type ReactNode, useState } from "react";
import { ChoiceField } from "../fields/ChoiceField.tsx";
import { SearchBox } from "../fields/SearchBox.tsx";
import { StatStrip } from "../figures/StatCard.tsx";
import type { Listing } from "../hooks/useDirectory.ts";
import { useNarrow } from "../hooks/useNarrow.ts";
import { PageTitle } from "../layers/PageHeader.tsx";
import { type Column, DataTable } from "./DataTable.tsx";
import styles from "./Directory.module.css";
import { EmptyText } from "./EmptyText.tsx";
import { Pager } from "./Pager.tsx";

/** Value and text of each choice; the first one stands for everything: `["ALL", "All Categories"]`. */
export type Choices = readonly (readonly [value: string, text: string])[];

interface DirectoryProps<T, C extends object, A> {
  title: ReactNode;
  badge?: ReactNode;
  /** One secondary line under the title. */
  line?: ReactNode;
  /** Stands in a tab or panel of a screen that has a title of its own. */
  within?: boolean;
  /** Buttons right of the title; the red one, which adds a record, comes last. */
  actions?: ReactNode;
  /** `InkStat` and `StatCard`s, joined in one strip. */
  figures?: ReactNode;
  /** A drawing of the figures, between them and the search. */
  drawing?: ReactNode;
  /** A column beside search and rows; a phone shows it above them. */
  aside?: ReactNode;
  /** From `useDirectory`. */
  list: Listing<C, A>;
  /** What the search box asks for; its text is the criterion `search`. Without it there is no box. */
  search?: string;
  /** The selects beside the search, each under the name of its criterion. */
  filters?: { readonly [Name in keyof C]?: Choices };
  /** Further controls in the line of the filters. */
  tools?: ReactNode;
  /** What the rows are: "Customers". */
  label: string;
  columns: readonly Column<T>[];
  /** The engine's page, or all records where it knows no pages. */
  rows: readonly T[];
  keyOf(row: NoInfer<T>): string;
  selectedKey?: string | undefined;
  onOpen?(row: NoInfer<T>): void;
  /** What stands in place of the rows; the second hint when something is typed or chosen. */
  empty: { text: string; hint?: ReactNode; narrowedHint?: ReactNode; actionLabel?: string; onAction?(): void };
  /** Beside the keys that turn the page. */
  pageText?: ReactNode;
  /** The panels and dialogs over the list. */
  children?: ReactNode;
}

/** Records of one kind: their figures, the search, a table page by page, and what opens over it. */
export function Directory<T, C extends object, A extends { totalPages?: number }>(props: DirectoryProps<T, C, A>) {
  const { list, rows, empty, label } = props;
  const { totalPages } = list.answer;
  return (
    <div className={styles.page} data-within={props.within || undefined}>
      <PageTitle title={props.title} badge={props.badge} line={props.line} section={props.within}>
        {props.actions && <div className={styles.actions}>{props.actions}</div>}
      </PageTitle>
      {props.figures && (
        <StatStrip label={label} brief>
          {props.figures}
        </StatStrip>
      )}
      {props.drawing}
      <div className={styles.list} data-aside={props.aside ? "" : undefined}>
        {props.aside && <aside>{props.aside}</aside>}
        <Filters {...props} />
        <div>
          <DataTable
            label={label}
            columns={props.columns}
            rows={rows}
            keyOf={props.keyOf}
            pageSize={totalPages === undefined ? undefined : Math.max(1, rows.length)}
            selectedKey={props.selectedKey}
            onOpen={props.onOpen}
            empty={
              <EmptyText
                hint={(list.isNarrowed && empty.narrowedHint) || empty.hint}
                actionLabel={empty.actionLabel}
                onAction={empty.onAction}
              >
                {empty.text}
              </EmptyText>
            }
          />
          <Pager label={label} page={list.page} pages={totalPages ?? 1} onPage={list.goTo}>
            {props.pageText ?? `Page ${list.page} of ${totalPages}`}
          </Pager>
        </div>
      </div>
      {props.children}
    </div>
  );
}

type FiltersProps<C extends object, A> = Pick<DirectoryProps<never, C, A>, "list" | "search" | "filters" | "tools">;

/** The search and its selects in one line; on a phone the selects fold behind a button that counts the chosen ones. */
function Filters<C extends object, A>({ list, search, filters = {}, tools }: FiltersProps<C, A>) {
  const isNarrow = useNarrow();
  const [isOpen, setOpen] = useState(false);
  const selects = Object.entries(filters) as [keyof C & string, Choices][];
  if (!search && !selects.length && !tools) return null;

  const textOf = (name: keyof C) => String(list.criteria[name] ?? "");
  const chosen = selects.filter(([name, choices]) => textOf(name) !== choices[0]?.[0]).length;
  const isFolded = isNarrow && Boolean(search) && selects.length > 0;
  return (
    <div className={styles.filters} role="search">
      {search && (
        <div className={styles.search}>
          <SearchBox
            value={textOf("search" as keyof C)}
            placeholder={search}
            onChange={(text) => list.choose({ ["search" as string]: text } as Partial<C>)}
          />
          {isFolded && (
            <button
              type="button"
              className={styles.fold}
              aria-label="Filters"
              aria-expanded={isOpen}
              onClick={() => setOpen(!isOpen)}
            >
              <ListFilter size={20} aria-hidden />
              {chosen > 0 && <b>{chosen}</b>}
            </button>
          )}
        </div>
      )}
      {(!isFolded || isOpen) &&
        selects.map(([name, choices]) => (
          <ChoiceField
            key={name}
            className={styles.select}
            aria-label={choices[0]?.[1] ?? name}
            data={choices.map(([value, text]) => ({ value: keyOfChoice(value), label: text }))}
            value={keyOfChoice(textOf(name))}
            searchable={choices.length > 12}
            limit={100}
            onChange={(key) => key && list.choose({ [name]: key.slice(1) } as Partial<C>)}
          />
        ))}
      {tools}
    </div>
  );
}

/** The library takes an empty value for "nothing chosen", but here it chooses everything. */
const keyOfChoice = (value: string) => `=${value}`;
