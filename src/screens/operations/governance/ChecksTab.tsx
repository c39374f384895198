import { Select } from "@mantine/core";
import { useState } from "react";
import {
  type DomainSummary,
  fixedChecks,
  type GovernanceCheckItem,
  type OperationalDomain,
} from "../../../engines/operations/index.ts";
import { time12 } from "../../../shared/days.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { Facts, Group, Json, Records } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { toneOf, wordOf } from "../tones.ts";

interface ChecksTabProps {
  domains: readonly DomainSummary[];
  domain: OperationalDomain;
  onDomain(domain: OperationalDomain): void;
}

/** The checks of one domain: what asks for somebody first, and the first of it open. */
export function ChecksTab({ domains, domain, onDomain }: ChecksTabProps) {
  const isNarrow = useNarrow();
  const [openId, open] = useState<string>();
  const [search, setSearch] = useState("");
  const items = domains.find((summary) => summary.domain === domain)?.items ?? [];
  const wanted = search.trim().toLowerCase();
  const shown = items.filter(({ id, title, component, currentState }) =>
    `${id}\n${title}\n${component}\n${currentState}`.toLowerCase().includes(wanted),
  );
  const waiting = shown.filter(({ status }) => status !== "HEALTHY");
  const healthy = shown.filter(({ status }) => status === "HEALTHY");
  const item = shown.find(({ id }) => id === openId) ?? (isNarrow ? undefined : (waiting[0] ?? healthy[0]));
  const rows = (list: readonly GovernanceCheckItem[]) =>
    list.map((each) => (
      <ListRow
        key={each.id}
        name={each.title}
        details={each.currentState}
        badge={<StateBadge tone={toneOf(each.status)}>{wordOf(each.status)}</StateBadge>}
        selected={each === item}
        onClick={() => open(each.id)}
      />
    ));
  return (
    <Records
      label="Checks"
      filters={
        <>
          <SearchBox value={search} placeholder="Search checks" onChange={setSearch} />
          <Select
            aria-label="Domain"
            data={domains.map((summary) => ({ value: summary.domain, label: summary.title }))}
            value={domain}
            allowDeselect={false}
            onChange={(chosen) => chosen && onDomain(chosen as OperationalDomain)}
          />
        </>
      }
      list={
        <>
          {waiting.length > 0 && <Group name="Needs you" count={waiting.length} />}
          {rows(waiting)}
          {healthy.length > 0 && <Group name="Healthy" count={healthy.length} />}
          {rows(healthy)}
          {!shown.length && <EmptyText>No check matches this search.</EmptyText>}
        </>
      }
      onBack={isNarrow && item ? () => open(undefined) : undefined}
      detail={item && <CheckDetail item={item} />}
    />
  );
}

const CheckDetail = ({ item }: { item: GovernanceCheckItem }) => (
  <>
    <PageTitle
      section
      title={item.title}
      badge={<StateBadge tone={toneOf(item.status)}>{wordOf(item.status)}</StateBadge>}
      line={`${item.id} · ${item.component}`}
    />
    <p>{item.currentState}</p>
    <p>{item.reason}</p>
    <Facts
      items={[
        ["Severity", item.severity],
        ["Blocks production", item.blocksProduction ? "Yes" : "No"],
        ["Checked", time12(item.lastCheckedAt)],
        ["Next step", item.recommendedAction],
      ]}
    />
    {item.details && <Json value={item.details} />}
    {fixedChecks.has(item.id) && (
      <p>This check is a statement: nothing is measured for it, and it is always healthy.</p>
    )}
  </>
);
