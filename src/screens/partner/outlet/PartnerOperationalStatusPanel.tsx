/** Whether an outlet is open for partner orders, who changed that last, and the switch. */
import { Button, TextInput } from "@mantine/core";
import { useState } from "react";
import {
  type PartnerActor,
  type RestaurantOperationalStatus,
  type RestaurantPartnerProfile,
  restaurantEngine,
} from "../../../engines/partner/index.ts";
import { savePartner } from "../../../engines/partner/savePartner.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import styles from "./outlet.module.css";

interface PanelProps {
  profile: RestaurantPartnerProfile;
  actor: PartnerActor;
}

export function PartnerOperationalStatusPanel({ profile, actor }: PanelProps) {
  const [requested, setRequested] = useState<RestaurantOperationalStatus>();
  const isOpen = profile.operationalStatus === "OPEN";
  const isApproved = profile.approvalStatus === "APPROVED";
  const isSuspended = profile.approvalStatus === "SUSPENDED";
  return (
    <section className={styles.panel}>
      <PageTitle
        section
        title="Restaurant Operational Status"
        badge={<StateBadge tone={isOpen ? "green" : "red"}>{profile.operationalStatus}</StateBadge>}
        line="Controls live store availability. Does not alter accounting or financial ledgers."
      />
      <dl className={styles.facts}>
        <dt>Last Changed: </dt>
        <dd>{profile.operationalStatusChangedAt ? dateTimeText(profile.operationalStatusChangedAt) : "N/A"}</dd>
        <dt>Changed By: </dt>
        <dd>{profile.operationalStatusChangedBy || "System"}</dd>
        <dt>Reason: </dt>
        <dd>{profile.operationalStatusReason || "Standard operation"}</dd>
      </dl>
      <div className={styles.keys}>
        {isOpen ? (
          <Button variant="default" disabled={isSuspended} onClick={() => setRequested("CLOSED")}>
            Close Restaurant Now
          </Button>
        ) : (
          <Button disabled={!isApproved} onClick={() => setRequested("OPEN")}>
            Open Restaurant for Orders
          </Button>
        )}
      </div>
      <p className={styles.note}>
        Orders written at this counter are taken while the outlet is closed, too.
        {!isApproved && ` It opens only once it is APPROVED; it is ${profile.approvalStatus} now.`}
      </p>
      {requested && (
        <StatusDialog requested={requested} profile={profile} actor={actor} onClose={() => setRequested(undefined)} />
      )}
    </section>
  );
}

interface StatusDialogProps extends PanelProps {
  requested: RestaurantOperationalStatus;
  onClose(): void;
}

function StatusDialog({ requested, profile, actor, onClose }: StatusDialogProps) {
  const isOpening = requested === "OPEN";
  const form = useForm({ reason: isOpening ? "Regular service hours start" : "Kitchen closing / end of shift" });
  return (
    <FormDialog
      title={`Confirm Restaurant ${isOpening ? "Opening" : "Closure"}`}
      subtitle={
        isOpening
          ? "Opening the restaurant makes the catalog active for incoming orders and kitchen staff."
          : "Closing the restaurant will immediately pause incoming partner orders."
      }
      form={form}
      saveLabel={`Confirm ${requested}`}
      onSave={({ reason }) =>
        savePartner(() =>
          restaurantEngine.setRestaurantOperationalStatus(
            ...([profile.id, profile.businessId, requested, actor, reason.trim()] as const),
          ),
        )
      }
      onClose={onClose}
    >
      <TextInput
        label="Reason / Internal Note"
        placeholder="e.g. Regular shift opening, kitchen maintenance, rain delay..."
        {...form.field("reason")}
      />
    </FormDialog>
  );
}
