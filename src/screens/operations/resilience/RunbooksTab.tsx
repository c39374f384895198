/*
 * Lists the recovery runbooks, narrowed by scenario, and shows the steps of the chosen one. The
 * chips are made from the runbooks at hand, so a scenario without a runbook gets no chip. The
 * chosen scenario is the sole state here and starts afresh when the tab is opened again; the list
 * and its selection are left to WorkList.
 */
import { useState } from "react";
import type { ResilienceRunbook } from "../../../engines/operations/index.ts";
import { sumOf } from "../../../shared/money.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { wordOf } from "../tones.ts";
import { WorkList } from "../WorkList.tsx";

/**
 * Sits among the scenario values as a chip of its own, so no scenario may bear this name.
 */
const everything = "ALL";
/**
 * The time in the list is the sum of the steps, not a figure of the runbook: steps of 10, 15 and 5
 * minutes show "30 min".
 */
const minutesOf = ({ steps }: ResilienceRunbook) => sumOf(steps, (step) => step.estimatedDurationMinutes);

export function RunbooksTab({ runbooks }: { runbooks: readonly ResilienceRunbook[] }) {
  const [scenario, setScenario] = useState<string>(everything);
  // Taken from all runbooks and not from the filtered ones; otherwise choosing one scenario would
  // remove the other chips. The Set drops repeats and keeps the order of first appearance.
  const scenarios = [...new Set(runbooks.map((each) => each.scenario))];
  return (
    <WorkList
      label="Runbooks"
      groups={[["", runbooks.filter((each) => scenario === everything || each.scenario === scenario)]]}
      keyOf={({ id }) => id}
      filters={
        <Chips
          items={[everything, ...scenarios].map((value) => ({ value, label: wordOf(value) }))}
          value={scenario}
          onChange={setScenario}
          label="Scenario"
        />
      }
      row={(each) => ({ name: each.title, details: each.code, time: `${minutesOf(each)} min` })}
      detail={(runbook) => <RunbookDetail runbook={runbook} />}
      empty="There is no runbook for this."
    />
  );
}

/**
 * The steps are keyed by title, so two steps of one runbook must not share one.
 */
const RunbookDetail = ({ runbook }: { runbook: ResilienceRunbook }) => (
  <>
    <PageTitle
      section
      title={runbook.title}
      badge={<StateBadge>{runbook.code}</StateBadge>}
      line={wordOf(runbook.tier)}
    />
    <Details
      items={[
        ["You need", runbook.prerequisites.join(" · ")],
        ["Who is told", runbook.communicationProtocol],
      ]}
    />
    <DataTable
      label="Steps"
      rows={runbook.steps}
      keyOf={({ title }) => title}
      columns={[
        { key: "step", label: "Step", phone: "name", cell: ({ title }) => title },
        { key: "who", label: "Who", tight: true, cell: ({ responsibleRole }) => wordOf(responsibleRole) },
        {
          key: "minutes",
          label: "Minutes",
          number: true,
          phone: "amount",
          // These are the same minutes that minutesOf adds up, so the column matches the time in
          // the list.
          cell: ({ estimatedDurationMinutes }) => estimatedDurationMinutes,
        },
      ]}
    />
  </>
);
