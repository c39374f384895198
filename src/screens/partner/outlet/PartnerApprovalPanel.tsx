/** Where an outlet stands on its way to the platform's approval, and the next step of whoever looks at it. */
import { Button, TextInput } from "@mantine/core";
import { useState } from "react";
import {
  type PartnerActor,
  type RestaurantApprovalStatus,
  type RestaurantPartnerProfile,
  restaurantEngine,
} from "../../../engines/partner/index.ts";
import { isPlatformAdmin } from "../../../engines/partner/kyc.ts";
import { refused } from "../../../shared/refused.ts";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { SaveNotice } from "./OutletForm.tsx";
import styles from "./outlet.module.css";
import { usePartnerSave } from "./usePartnerSave.ts";

/**
 * Keyed by the whole status type, so a new status does not compile until it has a label, a tone
 * and a line. The panel can therefore look up its state without a fallback.
 */
const states: Record<RestaurantApprovalStatus, { label: string; tone: BadgeTone; line: string }> = {
  DRAFT: { label: "Draft", tone: "gray", line: "Fill in the outlet's details, then submit them." },
  SUBMITTED: { label: "Submitted", tone: "yellow", line: "The application waits for the platform's review." },
  UNDER_REVIEW: { label: "Under Review", tone: "blue", line: "The platform is looking at the application." },
  APPROVED: { label: "Approved", tone: "green", line: "The outlet may open for orders." },
  REJECTED: { label: "Rejected", tone: "red", line: "Something has to be corrected before it is submitted again." },
  SUSPENDED: { label: "Suspended", tone: "red", line: "The platform has stopped this outlet; nothing can be changed." },
};

interface PanelProps {
  profile: RestaurantPartnerProfile;
  actor: PartnerActor;
}

export function PartnerApprovalPanel({ profile, actor }: PanelProps) {
  const { id, businessId, approvalStatus, rejectionReason } = profile;
  // One saving state for the whole panel, handed on to AdminControls too. The outcome of an
  // admin's action appears in the notice at the top, and the submit button shows as loading while
  // such an action runs.
  const saving = usePartnerSave();
  // Hiding the controls unmounts them, so a reason typed there but not yet sent is gone when they
  // are shown again.
  const [isAdminShown, setAdminShown] = useState(false);
  // Decides only what is drawn here. The actor goes along with each engine call as well.
  const isAdmin = isPlatformAdmin(actor);
  const state = states[approvalStatus];
  // The label doubles as the condition for the button: a draft and a rejected application find
  // one, while an approved outlet, say, gets undefined and no submit button.
  const submitLabel = { DRAFT: "Submit for Compliance Review", REJECTED: "Resubmit Corrected Application" }[
    approvalStatus as string
  ];
  // The engine call is passed as a function, so it runs inside save, which gets the success text
  // beside it. First submission and resubmission take this same path; only the button's label
  // differs.
  const submit = () =>
    void saving.save(
      () => restaurantEngine.submitRestaurantForApproval(id, businessId, actor),
      "Restaurant application submitted successfully! Under review by platform compliance.",
    );
  // The row of buttons is left out when it would be empty. The admin controls ask for the role as
  // well as the toggle, so they disappear if the actor stops being an admin while they are open.
  return (
    <section className={styles.panel}>
      <PageTitle
        section
        title="Restaurant Verification & Approval"
        badge={<StateBadge tone={state.tone}>{state.label}</StateBadge>}
        line={state.line}
      />
      <SaveNotice {...saving} />
      {approvalStatus === "REJECTED" && rejectionReason && (
        <div className={styles.feedback}>
          <strong>Compliance Review Feedback</strong>
          <p>{rejectionReason}</p>
          <p>Update the requested details in the sections below, then click "Resubmit Corrected Application".</p>
        </div>
      )}
      {approvalStatus === "APPROVED" && (
        <dl className={styles.facts}>
          <dt>Approved By:</dt>
          <dd>{profile.approvedBy || "Platform Admin"}</dd>
          <dt>Approval Date:</dt>
          <dd>{profile.approvedAt ? new Date(profile.approvedAt).toLocaleDateString("en-IN") : "N/A"}</dd>
          <dt>Notes:</dt>
          <dd>{profile.approvalNotes || "Full compliance verified"}</dd>
        </dl>
      )}
      {(submitLabel || isAdmin) && (
        <div className={styles.keys}>
          {submitLabel && (
            <Button loading={saving.isBusy} onClick={submit}>
              {submitLabel}
            </Button>
          )}
          {isAdmin && (
            <Button variant="default" aria-expanded={isAdminShown} onClick={() => setAdminShown(!isAdminShown)}>
              {isAdminShown ? "Exit Admin Simulator" : "Admin Review Simulator"}
            </Button>
          )}
        </div>
      )}
      {isAdmin && isAdminShown && <AdminControls profile={profile} actor={actor} saving={saving} />}
      <p className={styles.note}>
        Applications stay on this device: nobody receives them yet, so an outlet waits here until the platform is
        connected.
      </p>
    </section>
  );
}

/**
 * These words key the steps below and also reach the screen, as in "Action 'APPROVE' completed
 * successfully!", so renaming one changes the notice.
 */
type AdminAction = "REVIEW" | "APPROVE" | "REJECT" | "SUSPEND" | "REACTIVATE";

/**
 * Offers only the actions that fit the present status: review, approve and reject for a submitted
 * outlet, the last two for one under review, suspend for an approved one, reactivate for a
 * suspended one. A draft or a rejected outlet gets the heading alone.
 */
function AdminControls({ profile, actor, saving }: PanelProps & { saving: ReturnType<typeof usePartnerSave> }) {
  const { id, approvalStatus } = profile;
  // Each reason has a state of its own, so text typed for a rejection does not turn up as the
  // reason for suspending the same outlet after it was approved.
  const [rejection, setRejection] = useState("");
  const [suspension, setSuspension] = useState("");
  // Functions, not results: nothing runs until a key hands its step to save. They are made anew in
  // each render, so they see the text as last typed.
  const steps: Record<AdminAction, () => unknown> = {
    REVIEW: () => restaurantEngine.startRestaurantReview(id, actor),
    APPROVE: () => restaurantEngine.approveRestaurant(id, actor, "Approved by platform compliance officer."),
    // A reason of blanks trims to nothing and is refused here, without the engine being asked.
    // "Menu missing " is passed on as "Menu missing".
    REJECT: () =>
      rejection.trim()
        ? restaurantEngine.rejectRestaurantApplication(id, rejection.trim(), actor)
        : refused("REASON_MISSING", "Rejection reason is required"),
    // Same rule as for a rejection, but read from the suspension field.
    SUSPEND: () =>
      suspension.trim()
        ? restaurantEngine.suspendRestaurant(id, suspension.trim(), actor)
        : refused("REASON_MISSING", "Suspension reason is required"),
    // Asks for no reason, so its key stands without a text field.
    REACTIVATE: () => restaurantEngine.reactivateRestaurant(id, actor),
  };
  // Makes the button for one step. All keys share the panel's busy state, so while one action is
  // being saved no second one can be started, and neither can one during a submission.
  const key = (action: AdminAction, label: string) => (
    <Button
      variant="default"
      disabled={saving.isBusy}
      onClick={() => void saving.save(steps[action], `Action '${action}' completed successfully!`)}
    >
      {label}
    </Button>
  );
  // Both statuses allow a decision, so an application can be approved or rejected straight from
  // "SUBMITTED", without being set under review first.
  const isInReview = approvalStatus === "SUBMITTED" || approvalStatus === "UNDER_REVIEW";
  return (
    <div className={styles.form}>
      <PageTitle
        section
        title="Platform Compliance Admin Control Panel (Simulator)"
        line="Simulate administrative actions strictly requiring platform privileges (SUPER_ADMIN / ADMIN)."
      />
      {isInReview && (
        <>
          <div className={styles.keys}>
            {approvalStatus === "SUBMITTED" && key("REVIEW", "1. Set to Under Review")}
            {key("APPROVE", "2. Approve Restaurant")}
          </div>
          <div className={styles.keys}>
            <TextInput
              aria-label="Rejection reason"
              placeholder="Enter rejection reason (required)..."
              value={rejection}
              onChange={({ currentTarget }) => setRejection(currentTarget.value)}
            />
            {key("REJECT", "3. Reject Application")}
          </div>
        </>
      )}
      {approvalStatus === "APPROVED" && (
        <div className={styles.keys}>
          <TextInput
            aria-label="Suspension reason"
            placeholder="Enter suspension reason..."
            value={suspension}
            onChange={({ currentTarget }) => setSuspension(currentTarget.value)}
          />
          {key("SUSPEND", "Suspend Account")}
        </div>
      )}
      {approvalStatus === "SUSPENDED" && (
        <div className={styles.keys}>{key("REACTIVATE", "Reactivate Suspended Account")}</div>
      )}
    </div>
  );
}
