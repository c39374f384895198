/** A chat with the shop's own figures: what was asked, what the books answer, and where that stands. */
import { ActionIcon, Select } from "@mantine/core";
import { Trash2 } from "lucide-react";
import { useCallback, useDeferredValue, useMemo, useState } from "react";
import {
  type AiActionProposal,
  type AiActionResult,
  type AiRequestContext,
  ASSISTANT_UPDATED_EVENT,
  executeAiAction,
  getAIAuditLogs,
  reminderNow,
} from "../../engines/assistant/index.ts";
import { BRANCHES_UPDATED_EVENT, branchEngine } from "../../engines/branches/index.ts";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { PageTools } from "../../ui/kit/layers/PageTools.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { Aside } from "./Aside.tsx";
import styles from "./Assistant.module.css";
import { AuditTrail } from "./AuditTrail.tsx";
import { Chat } from "./Chat.tsx";
import { goTo } from "./goTo.ts";
import { Insights } from "./Insights.tsx";
import { Review } from "./Review.tsx";
import { useCopilot } from "./useCopilot.ts";

type Tab = "chat" | "insights" | "audit";
/**
 * Stands for "no single branch" in the select, and is turned into undefined before a question is
 * asked.
 */
const allBranches = "ALL_BRANCHES";

/**
 * Keeps what the tabs share: the typed text, the branch, and the proposal under review. Since the
 * text lives here and not in the chat, it survives a change of tab. A question goes through send
 * to useCopilot; a proposed action goes through act, which either runs it or opens the review, and
 * both ways end in done.
 */
export default function AiCopilotScreen({ businessId, shop, actor, openView }: ViewProps<"ai-assistant">) {
  const isNarrow = useNarrow();
  const [tab, setTab] = useState<Tab>("chat");
  // The tab strip marks the new tab at once, while the heavier body below may follow a moment
  // later.
  const shownTab = useDeferredValue(tab);
  const [branch, setBranch] = useState(allBranches);
  const [text, setText] = useState("");
  // The dialog is open exactly while a proposal is held; review(undefined) closes it.
  const [proposal, review] = useState<AiActionProposal>();
  const toast = useToast(4000, "assistant");
  // Memoized so that typing, which redraws this screen on every key, doesn't hand a new object to
  // the hook and the children each time.
  const asker = useMemo(
    (): AiRequestContext => ({
      businessId,
      userId: actor.id,
      userRole: actor.isAdmin ? actor.role : actor.roleCode,
      permissions: [],
    }),
    [businessId, actor],
  );
  const { messages, limits, isBusy, ask, clear } = useCopilot(asker);
  // Read again when the assistant announces a change, which keeps the count in the tab's label
  // current.
  const entries = useStore(() => getAIAuditLogs(businessId), ASSISTANT_UPDATED_EVENT);
  const branches = useStore(() => branchEngine.listBranches(businessId), BRANCHES_UPDATED_EVENT);

  const send = (question: string) => {
    // Returns before the field is emptied, so a question sent while another is being answered
    // stays there to be sent later.
    if (isBusy || !question.trim()) return;
    setText("");
    void ask(question, branch === allBranches ? undefined : branch);
  };
  // Closes the review first, then goes where the result leads. The direct path in act and the
  // review dialog both finish here.
  const done = useCallback(
    (result: AiActionResult) => {
      review(undefined);
      goTo(result, businessId, openView);
    },
    [businessId, openView],
  );
  // Actions that need consent are only put up for review here; the others run at once.
  const act = (chosen: AiActionProposal) => {
    if (chosen.confirmationRequired) {
      // The proposal may come from an old answer, so it is rebuilt from today's books. If 90 was
      // owed then and 30 was added since, the review shows 120. Once all is paid nothing comes
      // back: a toast says so, and the empty value keeps the dialog shut.
      const present = reminderNow(chosen, asker, shop.businessName);
      if (!present) toast.info(`${chosen.parameters.customerName} owes nothing any more.`);
      return review(present);
    }
    const { status, executionResult } = executeAiAction(chosen, asker, true);
    // Any other status, or a run without a result, leads nowhere and leaves the operator in the
    // chat.
    if (status === "EXECUTED" && executionResult) done(executionResult);
  };

  const tabs = (
    <Tabs<Tab>
      label="Assistant"
      items={[
        { value: "chat", label: "Copilot Chat" },
        { value: "insights", label: "Business Insights" },
        { value: "audit", label: `Audit Trail (${entries.length})` },
      ]}
      value={tab}
      onChange={setTab}
    />
  );
  const branchSelect = (
    <Select
      aria-label="Branch"
      className={styles.branch}
      allowDeselect={false}
      value={branch}
      onChange={(chosen) => setBranch(chosen ?? allBranches)}
      data={[
        { value: allBranches, label: "All Branches (Consolidated)" },
        ...branches.map(({ branchId, name, city }) => ({ value: branchId, label: `${name} (${city})` })),
      ]}
    />
  );

  // On a narrow screen the tabs move from the page tools into the page, the branch select appears
  // only when there is more than one branch, and the aside is left out. The clear button follows
  // the tab just tapped, the body the deferred one. Passing undefined for data-chat removes the
  // attribute, where false would be written out as text.
  return (
    <div className={styles.page} data-chat={shownTab === "chat" || undefined}>
      <PageTools>
        {!isNarrow && tabs}
        {!isNarrow && branchSelect}
        {tab === "chat" && (
          <ActionIcon
            variant="subtle"
            color="gray"
            aria-label="Clear Conversation History"
            title="Clear Conversation History"
            disabled={isBusy}
            onClick={clear}
          >
            <Trash2 size={18} aria-hidden />
          </ActionIcon>
        )}
      </PageTools>
      {isNarrow && tabs}
      {isNarrow && branches.length > 1 && branchSelect}
      {shownTab === "insights" && <Insights asker={asker} />}
      {shownTab === "audit" && <AuditTrail businessId={businessId} entries={entries} />}
      {shownTab === "chat" && (
        <Chat messages={messages} isBusy={isBusy} text={text} onType={setText} onSend={send} onAct={act} />
      )}
      {shownTab === "chat" && !isNarrow && (
        <Aside businessId={businessId} shopName={shop.businessName} limits={limits} isBusy={isBusy} onAsk={send} />
      )}
      {proposal && <Review proposal={proposal} asker={asker} onClose={() => review(undefined)} onDone={done} />}
    </div>
  );
}
