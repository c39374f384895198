/*
 * Sums up the customer's account and offers the most common actions on it. A ticket that waits for
 * the customer comes first, then counts that lead to the other tabs, then the choices about
 * notifications, marketing and the account itself. The data comes in as props: the profile gives
 * the open counts and the settings, the lists give the rest. Changes go through the trust engine
 * and are not kept here, so the page shows them when the parent passes a fresh profile. Moving to
 * another tab is left to the parent's callbacks.
 */
import { Button, Textarea } from "@mantine/core";
import { Download, MapPin, Scale, ShieldCheck } from "lucide-react";
import { useState } from "react";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import {
  type CustomerAddress,
  type CustomerTrustProfile,
  type Grievance,
  NOTIFICATION_CHANNELS,
  type NotificationChannel,
  type NotificationPreference,
  type PrivacyDataRequest,
  type SupportTicket,
  CustomerTrustEngine as trust,
} from "../../../utils/customerTrust/index.ts";
import { asWords } from "../states.ts";
import { useSteps } from "../useSteps.ts";
import type { PrivacyTab } from "./CustomerPrivacyCenter.tsx";
import { actor, customer } from "./customer.ts";
import { downloadOwnData } from "./DataRequests.tsx";
import styles from "./Overview.module.css";

interface OverviewProps {
  profile: CustomerTrustProfile;
  addresses: readonly CustomerAddress[];
  requests: readonly PrivacyDataRequest[];
  tickets: readonly SupportTicket[];
  grievances: readonly Grievance[];
  /**
   * Only changes the tab; `onReply` also says which ticket is to be open there.
   */
  onShow(tab: PrivacyTab): void;
  onReply(ticketId: string): void;
}

export function Overview({ profile, addresses, requests, tickets, grievances, onShow, onReply }: OverviewProps) {
  const [isLeaving, setLeaving] = useState(false);
  const step = useSteps();
  // The first one in the order of the list. If several wait, only this one is shown, and the next
  // takes its place once this one has another status.
  const waiting = tickets.find(({ status }) => status === "WAITING_FOR_CUSTOMER");
  // Undefined when no address is marked as default, so its name must be read behind a check.
  const usual = addresses.find(({ isDefault }) => isDefault);
  // Asks only for a `status`, so tickets, requests and grievances all fit. Several statuses add up
  // to one number: tickets that are OPEN, RESOLVED, CLOSED and CLOSED give 3 for "RESOLVED",
  // "CLOSED".
  const countOfStatus = (records: readonly { status: string }[], ...wanted: string[]) =>
    records.filter(({ status }) => wanted.includes(status)).length;
  const resolved = countOfStatus(tickets, "RESOLVED", "CLOSED");
  const completed = countOfStatus(requests, "COMPLETED");
  // A dismissed grievance counts as settled too, because it has been decided, if not in the
  // customer's favour.
  const settled = countOfStatus(grievances, "RESOLVED", "DISMISSED");
  // Every status other than ACTIVE brings the button for reactivation, not just one that means
  // deactivated.
  const isActive = profile.accountStatus === "ACTIVE";

  // The big numbers for tickets and privacy requests come from the profile and count only what is
  // open, while those for addresses and grievances are the length of the list. The marketing
  // switch shows the consent in the profile and has no state of its own, so its position follows
  // what the engine has recorded.
  return (
    <div className={styles.overview}>
      {waiting && (
        <section className={styles.waiting} data-ink="">
          <div>
            <h2>Support waits for your answer</h2>
            <p>
              {waiting.subject} · {rowTime(waiting.updatedAt)}
            </p>
          </div>
          <MainButton onClick={() => onReply(waiting.ticketId)}>Read and reply</MainButton>
        </section>
      )}
      <StatStrip label="Your account">
        <StatCard
          label="Saved addresses"
          value={String(addresses.length)}
          lines={[usual ? `${usual.customLabel || asWords(usual.label)} is the default` : "None yet"]}
          onClick={() => onShow("addresses")}
        />
        <StatCard
          label="Open tickets"
          value={String(profile.openSupportTicketsCount)}
          lines={[`${resolved} resolved`]}
          onClick={() => onShow("tickets")}
        />
        <StatCard
          label="Privacy requests"
          value={String(profile.activePrivacyRequestsCount)}
          lines={[`${completed} completed`]}
          onClick={() => onShow("data")}
        />
        <StatCard
          label="Grievances"
          value={String(grievances.length)}
          lines={[grievances.length ? `${settled} settled` : "None filed"]}
          onClick={() => onShow("grievances")}
        />
      </StatStrip>
      <div className={styles.columns}>
        <section>
          <h2>Who may write to you</h2>
          <Notifications preferences={profile.notificationPreferences} />
        </section>
        <section>
          <h2>Your data</h2>
          <div className={styles.marketing}>
            <SwitchField
              label={
                <>
                  <b>Marketing communications</b>
                  <small>{profile.marketingConsentAccepted ? "You get offers." : "Nobody sends you offers."}</small>
                </>
              }
              checked={profile.marketingConsentAccepted}
              onChange={(optIn) =>
                step(
                  () => trust.updateMarketingConsent(customer.id, customer.email, optIn, "ACCOUNT_SETTINGS", actor),
                  optIn ? "Marketing communications enabled" : "Opted out of marketing communications",
                )
              }
            />
          </div>
          <ListRow
            icon={<Download size={18} />}
            name="Download my data"
            details="Profile, addresses, choices, consents and orders, as one file"
            onClick={() => step(downloadOwnData, "Your personal data package has been downloaded.")}
          />
          <ListRow
            icon={<ShieldCheck size={18} />}
            name="Ask for a correction or deletion"
            details="The privacy team answers here"
            onClick={() => onShow("data")}
          />
          <ListRow
            icon={<MapPin size={18} />}
            name="Addresses"
            details={addresses.map(({ customLabel, label }) => customLabel || asWords(label)).join(", ") || "None yet"}
            onClick={() => onShow("addresses")}
          />
          <ListRow
            icon={<Scale size={18} />}
            name="File a grievance"
            details="The Grievance Officer has 15 days"
            onClick={() => onShow("grievances")}
          />
          <p className={styles.leave}>
            {isActive ? (
              <Button variant="subtle" color="gray" onClick={() => setLeaving(true)}>
                Deactivate account
              </Button>
            ) : (
              <Button
                onClick={() =>
                  step(() => trust.reactivateAccount(customer.id, actor), "Account reactivated successfully!")
                }
              >
                Reactivate account
              </Button>
            )}
          </p>
        </section>
      </div>
      {isLeaving && <DeactivationForm onClose={() => setLeaving(false)} />}
    </div>
  );
}

/**
 * As a Record over the channel type it must name every channel: one that is added to the type
 * fails to compile until it has a name here.
 */
const channelNames: Record<NotificationChannel, string> = {
  email: "Email",
  whatsapp: "WhatsApp",
  sms: "SMS",
  push: "Push",
};

function Notifications({ preferences }: { preferences: readonly NotificationPreference[] }) {
  const toast = useToast(4000, "legal");
  const step = useSteps();
  // Works out what the category would look like after the click, refuses if that breaks the rule
  // for required ones, and otherwise sends the full list of preferences with this one replaced.
  const flip = (chosen: NotificationPreference, channel: NotificationChannel) => {
    // Builds a new object, because `chosen` belongs to the profile and must not be changed in
    // place. With email on and sms off, a click on sms gives both on.
    const channels = { ...chosen.channels, [channel]: !chosen.channels[channel] };
    // Looks at the result and not at the click. A required category with only email on would end
    // with no true value, so switching email off is refused; with sms on as well, it passes.
    // Categories that are not required may be switched off entirely.
    if (chosen.isRequired && !Object.values(channels).includes(true)) {
      toast.error("Required transactional categories must have at least one delivery channel enabled.");
      // Nothing has been saved at this point, and since the checkbox takes its state from the
      // preference, it stays ticked.
      return;
    }
    // Comparing by identity works because `chosen` comes from a row of this same array; a copy
    // would match nothing and the change would be lost. The other categories go along as they are,
    // since the call takes the list as a whole.
    const changed = preferences.map((known) => (known === chosen ? { ...known, channels } : known));
    step(() => trust.updateNotificationPreferences(customer.id, changed, actor), "Notification preference saved");
  };
  // The label of each checkbox names category and channel together: the channel alone would sound
  // the same in every row to a screen reader. The channel name inside the cell is therefore for
  // the eye only.
  return (
    <table className={styles.notifications}>
      <thead>
        <tr>
          <th scope="col">About</th>
          {NOTIFICATION_CHANNELS.map((channel) => (
            <th key={channel} scope="col">
              {channelNames[channel]}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {preferences.map((preference) => (
          <tr key={preference.category}>
            <th scope="row">
              <b>{preference.label}</b> {preference.isRequired && <StateBadge>Required</StateBadge>}
              <small>{preference.description}</small>
            </th>
            {NOTIFICATION_CHANNELS.map((channel) => (
              <td key={channel}>
                <label>
                  <input
                    type="checkbox"
                    aria-label={`${preference.label}: ${channelNames[channel]}`}
                    checked={preference.channels[channel]}
                    onChange={() => flip(preference, channel)}
                  />
                  <span aria-hidden>{channelNames[channel]}</span>
                </label>
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

/**
 * Only asks for the reason and sends it. The button on the overview turns into the one for
 * reactivation by itself, when the profile comes back with a status that is not ACTIVE.
 */
function DeactivationForm({ onClose }: { onClose(): void }) {
  const toast = useToast(4000, "legal");
  // Filled in beforehand so that the form can be sent as it is. There is no check, so a reason
  // that was emptied is passed on as "".
  const form = useForm({ reason: "Taking a break from ordering" });
  return (
    <FormDialog
      title="Deactivate your account?"
      subtitle="Addresses, requests and bills stay, and you can come back at any time."
      form={form}
      saveLabel="Deactivate account"
      danger
      onSave={({ reason }) => {
        trust.requestAccountDeactivation(customer.id, reason, actor);
        // Follows the engine call, so an error thrown there leaves this message out.
        toast.success("Account deactivated. You may reactivate at any time.");
      }}
      onClose={onClose}
    >
      <Textarea label="Reason" data-autofocus rows={2} {...form.field("reason")} />
    </FormDialog>
  );
}
