import { Button, NativeSelect, Textarea, TextInput } from "@mantine/core";
import { FilePlus2, Pause, Pencil, Play, Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import {
  EXPENSES_UPDATED_EVENT,
  type ExpenseActor,
  type ExpenseFrequency,
  type ExpensePaymentMethod,
  expenseEngine,
  type RecurringExpense,
  type RecurringSweepResult,
} from "../../../engines/expenses/index.ts";
import { dmy, time12, todayKey } from "../../../shared/days.ts";
import { isDemonstrationBusiness } from "../../../shared/demonstration.ts";
import { formatInr, groupIndian, parseAmount } from "../../../shared/money.ts";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useBusinessDay, useEntryDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow, RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import styles from "./Expenses.module.css";
import { choicesWith } from "./voucherForm.ts";

interface RecurringExpensesModalProps {
  isOpen: boolean;
  onClose(): void;
  businessId: string;
  actor: ExpenseActor;
  onDraftGenerated?(draftId: string): void;
}

type ModalProps = Omit<RecurringExpensesModalProps, "isOpen">;
type Tab = "SCHEDULES" | "OCCURRENCES" | "RUNNER";

export const RecurringExpensesModal = ({ isOpen, ...props }: RecurringExpensesModalProps) =>
  isOpen ? <Schedules {...props} /> : null;

function Schedules(props: ModalProps) {
  const { businessId } = props;
  const schedules = useStore(() => expenseEngine.listRecurringExpenses(businessId), EXPENSES_UPDATED_EVENT);
  const occurrences = useStore(() => expenseEngine.listRecurringOccurrences(businessId), EXPENSES_UPDATED_EVENT);
  const [tab, showTab] = useState<Tab>("SCHEDULES");
  const [done, setDone] = useState("");
  const { save, error, clearError } = useSaving();
  /** Runs a deed; what it answers is said above the list, and a refusal above the foot. */
  const act = (deed: () => { text?: string } | { error: string }) => {
    setDone("");
    void save(() => {
      const answer = deed();
      if ("error" in answer) return answer.error;
      setDone(answer.text ?? "");
      return undefined;
    });
  };

  return (
    <Dialog
      title="Recurring Expense Schedules"
      subtitle={
        isDemonstrationBusiness(businessId)
          ? "Phase 9C-2 automated recurring drafts engine with duplicate protection & idempotency"
          : "Kiraya, bijli, salary: due hone par ek tap se draft banta hai"
      }
      width={760}
      error={error}
      onClose={props.onClose}
      leaveLabel="Done"
    >
      <div className={styles.block}>
        <Tabs<Tab>
          label="Recurring expenses"
          value={tab}
          onChange={(next) => {
            clearError();
            showTab(next);
          }}
          items={[
            { value: "SCHEDULES", label: `Schedules (${schedules.length})` },
            { value: "OCCURRENCES", label: `Occurrences History (${occurrences.length})` },
            { value: "RUNNER", label: "Scheduler Sweeper" },
          ]}
        />
        {done && (
          <p role="status" className={styles.done}>
            {done}
          </p>
        )}
        {tab === "SCHEDULES" && <ScheduleList {...props} schedules={schedules} act={act} />}
        {tab === "OCCURRENCES" && <History {...props} occurrences={occurrences} />}
        {tab === "RUNNER" && <Sweeper {...props} act={act} />}
      </div>
    </Dialog>
  );
}

type Act = (deed: () => { text?: string } | { error: string }) => void;

function ScheduleList({
  businessId,
  actor,
  schedules,
  act,
  onDraftGenerated,
}: ModalProps & { schedules: readonly RecurringExpense[]; act: Act }) {
  const [edited, setEdited] = useState<"new" | RecurringExpense>();
  const [deleted, setDeleted] = useState<RecurringExpense>();

  const generate = ({ id, nextDueDate }: RecurringExpense) => {
    const result = expenseEngine.generateRecurringOccurrence({
      businessId,
      recurringExpenseId: id,
      occurrenceDate: nextDueDate,
      generationSource: "MANUAL_TRIGGER",
      actorUserId: actor.userId,
      actorUserName: actor.userName,
      actorRole: actor.role,
    });
    if (!result.success) return { error: result.error || "Failed to generate recurring draft" };
    if (result.isDuplicateBlocked) {
      const number = result.occurrence?.expenseNumber || "generated";
      return { text: `Draft for due date ${nextDueDate} already exists (${number}). Duplicate prevented.` };
    }
    const { draft, recurringConfig } = result;
    onDraftGenerated?.(draft!.id);
    const made = `Successfully generated draft ${draft!.expenseNumber} for ₹${groupIndian(draft!.grandTotal)}.`;
    return { text: `${made} Next due date advanced to ${recurringConfig!.nextDueDate}.` };
  };
  const toggle = ({ id, isActive }: RecurringExpense) => {
    // The second tap would undo the first.
    restSpot();
    const answer = expenseEngine.setRecurringExpenseActive(businessId, id, actor, !isActive);
    return answer.success ? { text: "" } : { error: answer.error || "Failed to toggle status" };
  };
  const remove = ({ id, title }: RecurringExpense) => {
    const answer = expenseEngine.deleteRecurringExpense(businessId, id, actor);
    return answer.success
      ? { text: `Deleted schedule "${title}".` }
      : { error: answer.error || "Failed to delete schedule" };
  };

  return (
    <>
      <div className={styles.file}>
        <span>
          <b>Recurring Schedule Master</b>
          <p className={styles.hint}>
            Automate draft generation for rent, utility bills, subscriptions, and periodic retainers.
          </p>
        </span>
        <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setEdited("new")}>
          New Schedule
        </Button>
      </div>
      <section>
        <h3>Active Recurring Overheads ({schedules.length})</h3>
        {schedules.length === 0 && <EmptyText>No recurring expenses configured yet.</EmptyText>}
        {schedules.map((schedule) => {
          const isRunning = schedule.isActive && schedule.status === "ACTIVE";
          const { title, nextDueDate, lastGeneratedOccurrenceDate, generationCount } = schedule;
          return (
            <div key={schedule.id} data-dim={!isRunning || undefined}>
              <ListRow
                name={title}
                beside={schedule.frequency}
                details={[
                  `Next Due: ${dmy(nextDueDate)}`,
                  `Category: ${schedule.categoryName}`,
                  lastGeneratedOccurrenceDate && `Last Run: ${dmy(lastGeneratedOccurrenceDate)}`,
                  generationCount > 0 && `Count: ${generationCount}`,
                ]
                  .filter(Boolean)
                  .join(" • ")}
                wrapsDetails
                badge={schedule.status === "COMPLETED" && <StateBadge>COMPLETED</StateBadge>}
                amount={formatInr(schedule.grossAmount ?? schedule.estimatedAmount, "paise")}
                tools={
                  <>
                    {isRunning && (
                      <IconTool
                        label="Generate due draft now"
                        of={title}
                        icon={FilePlus2}
                        onClick={() => act(() => generate(schedule))}
                      />
                    )}
                    <IconTool
                      label={schedule.isActive ? "Pause Schedule" : "Activate Schedule"}
                      of={title}
                      icon={isRunning ? Pause : Play}
                      onClick={() => act(() => toggle(schedule))}
                    />
                    <IconTool label="Edit schedule" of={title} icon={Pencil} onClick={() => setEdited(schedule)} />
                    <IconTool label="Delete schedule" of={title} icon={Trash2} onClick={() => setDeleted(schedule)} />
                  </>
                }
              />
            </div>
          );
        })}
      </section>
      {edited && (
        <ScheduleForm
          businessId={businessId}
          actor={actor}
          schedule={edited === "new" ? undefined : edited}
          onSaved={(text) => act(() => ({ text }))}
          onClose={() => setEdited(undefined)}
        />
      )}
      {deleted && (
        <Confirm
          title="Delete schedule"
          message={`Are you sure you want to permanently delete schedule "${deleted.title}"?`}
          confirmLabel="Delete"
          danger
          onConfirm={() => {
            act(() => remove(deleted));
            setDeleted(undefined);
          }}
          onCancel={() => setDeleted(undefined)}
        />
      )}
    </>
  );
}

const frequencies = [
  { value: "WEEKLY", label: "Weekly (every 7 days)" },
  { value: "MONTHLY", label: "Monthly (calendar month end safe)" },
  { value: "QUARTERLY", label: "Quarterly (every 3 months)" },
  { value: "YEARLY", label: "Yearly (every 12 months)" },
];
const slabs = [
  { value: "0", label: "0% (Nil / Exempt)" },
  ...[5, 12, 18, 28].map((rate) => ({ value: String(rate), label: `${rate}% GST` })),
];
const methods = [
  { value: "BANK_TRANSFER", label: "Bank Transfer (NEFT/RTGS)" },
  { value: "UPI", label: "UPI / QR" },
  { value: "CARD", label: "Debit / Credit Card" },
  { value: "CASH", label: "Cash / Petty Cash" },
  { value: "CREDIT", label: "Vendor Credit / Payable" },
];

interface ScheduleFormProps {
  businessId: string;
  actor: ExpenseActor;
  schedule?: RecurringExpense | undefined;
  onSaved(text: string): void;
  onClose(): void;
}

function ScheduleForm({ businessId, actor, schedule, onSaved, onClose }: ScheduleFormProps) {
  const categories = choicesWith(schedule, expenseEngine.listExpenseCategories(businessId));
  const form = useForm(
    {
      title: schedule?.title ?? "",
      categoryId: schedule?.categoryId ?? categories[0]?.id ?? "",
      grossAmount: String(schedule?.grossAmount ?? schedule?.estimatedAmount ?? schedule?.amount ?? 1000),
      frequency: schedule?.frequency ?? ("MONTHLY" as ExpenseFrequency),
      taxRate: String(schedule?.taxRate ?? 0),
      paymentMethod: schedule?.paymentMethod ?? ("BANK_TRANSFER" as ExpensePaymentMethod),
      startDate: schedule?.startDate ?? todayKey(),
      nextDueDate: schedule?.nextDueDate ?? todayKey(),
      endDate: schedule?.endDate ?? "",
      notes: schedule?.notes ?? "",
    },
    (typed) => ({
      title: !typed.title.trim() && "Schedule ka naam likhein.",
      startDate: !typed.startDate && "Date chunein.",
      nextDueDate: !typed.nextDueDate && "Date chunein.",
    }),
  );
  useEntryDay(form.values.startDate, (startDate) => form.set({ startDate }), !schedule);
  useEntryDay(form.values.nextDueDate, (nextDueDate) => form.set({ nextDueDate }), !schedule);

  const save = (typed: typeof form.values) => {
    const amount = parseAmount(typed.grossAmount);
    const fields = {
      ...typed,
      grossAmount: amount,
      estimatedAmount: amount,
      amount,
      taxRate: parseAmount(typed.taxRate),
    };
    const answer = schedule
      ? expenseEngine.updateRecurringExpense(businessId, schedule.id, actor, fields)
      : expenseEngine.createRecurringExpense(businessId, actor, fields);
    if (answer.success) {
      onSaved(`Recurring schedule "${typed.title}" ${schedule ? "updated" : "configured"} successfully.`);
    }
    return answer;
  };

  return (
    <FormDialog
      title={schedule ? "Edit Recurring Schedule" : "New Recurring Schedule"}
      form={form}
      saveLabel={schedule ? "Save Changes" : "Save Schedule"}
      columns={2}
      onSave={save}
      onClose={onClose}
    >
      <TextInput
        data-wide
        data-autofocus
        label="Schedule Title"
        required
        placeholder="e.g., Office Rent - Connaught Place"
        {...form.field("title")}
      />
      <NativeSelect
        label="Category"
        required
        data={categories.map(({ id, name }) => ({ value: id, label: name }))}
        {...form.field("categoryId")}
      />
      <NativeSelect label="Frequency" required data={frequencies} {...form.field("frequency")} />
      <MoneyField label="Gross Amount (₹)" required {...form.field("grossAmount")} />
      <NativeSelect label="GST Rate (%)" data={slabs} {...form.field("taxRate")} />
      <NativeSelect label="Payment Method" data={methods} {...form.field("paymentMethod")} />
      <DayField
        label="Start Date"
        required
        {...form.field("startDate")}
        // Nothing can fall due before the schedule begins.
        onChange={(startDate) =>
          form.set({ startDate, ...(startDate > form.values.nextDueDate && { nextDueDate: startDate }) })
        }
      />
      <DayField label="Next Due Date" required {...form.field("nextDueDate")} />
      <DayField label="End Date (Optional)" clearable {...form.field("endDate")} />
      <Textarea
        data-wide
        label="Notes & Internal Memo"
        rows={2}
        placeholder="e.g., Billing cycle on 1st of every month..."
        {...form.field("notes")}
      />
    </FormDialog>
  );
}

const occurrenceTones: Readonly<Record<string, BadgeTone>> = { GENERATED: "green", FAILED: "red" };

function History({
  occurrences,
  onDraftGenerated,
  onClose,
}: ModalProps & { occurrences: ReturnType<typeof expenseEngine.listRecurringOccurrences> }) {
  if (occurrences.length === 0) return <EmptyText>No recurring draft occurrences generated yet.</EmptyText>;
  return (
    <section>
      <h3>Recurring Occurrence Ledger</h3>
      {occurrences.map((occurrence) => {
        const { expenseDraftId, expenseNumber, generationSource, generatedAt, errorMessage, status } = occurrence;
        return (
          <ListRow
            key={occurrence.id}
            name={occurrence.templateName}
            details={[
              dmy(occurrence.occurrenceDate),
              expenseNumber && `Draft: ${expenseNumber}`,
              `Source: ${generationSource}`,
              generatedAt && `At: ${time12(generatedAt)}`,
              errorMessage && `Error: ${errorMessage}`,
            ]
              .filter(Boolean)
              .join(" • ")}
            wrapsDetails
            badge={<StateBadge tone={occurrenceTones[status] ?? "gray"}>{status}</StateBadge>}
            amount={formatInr(occurrence.amount, "paise")}
            tools={
              expenseDraftId &&
              onDraftGenerated && (
                <RowTool
                  label="View Draft"
                  hint="View Draft"
                  onClick={() => {
                    onDraftGenerated(expenseDraftId);
                    onClose();
                  }}
                />
              )
            }
          />
        );
      })}
    </section>
  );
}

function Sweeper({ businessId, actor, act }: ModalProps & { act: Act }) {
  const { selected: asOfDate, select: setAsOfDate } = useBusinessDay();
  const [report, setReport] = useState<RecurringSweepResult>();
  const run = () => {
    const sweep = expenseEngine.runRecurringExpenseSweeper(businessId, asOfDate || undefined, actor);
    setReport(sweep);
    const { generatedDrafts, skippedOrUpToDate } = sweep;
    return {
      text: `Sweeper completed: ${generatedDrafts} draft(s) created, ${skippedOrUpToDate} schedule(s) up to date.`,
    };
  };
  return (
    <section className={styles.block}>
      <span>
        <b>Simulate Automated Scheduler Sweeper</b>
        <p className={styles.hint}>
          Evaluate all active schedules up to a specified "As Of Date" and generate all due drafts with automated
          calendar advancing.
        </p>
      </span>
      <DayField label="Evaluate As Of Date" value={asOfDate} onChange={setAsOfDate} />
      <Button onClick={() => act(run)}>Run Automated Sweeper</Button>
      {report && (
        <section className={styles.block}>
          <header className={styles.file}>
            <h3>Sweeper Execution Report</h3> <span className={styles.hint}>{time12(report.timestamp)}</span>
          </header>
          <StatStrip label="Sweeper Execution Report">
            <StatCard label="Evaluated" value={report.processedTemplates} />
            <StatCard label="Drafts Created" value={report.generatedDrafts} />
            <StatCard label="Up to Date" value={report.skippedOrUpToDate} />
            <StatCard
              label="Errors"
              value={report.failedOccurrences}
              tone={report.failedOccurrences > 0 ? "due" : "plain"}
            />
          </StatStrip>
          {report.generatedDraftIds.length > 0 && (
            <p className={styles.hint}>Generated Drafts: {report.generatedDraftIds.join(", ")}</p>
          )}
          <Refusal>{report.errors.map(({ title, error }) => `${title}: ${error}`).join("\n")}</Refusal>
        </section>
      )}
    </section>
  );
}
