/**
 * The one clock of a test run: a test that says "today" must not fail because the day ended under it. It begins at noon
 * in Greenwich, when India and every machine that runs the tests have the same date. Midnight is tried by the tests that
 * set the clock to it.
 */

/** How far this clock is ahead of the machine's. The first who asks decides for the processes that it starts. */
export function clockAhead(): number {
  process.env.TEST_CLOCK_AHEAD ??= String(new Date().setUTCHours(12, 0, 0, 0) - Date.now());
  return Number(process.env.TEST_CLOCK_AHEAD);
}

/** Moves the clock of this process, or of a page that runs this before its own scripts; so it needs nothing around it. */
export function moveClock(ahead: number): void {
  const machine = Date;
  const machineNow = Date.now;
  const now = () => machineNow() + ahead;

  machine.now = now;
  globalThis.Date = new Proxy(machine, {
    construct: (_, given, made) => Reflect.construct(machine, given.length > 0 ? given : [now()], made),
    apply: () => new Date().toString(),
  });
}
