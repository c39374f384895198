/** The platform's background work: what waits, what gave up, and a hand to set it going. */
import { LockOpen, Play, Plus } from "lucide-react";
import { useState } from "react";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import {
  type DurableJob,
  BackgroundJobEngine as engine,
  type JobAuditEvent,
  type SchedulerHealth,
  SYSTEM_WORKER_ACTOR,
} from "../../../engines/operations/index.ts";
import { countOf } from "../../../shared/words.ts";
import { Console, ConsoleTool, Sheet } from "../../../ui/kit/layers/Console.tsx";
import { TrailTable } from "../TrailTable.tsx";
import { useConsole } from "../useConsole.ts";
import { DispatchForm } from "./DispatchForm.tsx";
import { JobsTab } from "./JobsTab.tsx";

export default function DurableJobsView() {
  return <DurableJobsSchedulerCenter />;
}

/**
 * Sorts the job statuses into the three tabs. A status missing here would appear in no tab and in
 * no tab count, so a new one must be added to exactly one list.
 */
const stages = {
  QUEUED: ["QUEUED", "SCHEDULED", "PROCESSING", "RETRY_WAIT"],
  DEAD_LETTER: ["DEAD_LETTER", "FAILED"],
  COMPLETED: ["SUCCEEDED", "CANCELLED"],
} as const;
type Stage = keyof typeof stages;

/**
 * The cast is needed because includes on a literal tuple accepts only its own members. filter
 * returns a new array, so reverse leaves the jobs of the picture in their order.
 */
const jobsIn = (jobs: readonly DurableJob[], stage: Stage) =>
  jobs.filter(({ status }) => (stages[stage] as readonly string[]).includes(status)).reverse();

/**
 * Takes the name of the step first and the reason later, so one helper serves both batch actions.
 * failedWith("Recovery") given "no access" yields "Recovery failed: no access".
 */
const failedWith = (what: string) => (reason: string) => `${what} failed: ${reason}`;

export function DurableJobsSchedulerCenter({ actor = SYSTEM_WORKER_ACTOR }: { actor?: PlatformActor }) {
  // Health, jobs and trail are read in one function, so figures, lists and history stem from the
  // same reading. The reader uses the actor, and its id is passed as the scope.
  const { picture, isBusy, read, act } = useConsole(
    () => ({
      health: engine.getSchedulerHealth(),
      jobs: engine.getJobs(actor),
      trail: engine.getAuditTrail(actor, "PLATFORM", 50),
    }),
    { everyMs: 4000, scope: actor.id, failed: "Failed to load scheduler data:" },
  );
  // Also serves as the key of JobsTab. Changing the tab therefore mounts a new one, and the
  // search, filters and pending cancellation of the former stage are gone.
  const [tab, openTab] = useState<Stage | "AUDIT">("QUEUED");
  const [isDispatching, setDispatching] = useState(false);
  // Stays after the last hook, since React needs the same hooks on each render, with or without a
  // picture.
  if (!picture) return null;

  const { health, jobs, trail } = picture;
  // Covers four statuses, among them PROCESSING and RETRY_WAIT, while the "Queued" figure adds up
  // queued and scheduled jobs alone. With 2 queued, 1 scheduled and 1 processing job, the figure
  // is 3 and the tab says 4.
  const waiting = jobsIn(jobs, "QUEUED");
  const gaveUp = jobsIn(jobs, "DEAD_LETTER");
  const done = jobsIn(jobs, "COMPLETED");
  // Hands the engine a worker name, the actor and 5 as the batch argument. The counts in the
  // message come from the engine's result, so it can be worded only after the run.
  const process = () =>
    act(
      () => engine.processDueJobs("admin_console_worker", actor, 5),
      ({ processed, succeeded, failed }) =>
        `Batch executed: ${processed} processed (${succeeded} succeeded, ${failed} failed).`,
      failedWith("Execution"),
    );
  // Recovery has two outcomes, and the message reports both: a job may be recovered or end as
  // dead-lettered.
  const recover = () =>
    act(
      () => engine.recoverStaleJobs(actor),
      ({ recoveredCount, deadLetteredCount }) =>
        `Stale lock recovery complete: ${recoveredCount} recovered, ${deadLetteredCount} dead-lettered.`,
      failedWith("Recovery"),
    );
  // The keys are the same as those of stages, so list[tab] is well typed once the "AUDIT" case has
  // been ruled out.
  const list = { QUEUED: waiting, DEAD_LETTER: gaveUp, COMPLETED: done };
  return (
    <Console<Stage | "AUDIT">
      label="Jobs"
      state={stateOf(gaveUp.length, waiting.length)}
      proof={proofOf(health)}
      figures={[
        ["Workers", health.activeWorkers],
        ["Queued", health.queuedCount + health.scheduledCount],
        ["Processing", health.processingCount],
        ["Retry wait", health.retryWaitCount],
        ["Stale locks", health.staleLockCount],
      ]}
      note={
        'Jobs run only when somebody presses "Process due jobs". Deliveries, syncs, exports and snapshots are only recorded: nothing is sent or saved.'
      }
      tools={
        <>
          <ConsoleTool label="Dispatch" icon={Plus} onClick={() => setDispatching(true)} />
          <ConsoleTool label="Recover locks" icon={LockOpen} onClick={() => void recover()} />
          <ConsoleTool label="Process due jobs" icon={Play} busy={isBusy} onClick={() => void process()} />
        </>
      }
      tabs={[
        { value: "QUEUED", label: `Queued (${waiting.length})` },
        { value: "DEAD_LETTER", label: `Dead letter (${gaveUp.length})` },
        { value: "COMPLETED", label: `Completed (${done.length})` },
        { value: "AUDIT", label: "Audit trail" },
      ]}
      tab={tab}
      onTab={openTab}
    >
      {tab === "AUDIT" ? (
        <Trail events={trail} />
      ) : (
        <JobsTab key={tab} jobs={list[tab]} trail={trail} actor={actor} act={act} />
      )}
      {isDispatching && (
        <DispatchForm
          actor={actor}
          onDispatched={(job) => {
            // Shows the stage where a waiting job is listed, whichever tab was open.
            openTab("QUEUED");
            // The form has already enqueued the job, so act gets an empty task and is used for its
            // message. Enqueueing here again would make a second job.
            void act(() => undefined, `Job [${job.jobId}] enqueued successfully (${job.status}).`);
          }}
          onClose={() => {
            // Reads again on every close, also after a dialog that was given up.
            setDispatching(false);
            read();
          }}
        />
      )}
    </Console>
  );
}

/**
 * Jobs that gave up outrank waiting ones. With 2 given up and 5 waiting the headline speaks of the
 * 2, and "Nothing waits" needs both counts to be zero.
 */
function stateOf(gaveUp: number, waiting: number): string {
  if (gaveUp) return `${countOf(gaveUp, "job")} gave up`;
  return waiting ? `${countOf(waiting, "job waits", "jobs wait")} in line` : "Nothing waits";
}

/**
 * The sentence about finished jobs is always there. The advice on locks goes before it when at
 * least one lock is stale, and names the tool by its label, so the two texts must change together.
 */
function proofOf({ staleLockCount, succeededCount }: SchedulerHealth): string {
  const done = `${countOf(succeededCount, "job")} done since the page was opened.`;
  if (!staleLockCount) return done;
  return `${countOf(staleLockCount, "worker")} left a job behind. "Recover locks" puts it back in line. ${done}`;
}

/**
 * Renames the event fields to the columns that TrailTable takes; jobId becomes the object that the
 * action was done on.
 */
const Trail = ({ events }: { events: readonly JobAuditEvent[] }) => (
  <Sheet>
    <TrailTable
      lines={events.map(({ id, timestamp, action, actorName, jobId, details }) => ({
        id,
        at: timestamp,
        action,
        who: actorName,
        on: jobId,
        details,
      }))}
    />
  </Sheet>
);
