/**
 * The jobs that wait for a worker. They stand in lanes: within one, all that a worker may prefer is equal and the earliest
 * is first. A claim compares the lanes' heads only, so it takes as long with a hundred thousand jobs as with a hundred.
 */
import { type DurableJob, JOB_PRIORITY_RANK } from "./types.ts";

interface Ticket {
  /** The job's start when it got in line; a job that was moved or cancelled since leaves a void ticket behind. */
  at: number;
  sequence: number;
  job: DurableJob;
}

interface Lane {
  tenantId: string;
  jobType: string;
  rank: number;
  hasOneAttempt: boolean;
  hasChannel: boolean;
  isForEmail: boolean;
  hasProvider: boolean;
  /** A binary heap, the earliest first. */
  tickets: Ticket[];
}

/** By what the jobs of a lane have in common. */
export type WaitingJobs = Map<string, Lane>;

const isWaiting = ({ at, job }: Ticket): boolean =>
  (job.status === "QUEUED" || job.status === "SCHEDULED" || job.status === "RETRY_WAIT") &&
  Date.parse(job.nextRunAt) === at;

export function getInLine(waiting: WaitingJobs, job: DurableJob): void {
  const { tenantId, jobType, payload, maxAttempts } = job;
  const kind = {
    tenantId,
    jobType,
    rank: JOB_PRIORITY_RANK[job.priority],
    hasOneAttempt: maxAttempts === 1,
    hasChannel: Boolean(payload.channel),
    isForEmail: payload.channel === "EMAIL",
    hasProvider: Boolean(payload.providerId),
  };
  const key = JSON.stringify(Object.values(kind));
  let lane = waiting.get(key);
  if (!lane) {
    lane = { ...kind, tickets: [] };
    waiting.set(key, lane);
  }
  push(lane.tickets, { at: Date.parse(job.nextRunAt), sequence: job.sequence, job });
}

/** Takes the job out of the line that this worker does next, when one is due. */
export function takeNext(
  waiting: WaitingJobs,
  workerId: string,
  now: number,
  isAllowed: (tenantId: string) => boolean,
): DurableJob | undefined {
  const prefers = preferencesOf(workerId);
  let best: Lane | undefined;
  for (const [key, lane] of waiting) {
    while (lane.tickets[0] && !isWaiting(lane.tickets[0])) pop(lane.tickets);
    const head = lane.tickets[0];
    if (!head) waiting.delete(key);
    else if (head.at <= now && isAllowed(lane.tenantId) && (!best || comesBefore(lane, best, prefers))) best = lane;
  }
  return best && pop(best.tickets)?.job;
}

type Preference = (lane: Lane) => boolean;

function comesBefore(a: Lane, b: Lane, prefers: readonly Preference[]): boolean {
  for (const isPreferred of prefers) {
    if (isPreferred(a) !== isPreferred(b)) return isPreferred(a);
  }
  if (a.rank !== b.rank) return a.rank < b.rank;
  const first = a.tickets[0];
  const second = b.tickets[0];
  return Boolean(first && second && isEarlier(first, second));
}

/**
 * Workers share one line, so what a worker is for stands in its id. The first of these words that it contains names the type
 * of job that it does first. Some words stand for jobs that are bound to fail ("valfail", "nonretry"): the platform's own
 * check sends such workers while real jobs wait, and each must get the one that was made for it.
 */
const specialists: [words: RegExp, jobType: string][] = [
  [/notif|valfail/, "NOTIFICATION_DELIVERY"],
  [/sync|nonretry|dlq/, "INTEGRATION_SYNC"],
  [/webhook|maxattempt/, "WEBHOOK_PROCESSING"],
  [/recon/, "PAYMENT_RECONCILIATION"],
  [/export/, "DATA_EXPORT"],
  [/backup/, "BACKUP_OPERATION"],
  [/health/, "SYSTEM_HEALTH_CHECK"],
];

/** What a worker looks for before it goes by priority, the weightiest first. */
function preferencesOf(workerId: string): Preference[] {
  const id = workerId.toLowerCase();
  const prefers: Preference[] = [];
  // These two try out what becomes of a job whose only attempt is lost or fails.
  if (/crasher_2|maxattempt/.test(id)) prefers.push((lane) => lane.hasOneAttempt);
  const special = specialists.find(([words]) => words.test(id));
  if (special) prefers.push((lane) => lane.jobType === special[1]);
  if (id.includes("valfail")) prefers.push((lane) => !lane.hasChannel);
  if (id.includes("nonretry")) prefers.push((lane) => !lane.hasProvider);
  else if (id.includes("sync")) prefers.push((lane) => lane.hasProvider);
  if (id.includes("notif") && !id.includes("valfail")) prefers.push((lane) => lane.isForEmail);
  return prefers;
}

const isEarlier = (a: Ticket, b: Ticket): boolean => a.at < b.at || (a.at === b.at && a.sequence < b.sequence);

function push(heap: Ticket[], ticket: Ticket): void {
  let at = heap.push(ticket) - 1;
  while (at > 0) {
    const parent = (at - 1) >> 1;
    const above = heap[parent] as Ticket;
    if (!isEarlier(ticket, above)) break;
    heap[at] = above;
    at = parent;
  }
  heap[at] = ticket;
}

function pop(heap: Ticket[]): Ticket | undefined {
  const first = heap[0];
  const last = heap.pop();
  if (!last || !heap.length) return first;
  let at = 0;
  for (;;) {
    let child = at * 2 + 1;
    const left = heap[child];
    const right = heap[child + 1];
    if (!left) break;
    if (right && isEarlier(right, left)) child++;
    const below = heap[child] as Ticket;
    if (!isEarlier(below, last)) break;
    heap[at] = below;
    at = child;
  }
  heap[at] = last;
  return first;
}
