/*
 * Shows the checks of one domain, with those that aren't healthy in the first group. The parent
 * owns the chosen domain: the select reports a choice through `onDomain`, and it comes back as the
 * `domain` prop. The search text lives here, so it stays in force when the domain changes while
 * the tab is open.
 */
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
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Json } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { toneOf, wordOf } from "../tones.ts";
import { says, WorkList } from "../WorkList.tsx";

interface ChecksTabProps {
  domains: readonly DomainSummary[];
  /**
   * Matched against the summaries to find the checks, and also the value shown in the select.
   */
  domain: OperationalDomain;
  /**
   * Called only with a real choice. The select's handler can be given null, and the guard there
   * drops it.
   */
  onDomain(domain: OperationalDomain): void;
}

/** The checks of one domain: what asks for somebody first. */
export function ChecksTab({ domains, domain, onDomain }: ChecksTabProps) {
  const [search, setSearch] = useState("");
  // If no summary carries the chosen domain, the list is empty and the tab shows its empty text
  // instead of failing.
  const items = domains.find((summary) => summary.domain === domain)?.items ?? [];
  // Looks in id, title, component and current state. The reason and the next step appear in the
  // detail but aren't searched. Grouping comes after this, and any status other than "HEALTHY"
  // counts as needing somebody.
  const shown = items.filter((item) => says(search, item.id, item.title, item.component, item.currentState));
  return (
    <WorkList
      label="Checks"
      groups={[
        ["Needs you", shown.filter(({ status }) => status !== "HEALTHY")],
        ["Healthy", shown.filter(({ status }) => status === "HEALTHY")],
      ]}
      keyOf={({ id }) => id}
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
      row={({ title, currentState, status }) => ({
        name: title,
        details: currentState,
        badge: <StateBadge tone={toneOf(status)}>{wordOf(status)}</StateBadge>,
      })}
      detail={(item) => <CheckDetail item={item} />}
      empty="No check matches this search."
    />
  );
}

/**
 * Raw details appear only when the check has them. The closing notice depends on the check's id
 * being in the engine's `fixedChecks`, not on anything in the item, so a check that starts to be
 * measured must leave that set for the notice to go.
 */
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
    <Details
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
