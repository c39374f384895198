/*
 * Sorts governance actions into those still pending and all others, shows the chosen one and
 * offers the steps its status allows. A pending action can be acknowledged, resolved or dismissed;
 * an acknowledged one can still be resolved or dismissed; after that no buttons are left. Each of
 * these steps is an engine call run through the `act` passed in by the parent.
 */
import { Button } from "@mantine/core";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import { OperationalGovernanceEngine as engine, type GovernanceActionItem } from "../../../engines/operations/index.ts";
import { isViewId, type ViewId } from "../../../shared/views.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { toneOf, wordOf } from "../tones.ts";
import type { Act } from "../useConsole.ts";
import { WorkList } from "../WorkList.tsx";

interface ActionsTabProps {
  actions: readonly GovernanceActionItem[];
  actor: PlatformActor;
  act: Act;
  /**
   * Without it the "Open screen" button is left out, so the tab also works where there is nowhere
   * to go.
   */
  onNavigate?: ((view: ViewId) => void) | undefined;
}

/**
 * Everything but the list is gathered in `steps` and passed on whole. An acknowledged action moves
 * to "Taken care of" but keeps its buttons, because grouping asks only for "PENDING" while
 * `isOpen` accepts both statuses.
 */
export const ActionsTab = ({ actions, ...steps }: ActionsTabProps) => (
  <WorkList
    label="Actions"
    groups={[
      ["Needs you", actions.filter(({ status }) => status === "PENDING")],
      ["Taken care of", actions.filter(({ status }) => status !== "PENDING")],
    ]}
    keyOf={({ actionId }) => actionId}
    row={({ title, source, createdAt, severity }) => ({
      name: title,
      details: source,
      time: rowTime(createdAt),
      badge: <StateBadge tone={toneOf(severity)}>{severity}</StateBadge>,
    })}
    detail={(action) => (
      <>
        <PageTitle
          section
          title={action.title}
          badge={<StateBadge tone={toneOf(action.status)}>{action.status}</StateBadge>}
          line={action.source}
        />
        <p>{action.reason}</p>
        <Details
          items={[
            ["Action", action.actionId],
            ["Domain", wordOf(action.category)],
            ["Needs", action.requiredPermission],
            ["Acknowledged by", action.acknowledgedBy ?? "–"],
          ]}
        />
        {action.notes && <p>{action.notes}</p>}
      </>
    )}
    actions={(action) => isOpen(action) && <Steps action={action} {...steps} />}
    empty="Nothing is left to do."
  />
);

/**
 * Declared below its use, which works because `ActionsTab` reads it while rendering, after the
 * module has loaded. This test decides whether the step buttons appear, so a new status that still
 * needs work belongs here.
 */
const isOpen = ({ status }: GovernanceActionItem) => status === "PENDING" || status === "ACKNOWLEDGED";

/**
 * Built from the tab's own props, so one added there is passed on and typed here as well.
 */
type StepsProps = Omit<ActionsTabProps, "actions"> & { action: GovernanceActionItem };

/**
 * One button stands out at a time. While the action is pending, that is "Acknowledge" and
 * "Resolve" is plain; once acknowledged, "Acknowledge" disappears and "Resolve" becomes the filled
 * one.
 */
function Steps({ action, actor, act, onNavigate }: StepsProps) {
  // `targetView` counts as a screen only after `isViewId` has accepted it, so an action pointing
  // to an unknown view gets no "Open screen" button.
  const { actionId: id, status, targetView } = action;
  // The steps send a fixed sentence as their note, since this screen has no field for typing one.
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
