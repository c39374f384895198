/*
 * Shows the jobs of one stage with their filters, the details of the chosen job, and the steps to
 * retry or cancel it. Jobs and trail come from the parent's picture and are matched by job id, so
 * a job and its history belong to the same reading. Retrying goes straight to act, whereas
 * cancelling first stores the job and waits for a confirmation. What can be done depends on the
 * job's status, not on the tab it is shown in.
 */
import { Button, Select } from "@mantine/core";
import { RotateCcw } from "lucide-react";
import { useState } from "react";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import {
  type DurableJob,
  BackgroundJobEngine as engine,
  type JobAuditEvent,
} from "../../../engines/operations/index.ts";
import { time12 } from "../../../shared/days.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { History, Json, Trouble } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { toneOf, wordOf } from "../tones.ts";
import type { Act } from "../useConsole.ts";
import { says, WorkList } from "../WorkList.tsx";

interface JobsTabProps {
  jobs: readonly DurableJob[];
  trail: readonly JobAuditEvent[];
  actor: PlatformActor;
  act: Act;
}

/**
 * Means no filter, both for the priority chips and for the job type list, so it must not equal a
 * real value of either.
 */
const everything = "ALL";

/** The jobs of one stage, the newest first. */
export function JobsTab({ jobs, trail, actor, act }: JobsTabProps) {
  const [search, setSearch] = useState("");
  const [jobType, setJobType] = useState(everything);
  const [priority, setPriority] = useState(everything);
  // Holds the job awaiting confirmation; undefined means that no dialog is open. It keeps the job
  // itself, so the question stays the same when a new picture replaces the list.
  const [cancelling, cancel] = useState<DurableJob>();
  // The three filters are joined by "and". The result may be empty while jobs is not, and the list
  // then says that nothing matches instead of calling the stage empty.
  const shown = jobs.filter(
    (job) =>
      (jobType === everything || job.jobType === jobType) &&
      (priority === everything || job.priority === priority) &&
      says(search, job.jobId, job.jobType, job.lastError, job.idempotencyKey),
  );
  // The success text is fixed beforehand because it needs just the id, while the failure text
  // waits for the reason. Steps offers this for DEAD_LETTER and FAILED jobs.
  const retry = ({ jobId }: DurableJob) =>
    act(
      () => engine.retryDeadLetterJob(jobId, actor),
      `Job [${jobId}] queued for immediate manual retry.`,
      (reason) => `Retry failed: ${reason}`,
    );
  return (
    <>
      <WorkList
        label="Jobs"
        keyOf={({ jobId }) => jobId}
        groups={[["", shown]]}
        empty={jobs.length ? "No job matches this search." : "No job is at this stage."}
        filters={
          <>
            <SearchBox value={search} placeholder="Search id, type, error or key" onChange={setSearch} />
            <Chips
              items={[everything, "CRITICAL", "HIGH", "NORMAL", "LOW"]}
              value={priority}
              onChange={setPriority}
              label="Priority"
            />
            <Select
              aria-label="Job type"
              data={[
                { value: everything, label: "All job types" },
                ...engine.getRegisteredJobTypes().map((type) => ({ value: type, label: wordOf(type) })),
              ]}
              value={jobType}
              allowDeselect={false}
              onChange={(chosen) => setJobType(chosen ?? everything)}
            />
          </>
        }
        row={(job) => ({
          name: wordOf(job.jobType),
          details: job.lastError ?? job.jobId,
          time: time12(job.failedAt ?? job.completedAt ?? job.nextRunAt),
          badge: <StateBadge tone={toneOf(job.status)}>{wordOf(job.status)}</StateBadge>,
        })}
        detail={(job) => <JobDetail job={job} trail={trail} />}
        actions={(job) =>
          job.status !== "SUCCEEDED" &&
          job.status !== "CANCELLED" && <Steps job={job} onRetry={() => void retry(job)} onCancel={() => cancel(job)} />
        }
      />
      {cancelling && (
        <Confirm
          title={`Are you sure you want to cancel job ${cancelling.jobId}?`}
          message={`${wordOf(cancelling.jobType)} will not run. Its key can be used again.`}
          confirmLabel="Cancel job"
          cancelLabel="Keep it"
          danger
          onConfirm={async () => {
            const { jobId } = cancelling;
            // Awaited so that the dialog stays until the attempt is over. Closing it first would
            // take the question away while the outcome is still open.
            await act(
              () => engine.cancelJob(jobId, actor, "Cancelled by operator in admin console"),
              `Job [${jobId}] has been cancelled.`,
              (reason) => `Cancellation failed: ${reason}`,
            );
            cancel(undefined);
          }}
          onCancel={() => cancel(undefined)}
        />
      )}
    </>
  );
}

interface StepsProps {
  job: DurableJob;
  onRetry(): void;
  onCancel(): void;
}

/**
 * Gets a job that is neither SUCCEEDED nor CANCELLED, since the list offers no actions for those.
 * Cancel is therefore shown without a further check.
 */
function Steps({ job: { status }, onRetry, onCancel }: StepsProps) {
  // These are the two statuses of the dead letter stage. A job in RETRY_WAIT is not among them, as
  // its next attempt is already planned, so it can be cancelled but not retried by hand.
  const gaveUp = status === "DEAD_LETTER" || status === "FAILED";
  return (
    <>
      <Button variant="subtle" color="gray" onClick={onCancel}>
        Cancel job
      </Button>
      {gaveUp && (
        <Button leftSection={<RotateCcw size={18} aria-hidden />} onClick={onRetry}>
          Retry
        </Button>
      )}
    </>
  );
}

/** The trail names the job in each of its sentences; beside the job itself these words say enough. */
const wordsOf: Record<string, string> = {
  JOB_ENQUEUED: "Queued",
  IDEMPOTENCY_DEDUPLICATED: "Asked for again",
  JOB_CLAIMED: "Claimed",
  JOB_SUCCEEDED: "Done",
  JOB_RETRY_SCHEDULED: "Failed, next attempt planned",
  JOB_DEAD_LETTERED: "Gave up, run",
  STALE_LOCK_RECOVERED: "Taken back from a lost worker",
  JOB_MANUALLY_RETRIED: "Sent on its way again",
};

/**
 * Builds each history line from a known action's short wording or, for an action without one, from
 * wordOf. JOB_CLAIMED becomes "Claimed by" and the actor. The allowed time is turned from
 * milliseconds into seconds, so 30000 reads "30 s".
 */
function JobDetail({ job, trail }: { job: DurableJob; trail: readonly JobAuditEvent[] }) {
  // Taken from the trail the parent read, not from the job. A job whose events are not in that
  // trail shows no history at all, which does not mean that nothing happened to it.
  const steps = trail.filter(({ jobId }) => jobId === job.jobId);
  return (
    <>
      <PageTitle
        section
        title={wordOf(job.jobType)}
        badge={<StateBadge tone={toneOf(job.priority)}>{job.priority}</StateBadge>}
        line={job.jobId}
      />
      {job.lastError && <Trouble>{job.lastError}</Trouble>}
      <Details
        items={[
          ["Belongs to", job.tenantId],
          timeOf(job),
          ["Attempts", `${job.attemptCount} of ${job.maxAttempts}`],
          ["Time allowed", `${job.timeoutMs / 1000} s`],
        ]}
      />
      <Json value={job.payload} />
      {job.resultMetadata && (
        <>
          <PageTitle section title="Result" />
          <Json value={job.resultMetadata} />
        </>
      )}
      {steps.length > 0 && (
        <History
          items={steps.map(
            ({ timestamp, action, actorName }) =>
              [time12(timestamp), `${wordsOf[action] ?? wordOf(action)} by ${actorName}`] as const,
          )}
        />
      )}
    </>
  );
}

/**
 * Picks the one time that matters most for the job, with its label. The order counts, because a
 * job can carry several of these times at once.
 */
function timeOf({ status, failedAt, completedAt, lockedUntil, nextRunAt }: DurableJob): readonly [string, string] {
  // Needs the status as well as the time: a job that failed once and waits for its next attempt
  // has not given up, and falls through to the cases below.
  if (failedAt && status === "DEAD_LETTER") return ["Gave up", rowTime(failedAt)];
  if (completedAt) return ["Done", rowTime(completedAt)];
  // Comes after the finished cases, so a lock time still present on a completed job does not hide
  // when it was done.
  if (lockedUntil) return ["Held until", time12(lockedUntil)];
  // nextRunAt is the last resort for the jobs left over. A cancelled job will not run at that
  // time, hence the past tense.
  return [status === "CANCELLED" ? "Was due" : "Due", rowTime(nextRunAt)];
}
