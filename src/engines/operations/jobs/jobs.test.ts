/*
 * Drives the job engine through its public face with a clock that stands still until a test moves
 * it, so that waits and leases run out exactly when wanted. Each test starts from a fresh state in
 * which the seeded jobs are cancelled, registers its own TRIAL handler and then adds jobs, which
 * most of them also claim and execute by hand. Results are read from the engine's answers and from
 * the stored records. The first test throws random failures and lost workers at a thousand
 * requests; the later ones pin down single rules.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { setClock } from "../../../shared/clock.ts";
import { diceOf, seedsOf } from "../../../shared/testDice.ts";
import { BackgroundJobEngine as engine, type JobHandler, SYSTEM_WORKER_ACTOR as system } from "./index.ts";

let now: number;
let putBack: () => void;

beforeEach(() => {
  now = Date.parse("2026-12-26T10:00:00Z");
  setClock(() => now);
  // keepState must come before the reset, since it hands back what restores the state found here.
  putBack = engine.keepState();
  engine.resetToInitialState();
  // The fresh state holds two seeded jobs; left open, they could be claimed in place of a trial
  // job.
  for (const { jobId } of engine.getJobs(system)) engine.cancelJob(jobId, system);
});

afterEach(() => {
  putBack();
  setClock();
});

const add = (input: Partial<Parameters<typeof engine.enqueueJob>[0]> = {}) => {
  const made = engine.enqueueJob({ jobType: "TRIAL", ...input }, system);
  if (!made.success) throw new Error(made.error);
  return made.job;
};
const claim = (worker: string) => engine.claimNextJob(worker, system)?.job;
const stored = (jobId: string) => {
  const job = engine.jobs.get(jobId);
  if (!job) throw new Error(`${jobId} is gone`);
  return job;
};

test.each(seedsOf(2))(
  "whatever fails or disappears, each job comes to one end and never runs twice at once (SEED=%i)",
  async (seed) => {
    const { upTo } = diceOf(seed);
    const chance = () => upTo(9999) / 10_000;
    const running = new Map<string, number>();
    const finished = new Map<string, number>();
    let overlaps = 0;
    const handler: JobHandler = async ({ jobId }) => {
      // A count above 0 means that another run of the same job is still under way, which is an
      // overlap.
      const others = running.get(jobId) ?? 0;
      if (others) overlaps++;
      running.set(jobId, others + 1);
      for (let turns = Math.floor(chance() * 4); turns > 0; turns--) await Promise.resolve();
      running.set(jobId, (running.get(jobId) ?? 1) - 1);
      const luck = chance();
      // Of the draws, about 20% throw, 20% fail without a category, 5% fail for good and the
      // remaining 55% succeed.
      if (luck < 0.2) throw new Error("broke down");
      if (luck < 0.4) return { success: false, error: "try later" };
      if (luck < 0.45) return { success: false, error: "hopeless", failureCategory: "NON_RETRYABLE" };
      finished.set(jobId, (finished.get(jobId) ?? 0) + 1);
      return { success: true };
    };
    engine.registerHandler("TRIAL", handler);

    const made = new Set<string>();
    for (let at = 0; at < 1000; at++) {
      const scheduledAt = chance() < 0.3 ? new Date(now + chance() * 600_000).toISOString() : undefined;
      // A thousand requests draw on 750 keys, so at least 250 repeat one; the Set counts a job
      // once however often its id comes back.
      made.add(add({ idempotencyKey: `key_${Math.floor(chance() * 750)}`, scheduledAt }).jobId);
    }
    const worker = async (name: string) => {
      for (let at = 0; at < 40; at++) {
        const job = claim(name);
        // A worker that disappears leaves its lease behind.
        if (job && chance() > 0.1) await engine.executeClaimedJob(job.jobId, name, system);
      }
    };
    const ends = ["SUCCEEDED", "DEAD_LETTER"];
    const open = () => [...made].filter((jobId) => !ends.includes(stored(jobId).status)).length;
    // The cap of 2000 rounds turns a job that never ends into a failed expectation instead of an
    // endless loop.
    for (let round = 0; open() && round < 2000; round++) {
      await Promise.all(["a", "b", "c", "d"].map(worker));
      now += 20_000;
      engine.recoverStaleJobs(system);
    }

    expect({ open: open(), overlaps }).toEqual({ open: 0, overlaps: 0 });
    const succeeded = [...made].filter((jobId) => stored(jobId).status === "SUCCEEDED");
    expect([...finished.keys()].sort()).toEqual(succeeded.sort());
    expect(Math.max(...finished.values())).toBe(1);
  },
);

test("a handler that never answers loses against its time limit, and its late answer changes nothing", async () => {
  let answerLate = () => {};
  engine.registerHandler("TRIAL", () => new Promise((resolve) => (answerLate = () => resolve({ success: true }))));
  // The test's clock stands still, so the 5 ms pass in real time. The second attempt still left is
  // why the job lands in RETRY_WAIT below.
  const { jobId } = add({ timeoutMs: 5, maxAttempts: 2 });
  claim("w");
  expect(await engine.executeClaimedJob(jobId, "w", system)).toMatchObject({
    failureCategory: "TIMEOUT",
    retryable: true,
  });
  answerLate();
  await Promise.resolve();
  expect(stored(jobId)).toMatchObject({ status: "RETRY_WAIT", attemptCount: 1, lockedUntil: undefined });
});

test("the lease outlasts a long job, and a job is neither begun twice nor finished after it was cancelled", async () => {
  let finish = () => {};
  engine.registerHandler("TRIAL", () => new Promise((resolve) => (finish = () => resolve({ success: true }))));
  const { jobId } = add({ timeoutMs: 120_000 });
  claim("w");
  // Not awaited, for the handler has to hang while the steps below interfere.
  const run = engine.executeClaimedJob(jobId, "w", system);
  now += 119_000;
  expect(engine.recoverStaleJobs(system).recoveredCount).toBe(0);
  expect(await engine.executeClaimedJob(jobId, "w", system)).toMatchObject({ success: false });
  engine.cancelJob(jobId, system);
  finish();
  expect(await run).toMatchObject({ success: false });
  expect(stored(jobId).status).toBe("CANCELLED");
});

test("the waits between attempts double up to five minutes, with a little chance in them", async () => {
  engine.registerHandler("TRIAL", async () => ({ success: false }));
  const { jobId } = add({ maxAttempts: 9 });
  // Nine attempts leave eight waits: 3 s doubles up to 192, and the next, 384, is cut to 300.
  // Chance may add up to a fifth, even to the last.
  for (const seconds of [3, 6, 12, 24, 48, 96, 192, 300]) {
    claim("w");
    await engine.executeClaimedJob(jobId, "w", system);
    const wait = (Date.parse(stored(jobId).nextRunAt) - now) / 1000;
    expect(wait).toBeGreaterThanOrEqual(seconds);
    expect(wait).toBeLessThanOrEqual(seconds * 1.2);
    now += wait * 1000 - 1;
    expect(claim("w")).toBeUndefined();
    now++;
  }
});

test("a start that nobody can read is refused, for the job would wait for ever", () => {
  engine.registerHandler("TRIAL", async () => ({ success: true }));
  // "soon" parses to NaN, which equals nothing, not even itself, so isWaiting would call its
  // ticket void.
  expect(engine.enqueueJob({ jobType: "TRIAL", scheduledAt: "soon" }, system)).toMatchObject({ success: false });
});
