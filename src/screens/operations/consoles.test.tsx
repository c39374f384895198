/*
 * Checks three operations consoles against their real engines: reporting and closing an incident,
 * a refresh that fails, and a backup that is damaged after it was made. The governance and
 * observability engines are reset before each test, because the tests share them. The helpers draw
 * a console inside its providers and click buttons, letting pending work settle after each action.
 */
import { act, fireEvent, render, screen, waitFor, within } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { backupStorage, createBackup } from "../../engines/backup/index.ts";
import { bookOneDay } from "../../engines/backup/testShop.ts";
import { ObservabilityEngine, OperationalGovernanceEngine } from "../../engines/operations/index.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { PageProviders } from "../../ui/page/providers/index.tsx";
import { OperationalGovernanceCenter } from "./governance/OperationalGovernanceCenter.tsx";
import { PlatformObservabilityCenter } from "./observability/PlatformObservabilityCenter.tsx";
import { ResilienceDisasterRecoveryCenter } from "./resilience/ResilienceDisasterRecoveryCenter.tsx";

/**
 * The consoles are drawn inside PageProviders as well as KitProvider. The empty act afterwards
 * lets work started on mounting finish before the first look.
 */
const open = async (console: React.ReactNode) => {
  render(
    <PageProviders>
      <KitProvider>{console}</KitProvider>
    </PageProviders>,
  );
  await act(async () => undefined);
};
/**
 * Expects exactly one button of that name on the whole screen; with two, getByRole throws. That is
 * why the report form below, whose button shares its name with the one that opens it, is searched
 * on its own.
 */
const press = async (name: string | RegExp) => {
  fireEvent.click(screen.getByRole("button", { name }));
  await act(async () => undefined);
};

beforeEach(() => {
  OperationalGovernanceEngine.resetToInitialState();
  ObservabilityEngine.resetToInitialState();
});

test("an incident needs a title only, goes one way, and offers nothing once it is resolved", async () => {
  await open(<OperationalGovernanceCenter />);
  const before = OperationalGovernanceEngine.getIncidents().length;
  await press("Report incident");
  const form = within(await screen.findByRole("dialog"));
  const send = () => fireEvent.click(form.getByRole("button", { name: "Report incident" }));
  // Three blanks must count as no title: the form asks "What happened?" and the number of
  // incidents stays as it was.
  fireEvent.change(form.getByLabelText("Title"), { target: { value: "   " } });
  send();
  expect(await form.findByText("What happened?")).toBeTruthy();
  expect(OperationalGovernanceEngine.getIncidents()).toHaveLength(before);

  fireEvent.change(form.getByLabelText("Title"), { target: { value: " Printer down " } });
  send();
  await waitFor(() => expect(OperationalGovernanceEngine.getIncidents()).toHaveLength(before + 1));
  // The new incident comes first in the list, its title without the surrounding blanks. The test
  // typed nothing but the title, so component and summary are values filled in for it.
  expect(OperationalGovernanceEngine.getIncidents()[0]).toMatchObject({
    title: "Printer down",
    affectedComponent: "SYSTEM_MONITOR",
    summary: "Reported via operational control center dashboard",
  });

  fireEvent.click(await screen.findByRole("tab", { name: /Incidents/ }));
  fireEvent.click(await screen.findByRole("button", { name: "Printer down" }));
  await press("Acknowledge");
  // The step just taken must vanish, so that the incident can only move forward.
  expect(screen.queryByRole("button", { name: "Acknowledge" })).toBeNull();
  await press("Resolve");
  expect(screen.queryByRole("button", { name: "Resolve" })).toBeNull();
});

test("a console that can't read keeps its last picture", async () => {
  await open(<PlatformObservabilityCenter />);
  // This text comes from the first, successful reading; finding it again after the failed refresh
  // shows that the picture was kept.
  expect(screen.getByText("1 objective missed")).toBeTruthy();
  // Keeps the expected error out of the test output and records that it was reported.
  const said = vi.spyOn(console, "error").mockImplementation(() => undefined);
  const failing = vi.spyOn(ObservabilityEngine, "evaluateSLOs").mockImplementation(() => {
    throw new Error("gone");
  });
  await press("Refresh");
  expect(screen.getByText("1 objective missed")).toBeTruthy();
  expect(said).toHaveBeenCalled();
  // Both spies are taken off again so that later tests meet the real functions.
  failing.mockRestore();
  said.mockRestore();
});

test("books whose newest copy proves damaged are not said to be safe", async () => {
  const businessId = "biz_asha_kirana";
  // The day is booked before the backup is made, so that the copy can include it.
  bookOneDay(businessId);
  const backup = await createBackup({ businessId });
  await open(<ResilienceDisasterRecoveryCenter businessId={businessId} businessName="Asha Kirana" />);
  // Pressed twice: once while the copy is as it was made, and again after it has been changed in
  // storage.
  const verify = () => press("Verify newest backup");
  await verify();
  expect(await screen.findByText(/was opened and is sound/)).toBeTruthy();
  expect(screen.getByText("The books can be brought back")).toBeTruthy();

  // Saves the same backup with its list of products emptied and all else unchanged. The second
  // verification has to notice this and no longer promise a sound copy.
  await backupStorage.saveBackup({ ...backup, catalog: { ...backup.catalog, products: [] } });
  await verify();
  expect(await screen.findByText("Some backups are damaged")).toBeTruthy();
  expect(screen.queryByText(/posture is optimal/)).toBeNull();
});
