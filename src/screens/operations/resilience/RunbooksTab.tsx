import { useState } from "react";
import type { ResilienceRunbook } from "../../../engines/operations/index.ts";
import { sumOf } from "../../../shared/money.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { Facts, Records } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { wordOf } from "../tones.ts";

const everything = "ALL";
const minutesOf = ({ steps }: ResilienceRunbook) => sumOf(steps, (step) => step.estimatedDurationMinutes);

export function RunbooksTab({ runbooks }: { runbooks: readonly ResilienceRunbook[] }) {
  const isNarrow = useNarrow();
  const [openId, open] = useState(isNarrow ? undefined : "runbook_corrupt_01");
  const [scenario, setScenario] = useState<string>(everything);
  const shown = runbooks.filter((each) => scenario === everything || each.scenario === scenario);
  const runbook = shown.find(({ id }) => id === openId) ?? (isNarrow ? undefined : shown[0]);
  return (
    <Records
      label="Runbooks"
      filters={
        <Chips
          items={[
            { value: everything, label: "ALL" },
            ...[...new Set(runbooks.map((each) => each.scenario))].map((value) => ({ value, label: wordOf(value) })),
          ]}
          value={scenario}
          onChange={setScenario}
          label="Scenario"
        />
      }
      list={shown.map((each) => (
        <ListRow
          key={each.id}
          name={each.title}
          details={each.code}
          time={`${minutesOf(each)} min`}
          selected={each === runbook}
          onClick={() => open(each.id)}
        />
      ))}
      onBack={isNarrow && runbook ? () => open(undefined) : undefined}
      detail={
        runbook && (
          <>
            <PageTitle
              section
              title={runbook.title}
              badge={<StateBadge>{runbook.code}</StateBadge>}
              line={wordOf(runbook.tier)}
            />
            <Facts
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
                  cell: ({ estimatedDurationMinutes }) => estimatedDurationMinutes,
                },
              ]}
            />
          </>
        )
      }
    />
  );
}
