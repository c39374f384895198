import { Button } from "@mantine/core";
import { useState } from "react";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import { OperationalGovernanceEngine as engine, type GovernanceActionItem } from "../../../engines/operations/index.ts";
import { isViewId, type ViewId } from "../../../shared/views.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { Facts, Group, Records } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { toneOf, wordOf } from "../tones.ts";
import type { Act } from "../useConsole.ts";

interface ActionsTabProps {
  actions: readonly GovernanceActionItem[];
  actor: PlatformActor;
  act: Act;
  onNavigate?: ((view: ViewId) => void) | undefined;
}

export function ActionsTab({ actions, actor, act, onNavigate }: ActionsTabProps) {
  const isNarrow = useNarrow();
  const [openId, open] = useState<string>();
  const waiting = actions.filter(({ status }) => status === "PENDING");
  const taken = actions.filter(({ status }) => status !== "PENDING");
  const action =
    actions.find(({ actionId }) => actionId === openId) ?? (isNarrow ? undefined : (waiting[0] ?? taken[0]));
  const rows = (list: readonly GovernanceActionItem[]) =>
    list.map((each) => (
      <ListRow
        key={each.actionId}
        name={each.title}
        details={each.source}
        time={rowTime(each.createdAt)}
        badge={<StateBadge tone={toneOf(each.severity)}>{each.severity}</StateBadge>}
        selected={each === action}
        onClick={() => open(each.actionId)}
      />
    ));
  return (
    <Records
      label="Actions"
      list={
        <>
          <Group name="Needs you" count={waiting.length} />
          {rows(waiting)}
          <Group name="Taken care of" count={taken.length} />
          {rows(taken)}
        </>
      }
      onBack={isNarrow && action ? () => open(undefined) : undefined}
      detail={
        action ? (
          <>
            <PageTitle
              section
              title={action.title}
              badge={<StateBadge tone={toneOf(action.status)}>{action.status}</StateBadge>}
              line={action.source}
            />
            <p>{action.reason}</p>
            <Facts
              items={[
                ["Action", action.actionId],
                ["Domain", wordOf(action.category)],
                ["Needs", action.requiredPermission],
                ["Acknowledged by", action.acknowledgedBy ?? "–"],
              ]}
            />
            {action.notes && <p>{action.notes}</p>}
          </>
        ) : (
          <EmptyText>Nothing is left to do.</EmptyText>
        )
      }
      actions={action && <Steps action={action} actor={actor} act={act} onNavigate={onNavigate} />}
    />
  );
}

type StepsProps = Omit<ActionsTabProps, "actions"> & { action: GovernanceActionItem };

function Steps({ action, actor, act, onNavigate }: StepsProps) {
  const { actionId: id, status, targetView } = action;
  if (status === "RESOLVED" || status === "DISMISSED") return null;
  const dismiss = () => act(() => engine.dismissAction(id, actor, "Action dismissed by administrator"));
  const resolve = () => act(() => engine.resolveAction(id, actor, "Governance requirement completed"));
  const acknowledge = () => act(() => engine.acknowledgeAction(id, actor, "Operator acknowledged governance item"));
  return (
    <>
      <Button variant="subtle" color="gray" onClick={() => void dismiss()}>
        Dismiss
      </Button>
      {onNavigate && isViewId(targetView) && (
        <Button variant="default" onClick={() => onNavigate(targetView)}>
          Open screen
        </Button>
      )}
      <Button variant={status === "PENDING" ? "default" : "filled"} onClick={() => void resolve()}>
        Resolve
      </Button>
      {status === "PENDING" && <Button onClick={() => void acknowledge()}>Acknowledge</Button>}
    </>
  );
}
