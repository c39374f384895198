/*
 * Drives three operations consoles through their buttons and dialogs and then checks the engines
 * behind them. The engines are shared by the tests, so their state is kept before each test and
 * put back after it. Each test first sends something incomplete or malformed and expects a
 * message; two of them then mend the entry and send it again.
 */
import { act, fireEvent, render, screen, within } from "@testing-library/react";
import type { ReactNode } from "react";
import { afterEach, beforeEach, expect, test } from "vitest";
import {
  BackgroundJobEngine,
  DataGovernanceEngine,
  OperationalAlertingEngine,
  PLATFORM_OPERATIONS_ACTOR,
} from "../../engines/operations/index.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { OperationalAlertingCenter } from "./alerting/OperationalAlertingCenter.tsx";
import DataGovernanceCenter from "./dataGovernance/DataGovernanceCenter.tsx";
import { DurableJobsSchedulerCenter } from "./jobs/DurableJobsSchedulerCenter.tsx";

/**
 * One restoring function for each engine, filled anew before every test.
 */
let putBack: (() => void)[];
beforeEach(() => {
  putBack = [OperationalAlertingEngine, BackgroundJobEngine, DataGovernanceEngine].map((engine) => engine.keepState());
});
afterEach(() => {
  for (const restore of putBack) restore();
});

/**
 * The empty act lets effects and promises that are already due settle, so the test looks at the
 * finished screen.
 */
const open = async (console: ReactNode) => {
  render(<KitProvider>{console}</KitProvider>);
  await act(async () => undefined);
};
/**
 * Clicks the first button of that name, since a page and its dialog may both have one; without any
 * match getAllByRole throws. Pass dialog() to search the dialog alone.
 */
const press = async (name: string | RegExp, within_ = screen as Pick<typeof screen, "getAllByRole">) => {
  fireEvent.click(within_.getAllByRole("button", { name })[0] as HTMLElement);
  await act(async () => undefined);
};
/**
 * A function and not a constant, so that each use finds the dialog now on screen. It throws when
 * there is none.
 */
const dialog = () => within(screen.getByRole("dialog"));

test("an alert is resolved with a reason only, and then offers no step back", async () => {
  const { alert } = OperationalAlertingEngine.ingestAlert(
    {
      ruleId: "rule_integration_sync_failed",
      component: "Sync",
      domain: "INTEGRATIONS",
      severity: "HIGH",
      title: "Sheets are silent",
      message: "No answer",
      tenantId: "PLATFORM",
    },
    PLATFORM_OPERATIONS_ACTOR,
  );
  await open(<OperationalAlertingCenter />);
  await press("Resolve");
  // The first "Resolve" opens the form, this one sends it with empty notes and must be refused.
  await press("Resolve", dialog());
  expect(dialog().getByText("Resolution reason is mandatory.")).toBeTruthy();
  fireEvent.change(dialog().getByLabelText("What solved it?"), { target: { value: "Signed in again" } });
  await press("Resolve", dialog());
  expect(OperationalAlertingEngine.getAlertById(alert.id, PLATFORM_OPERATIONS_ACTOR)?.status).toBe("RESOLVED");
  // A resolved alert must no longer offer the earlier step.
  expect(screen.queryByRole("button", { name: "Acknowledge" })).toBeNull();
});

test("a payload that is no JSON queues nothing and stays to be mended", async () => {
  await open(<DurableJobsSchedulerCenter />);
  // The engine may already hold jobs, so the test compares with this count and does not expect a
  // fixed number.
  const before = BackgroundJobEngine.jobs.size;
  await press("Dispatch");
  const payload = dialog().getByLabelText("Payload (JSON)");
  fireEvent.change(payload, { target: { value: "{ mode: " } });
  await press("Dispatch", dialog());
  expect(dialog().getByText("Invalid JSON payload structure.")).toBeTruthy();
  expect(BackgroundJobEngine.jobs.size).toBe(before);
  // Uses the field found before the refusal, so the dialog must have stayed open with the same
  // input.
  fireEvent.change(payload, { target: { value: "{}" } });
  await press("Dispatch", dialog());
  expect(BackgroundJobEngine.jobs.size).toBe(before + 1);
});

test("a legal hold needs its reason", async () => {
  await open(<DataGovernanceCenter />);
  await press("Apply legal hold");
  fireEvent.change(dialog().getByLabelText("Record ID"), { target: { value: "rec_1" } });
  await press("Apply hold", dialog());
  expect(dialog().getByText("Record ID and Reason are required.")).toBeTruthy();
  // Expects no holds at all, so the engine must start this test without one.
  expect(DataGovernanceEngine.getLegalHolds()).toEqual([]);
});
