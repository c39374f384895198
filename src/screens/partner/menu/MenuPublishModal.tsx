import { Button } from "@mantine/core";
import { CircleCheck, CircleX, RefreshCw, TriangleAlert } from "lucide-react";
import { useState } from "react";
import { savePartner } from "../../../engines/partner/savePartner.ts";
import {
  type MenuPublishValidation,
  restaurantMenuEngine as menu,
  PARTNER_MENU_EVENT,
} from "../../../engines/partnerMenu/index.ts";
import { nowMs } from "../../../shared/clock.ts";
import { time12 } from "../../../shared/days.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import type { MenuPanelProps } from "./MenuCategoriesModal.tsx";
import styles from "./menu.module.css";

/** What a menu needs, each with the words by which the report says that it is missing. */
const checklist: readonly [name: string, faults: RegExp][] = [
  ["Valid Active Food Categories", /active category|non-existent category/],
  ["Items With Safe Non-Negative Pricing", /price|at least one menu item/],
  ["Dietary Food Types Assigned (Veg / Non-Veg)", /food type/],
];

/** The look at the whole menu before it goes live, and the key that does it. */
export default function MenuPublishModal({ businessId, restaurantId, actor, onClose }: MenuPanelProps) {
  const outlet = [businessId, restaurantId] as const;
  const report = useStore(() => menu.validateMenuForPublish(...outlet), PARTNER_MENU_EVENT);
  const { publishStatus, version } = useStore(() => {
    const manifest = menu.getMenuManifest(...outlet);
    return { publishStatus: manifest.publishStatus, version: manifest.version };
  }, PARTNER_MENU_EVENT);
  // The report follows the menu by itself, and is read anew with every drawing.
  const [checkedAt, setCheckedAt] = useState(nowMs);
  const [done, setDone] = useState("");
  const [isLeaving, setLeaving] = useState(false);
  const { isBusy, error, save } = useSaving();
  const isLive = publishStatus === "PUBLISHED";

  const publish = async () => {
    setDone("");
    await save(async () => {
      try {
        const answer = await savePartner(() => menu.publishMenu(...outlet, actor));
        if ("error" in answer) return answer;
        const number = answer.version;
        setDone(`Menu successfully published to live customer ordering! Manifest Version #${number}.`);
        return undefined;
      } catch (failure) {
        return `Publishing failed: ${sentenceOf(failure)}`;
      }
    });
  };
  const unpublish = async () => {
    try {
      const answer = await savePartner(() => menu.unpublishMenu(...outlet, actor));
      if ("error" in answer) return answer;
      setDone("Menu unpublished. All items marked as draft/offline.");
      setLeaving(false);
      return undefined;
    } catch (failure) {
      return `Unpublish failed: ${sentenceOf(failure)}`;
    }
  };

  return (
    <Dialog
      title="Publish Menu & Catalog to Live Channels"
      subtitle="Validate all food prices, categories, and dietary tags before pushing live."
      width={680}
      busy={isBusy}
      error={error}
      onClose={onClose}
      footer={
        <>
          {isLive && (
            <Button variant="subtle" color="gray" mr="auto" disabled={isBusy} onClick={() => setLeaving(true)}>
              Unpublish Menu
            </Button>
          )}
          <Button variant="default" onClick={onClose}>
            Cancel
          </Button>
          <Button disabled={!report.canPublish} loading={isBusy} onClick={() => void publish()}>
            {isLive ? "Republish Live Updates" : "Publish Menu Now"}
          </Button>
        </>
      }
    >
      <div className={styles.publishing}>
        <dl className={styles.status}>
          <div>
            <dt>Current Status</dt>
            <dd>
              <StateBadge tone={isLive ? "green" : "yellow"}>{isLive ? "PUBLISHED (LIVE)" : publishStatus}</StateBadge>
            </dd>
          </div>
          <div>
            <dt>Manifest Version</dt>
            <dd>v{version}</dd>
          </div>
        </dl>
        <p className={styles.hint}>
          For now the menu lives on this device only: no guest and no delivery platform sees it yet.
        </p>
        {done && (
          <p className={styles.done} role="status">
            <CircleCheck size={18} aria-hidden /> {done}
          </p>
        )}
        <Checklist report={report} checkedAt={checkedAt} onCheck={() => setCheckedAt(nowMs())} />
        <p className={styles.hint}>
          Publishing updates the customer-facing digital menu in real-time with zero downtime. Order calculations will
          immediately reflect published portion variants and add-on pricing.
        </p>
      </div>
      {isLeaving && (
        <Confirm
          danger
          title="Unpublish this menu?"
          message="Unpublish this menu? Digital QR menus and online ordering channels will display the catalog as temporarily offline."
          confirmLabel="Unpublish Menu"
          onConfirm={unpublish}
          onCancel={() => setLeaving(false)}
        />
      )}
    </Dialog>
  );
}

interface ChecklistProps {
  report: MenuPublishValidation;
  checkedAt: number;
  onCheck(): void;
}

function Checklist({ report, checkedAt, onCheck }: ChecklistProps) {
  return (
    <section>
      <div className={styles.checkHead}>
        <h3>Pre-Flight Validation Checklist</h3>
        <span className={styles.hint}>Checked at {time12(checkedAt)}</span>
        <Button variant="subtle" color="accent" leftSection={<RefreshCw size={16} aria-hidden />} onClick={onCheck}>
          Re-Check
        </Button>
      </div>
      <ul className={styles.checks}>
        {checklist.map(([name, faults]) => {
          const holds = !report.errors.some((error) => faults.test(error));
          return (
            <li key={name} data-tone={holds ? "good" : "bad"}>
              {holds ? <CircleCheck size={18} aria-hidden /> : <CircleX size={18} aria-hidden />}
              <span>{name}</span>
              <b>{holds ? "Pass" : "Not yet"}</b>
            </li>
          );
        })}
        {report.errors.map((error, at) => (
          <li key={at} data-tone="bad">
            <TriangleAlert size={18} aria-hidden /> <span>{error}</span>
          </li>
        ))}
        {report.warnings.map((warning, at) => (
          <li key={at} data-tone="warn">
            <TriangleAlert size={18} aria-hidden /> <span>{warning}</span>
          </li>
        ))}
      </ul>
    </section>
  );
}
