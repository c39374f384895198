/** What data the system keeps, how each field is protected, how long it stays, and what a court or audit has on hold. */
import { KeyRound, Lock } from "lucide-react";
import { useState } from "react";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import {
  DATA_GOVERNANCE_PERMISSIONS,
  DEFAULT_KEY_ID,
  DataGovernanceEngine as engine,
  type RetentionEvaluation,
} from "../../../engines/operations/index.ts";
import { countOf } from "../../../shared/words.ts";
import { Console, ConsoleTool } from "../../../ui/kit/layers/Console.tsx";
import { useConsole } from "../useConsole.ts";
import { CertificatesTab } from "./CertificatesTab.tsx";
import { HoldForm } from "./HoldForm.tsx";
import { HoldsTab } from "./HoldsTab.tsx";
import { InventoryTab } from "./InventoryTab.tsx";
import { RetentionTab } from "./RetentionTab.tsx";

/**
 * The one actor this screen hands to the engine and its tabs: sweeps, holds, releases and the
 * "Compliance sees" line of the masking preview all run as this constant.
 */
const officer: PlatformActor = {
  id: "usr_gov_admin_ui",
  name: "Compliance Officer (Super Admin)",
  role: "SUPER_ADMIN",
  permissions: DATA_GOVERNANCE_PERMISSIONS,
};

/**
 * Sweeps run for this shop. The hold form also starts with it, but there the shop can be
 * overwritten before saving.
 */
const sampleShop = "biz_sample_sweets";

/**
 * Reads all five parts together, so the figures, the counts on the tab labels and the tables come
 * from one reading. It sits outside the component, so each render passes `useConsole` the same
 * function.
 */
const readRegister = () => ({
  metrics: engine.getMetrics(),
  inventory: engine.getDataInventory(),
  policies: engine.getRetentionPolicies(),
  holds: engine.getLegalHolds(),
  certificates: engine.getErasureCertificates(),
});

/**
 * These values tie three places together: the tab list, the `tab` state and the conditions that
 * choose what to render. A new tab needs an entry in each.
 */
type Tab = "inventory" | "retention" | "holds" | "certificates";

/**
 * Holds what must outlast a single tab: the register, the open tab, the last evaluation and
 * whether the hold dialog is up. The tabs get data and callbacks, and the changes they ask for run
 * here through `act`; only the hold form calls the engine for its own change.
 */
export default function DataGovernanceCenter() {
  // All hooks stay above the early return for a missing `picture`, because React needs the same
  // hooks in the same order on each render.
  const { picture, isBusy, act } = useConsole(readRegister);
  const [tab, openTab] = useState<Tab>("inventory");
  // Kept here and not in the retention tab, which is unmounted when another tab opens. This way
  // the last result is still there on coming back. It is undefined until a sweep has succeeded.
  const [evaluation, setEvaluation] = useState<RetentionEvaluation>();
  // The form is mounted only while this is true, so each opening starts with fresh fields.
  const [isHolding, setHolding] = useState(false);
  if (!picture) return null;

  const { metrics, inventory, policies, holds, certificates } = picture;
  // The flag goes to the engine and also picks the wording. A dry run that discovers 4 records
  // reports "Dry-run evaluation completed. 4 records evaluated."
  const evaluate = (isDryRun: boolean) =>
    void act(
      () => {
        const result = engine.evaluateRetention(sampleShop, isDryRun, officer);
        // Stored only after the engine call has returned. If that call throws, this line is
        // skipped and the earlier evaluation stays on screen.
        setEvaluation(result);
        // Handed back because the success message reads `recordsDiscovered` from it.
        return result;
      },
      ({ recordsDiscovered }) =>
        `${isDryRun ? "Dry-run evaluation" : "Live retention sweep"} completed. ${recordsDiscovered} records evaluated.`,
      (reason) => `Evaluation error: ${reason}`,
    );
  // Rotates the key under `DEFAULT_KEY_ID` and no other. The new version number in the message
  // comes from the engine's answer, not from a count kept here.
  const rotate = () =>
    act(
      () => engine.getKeyProvider().rotateKey(DEFAULT_KEY_ID),
      ({ newVersion }) => `Primary master key rotated. New Key Version: ${newVersion}`,
      (reason) => `Rotation failed: ${reason}`,
    );
  return (
    <Console<Tab>
      label="Data governance"
      state={
        metrics.pendingErasureRequests
          ? `${countOf(metrics.pendingErasureRequests, "person waits", "people wait")} to be forgotten`
          : "Nobody waits to be forgotten"
      }
      proof={`${countOf(metrics.totalInventoryFields, "field")} classified, ${metrics.classifiedCounts.RESTRICTED} of them restricted`}
      figures={[
        ["Encrypted fields", metrics.encryptedFieldCount],
        ["Policies", metrics.activeRetentionPolicies],
        ["Legal holds", metrics.activeLegalHolds],
        ["Certificates", metrics.completedCertificates],
        ["Key store", metrics.keyProviderStatus],
      ]}
      note="A retention sweep looks at four sample records and deletes nothing, live or not. Keys, holds and certificates last until the page is loaded anew."
      tools={
        <>
          <ConsoleTool label="Apply legal hold" icon={Lock} onClick={() => setHolding(true)} />
          <ConsoleTool label="Rotate master key" icon={KeyRound} busy={isBusy} onClick={() => void rotate()} />
        </>
      }
      tabs={[
        { value: "inventory", label: "Data inventory" },
        { value: "retention", label: "Retention" },
        { value: "holds", label: `Legal holds (${holds.length})` },
        { value: "certificates", label: `Erasures (${certificates.length})` },
      ]}
      tab={tab}
      onTab={openTab}
    >
      {tab === "inventory" && <InventoryTab inventory={inventory} officer={officer} />}
      {tab === "retention" && (
        <RetentionTab policies={policies} evaluation={evaluation} isBusy={isBusy} onEvaluate={evaluate} />
      )}
      {tab === "holds" && (
        <HoldsTab
          holds={holds}
          onRelease={({ id }) =>
            void act(
              () => engine.releaseLegalHold(id, officer),
              "Legal hold released.",
              (reason) => `Failed to release hold: ${reason}`,
            )
          }
        />
      )}
      {tab === "certificates" && <CertificatesTab certificates={certificates} />}
      {isHolding && (
        <HoldForm
          tenantId={sampleShop}
          officer={officer}
          onApplied={() => {
            // Switches to the holds table, so that it is what the person sees once the dialog is
            // gone.
            openTab("holds");
            // The form has already applied the hold by now, so the step given to `act` does
            // nothing. Calling the engine here again would ask for a second hold.
            void act(() => undefined, "Legal hold applied successfully.");
          }}
          onClose={() => setHolding(false)}
        />
      )}
    </Console>
  );
}
