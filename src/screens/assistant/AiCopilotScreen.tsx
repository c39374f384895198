/** A chat with the shop's own figures: what was asked, what the books answer, and where that stands. */
import { ActionIcon, Select } from "@mantine/core";
import { ChevronRight, SendHorizontal, ShieldCheck, Trash2 } from "lucide-react";
import { useCallback, useDeferredValue, useEffect, useMemo, useRef, useState } from "react";
import {
  type AiActionProposal,
  type AiActionResult,
  type AiRequestContext,
  ASSISTANT_UPDATED_EVENT,
  executeAiAction,
  getAIAuditLogs,
} from "../../engines/assistant/index.ts";
import { BRANCHES_UPDATED_EVENT, branchEngine } from "../../engines/branches/index.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { PageTools } from "../../ui/kit/layers/PageTools.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { Answer } from "./Answer.tsx";
import styles from "./Assistant.module.css";
import { AuditTrail } from "./AuditTrail.tsx";
import { goTo } from "./goTo.ts";
import { Insights } from "./Insights.tsx";
import { Review } from "./Review.tsx";
import { useCopilot } from "./useCopilot.ts";

const quickQuestions = [
  ["Today's Sales", "What was today's sales revenue?"],
  ["Top Selling Items", "Which products are selling fastest this month?"],
  ["Pending Receivables", "Which customers owe the most?"],
  ["Business Health", "How is my business health score?"],
  ["Low Stock Alert", "Which products are low in stock?"],
  ["Sales Forecast", "What is the 30-day sales forecast?"],
] as const;

const onlyPrepared =
  "Reminders and tasks are only prepared here. Nothing is sent until you send it, and no task list is kept.";

type Tab = "chat" | "insights" | "audit";
const allBranches = "ALL_BRANCHES";

export default function AiCopilotScreen({ businessId, shop, actor, openView }: ViewProps<"ai-assistant">) {
  const isNarrow = useNarrow();
  const [tab, setTab] = useState<Tab>("chat");
  const shownTab = useDeferredValue(tab);
  const [branch, setBranch] = useState(allBranches);
  const [text, setText] = useState("");
  const [proposal, review] = useState<AiActionProposal>();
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
  const entries = useStore(() => getAIAuditLogs(businessId), ASSISTANT_UPDATED_EVENT);
  const branches = useStore(() => branchEngine.listBranches(businessId), BRANCHES_UPDATED_EVENT);

  const send = (question: string) => {
    if (isBusy || !question.trim()) return;
    setText("");
    void ask(question, branch === allBranches ? undefined : branch);
  };
  const done = useCallback(
    (result: AiActionResult) => {
      review(undefined);
      goTo(result, openView);
    },
    [openView],
  );
  const act = (chosen: AiActionProposal) => {
    if (chosen.confirmationRequired) return review(chosen);
    const { status, executionResult } = executeAiAction(chosen, asker, true);
    if (status === "EXECUTED" && executionResult) done(executionResult);
  };

  const log = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every new message is brought into sight
  useEffect(() => showNewest(log.current, isBusy), [messages, isBusy, shownTab]);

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
        <section className={styles.chat}>
          <div ref={log} className={styles.messages} role="log">
            {messages.map((message, at) => (
              <Answer
                key={`${message.id} ${at}`}
                message={message}
                isNewest={at === messages.length - 1}
                onAsk={send}
                onAct={act}
              />
            ))}
            {isBusy && (
              <p className={styles.busy} role="status">
                <i aria-hidden /> Extracting authoritative data from business engines...
              </p>
            )}
            {isNarrow && <p className={styles.caption}>{onlyPrepared}</p>}
          </div>
          {isNarrow && (
            <Chips
              label="Quick Ask:"
              items={quickQuestions.map(([label, value]) => ({ value, label }))}
              value=""
              onChange={send}
            />
          )}
          <form
            className={styles.ask}
            onSubmit={(event) => {
              event.preventDefault();
              send(text);
            }}
          >
            <input
              autoFocus={!isNarrow}
              value={text}
              enterKeyHint="send"
              autoComplete="off"
              maxLength={500}
              aria-label="Question"
              placeholder="Ask about sales, profits, stock, receivables, or draft messages... (English / हिंदी)"
              onChange={(event) => setText(event.currentTarget.value)}
            />
            <button type="submit" aria-label="Send" disabled={isBusy || !text.trim()}>
              <SendHorizontal size={20} aria-hidden />
            </button>
          </form>
        </section>
      )}
      {shownTab === "chat" && !isNarrow && (
        <aside className={styles.side}>
          <PageTitle
            section
            title="Tolvenu AI Copilot"
            badge={
              <>
                {isDemonstrationBusiness(businessId) && <StateBadge>Phase 21</StateBadge>}{" "}
                <StateBadge tone="green">
                  <ShieldCheck size={12} aria-hidden /> Authoritative
                </StateBadge>
              </>
            }
            line={`${shop.businessName} • Multi-Tenant & Branch Scoped`}
          />
          <h3>Quick Ask:</h3>
          {quickQuestions.map(([name, question]) => (
            <button key={name} type="button" className={styles.quick} disabled={isBusy} onClick={() => send(question)}>
              <span>
                <b>{name}</b>
                {question}
              </span>
              <ChevronRight size={18} aria-hidden />
            </button>
          ))}
          <div className={styles.foot}>
            <p>{onlyPrepared}</p>
            <p>
              🔒 Zero financial hallucinations •{" "}
              {isDemonstrationBusiness(businessId)
                ? "All figures cross-verified with Phase 13A/13B"
                : "Har figure isi dukan ki books se"}
            </p>
            <p>
              Rate Limit: {limits.requestsThisMinute}/{limits.maxRequestsPerMinute} req/min
            </p>
          </div>
        </aside>
      )}
      {proposal && <Review proposal={proposal} asker={asker} onClose={() => review(undefined)} onDone={done} />}
    </div>
  );
}

/** Down to the end, but never past the last question: a long answer begins with its figures. */
function showNewest(log: HTMLElement | null, isBusy: boolean): void {
  const questions = log?.querySelectorAll<HTMLElement>("[data-question]");
  const last = questions?.[questions.length - 1];
  const top = last ? last.offsetTop - log!.offsetTop - 16 : 0;
  log?.scrollTo?.({ top, behavior: isBusy ? "instant" : "smooth" });
}
