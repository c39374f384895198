/**
 * A test that says "today" must not fail because the day ended under it. Each file begins at noon in Greenwich, when
 * India and every machine that runs it have the same date; midnight is tried by the tests that set the clock to it.
 */
const machine = Date;
const machineNow = Date.now;
const ahead = new Date().setUTCHours(12, 0, 0, 0) - machineNow();
const now = () => machineNow() + ahead;

machine.now = now;
globalThis.Date = new Proxy(machine, {
  construct: (_, given, made) => Reflect.construct(machine, given.length > 0 ? given : [now()], made),
  apply: () => new Date().toString(),
});
