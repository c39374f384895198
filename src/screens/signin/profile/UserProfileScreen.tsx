/** Who is signed in, on which device, with which rights; and where to change name and password. */

import { Button, PasswordInput, TextInput } from "@mantine/core";
import { LifeBuoy, Mail, MessageCircle, Phone } from "lucide-react";
import { useEffect, useState } from "react";
import { APP_VERSION } from "../../../config/appVersion.ts";
import { buildSupportWhatsAppLink, COMPANY_CONTACT } from "../../../config/companyContact.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { STAFF_MODULES } from "../../../shared/staffModules.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Note } from "../../../ui/page/signIn/Note.tsx";
import { useServer } from "../../../ui/page/useServer.ts";
import { useSession } from "../../../ui/page/useSession.ts";
import { useSync } from "../../../ui/page/useSync.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import { usePasswordChange } from "../../../ui/staff/usePasswordChange.ts";
import { useProof } from "../../../ui/staff/useProof.tsx";
import { type AuthUser, getEffectiveAuthSession, refreshStoredSession } from "../../../utils/apiBase.ts";
import { callServer } from "../../../utils/callServer.ts";
import { detectDeviceInfo } from "./deviceInfo.ts";
import styles from "./UserProfileScreen.module.css";

export default function UserProfileScreen({ actor, openView }: ViewProps) {
  const session = useSession();
  return (
    <div className={styles.page}>
      <header className={styles.identity}>
        {actor.photoUrl ? (
          <img className={styles.photo} src={actor.photoUrl} alt="" />
        ) : (
          <span className={styles.photo} aria-hidden>
            {(actor.name || "S").charAt(0).toUpperCase()}
          </span>
        )}
        <div className={styles.names}>
          <h1>
            {actor.name || "Shop Owner"} <StateBadge tone="green">Verified Account</StateBadge>
          </h1>
          <p className={styles.second}>{actor.email || actor.mobile || "Active Account"}</p>
          <p className={styles.second}>
            User ID: {actor.id} · Quenvo v{APP_VERSION}
          </p>
        </div>
        <div className={styles.role}>
          <span className={styles.second}>Assigned Role</span>
          <strong>{session?.user.staffTitle || actor.roleCode}</strong>
          <span className={styles.second}>{session?.tenant.name || "Active Shop Workspace"}</span>
        </div>
      </header>
      <div className={styles.pair}>
        {/* Who has no e-mail address is shown by the mobile number everywhere; as an address it could not be saved. */}
        <PersonalForm
          name={actor.name}
          email={actor.email.includes("@") ? actor.email : ""}
          mobile={actor.mobile}
          isListed={!!actor.roleCode && actor.roleCode !== "OWNER"}
        />
        <PasswordForm />
      </div>
      <DeviceSection workspace={session?.tenant.name || "Quenvo Counter"} />
      <div className={styles.pair}>
        <section className={styles.section}>
          <h2>Privilege & Role Governance</h2>
          <p className={styles.second}>
            Role elevations and permissions are strictly controlled by the Primary Tenant Owner or Super Admin.
          </p>
          <div className={styles.chips}>
            {STAFF_MODULES.filter(({ key }) => actor.allowedModules.includes(key)).map(({ key, label }) => (
              <StateBadge key={key}>✓ {label}</StateBadge>
            ))}
          </div>
        </section>
        <SupportSection onHelp={() => openView("help-support")} />
      </div>
    </div>
  );
}

interface PersonalFormProps {
  name: string;
  email: string;
  mobile: string;
  /** On the shop's staff list, under what its owner wrote there. */
  isListed: boolean;
}

function PersonalForm({ name, email, mobile, isListed }: PersonalFormProps) {
  const toast = useToast(4000);
  const { isBusy, error, save: run } = useSaving();
  const { proof, fields: proofFields, hear } = useProof();
  const [form, setForm] = useState({ name, email, mobile });
  useEffect(() => setForm({ name, email, mobile }), [name, email, mobile]);

  const save = () =>
    run(async () => {
      const asked = getEffectiveAuthSession();
      const typed = { name: form.name.trim(), email: form.email.trim(), mobile: form.mobile.trim() };
      const answer = await callServer<{ user?: AuthUser }>("/api/auth/update-profile", {
        body: { ...typed, ...proof },
        refused: "Unable to save profile.",
      });
      hear(answer);
      if (!answer.success) return answer;
      const { user } = answer;
      if (asked) {
        const fullName = user?.fullName || typed.name;
        refreshStoredSession({
          ...asked,
          user: {
            ...asked.user,
            fullName,
            name: fullName,
            email: user?.email ?? typed.email,
            phoneNumber: user?.phoneNumber ?? typed.mobile,
          },
        });
      }
      toast.success("Profile details saved successfully!");
      return undefined;
    });

  const field = (key: keyof typeof form) => ({
    value: form[key],
    onChange: (event: { currentTarget: { value: string } }) => setForm({ ...form, [key]: event.currentTarget.value }),
  });
  return (
    <form
      className={styles.section}
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        save();
      }}
    >
      <h2>Personal Information</h2>
      {isListed && (
        <p className={styles.second}>
          What you change here is for your own sign-in. On bills and in the payroll you stay as the shop's owner has
          listed you.
        </p>
      )}
      <Note tone="error">{error}</Note>
      <TextInput label="Full Name" required autoComplete="name" {...field("name")} />
      <TextInput
        label="Gmail / Email Address"
        type="email"
        placeholder="owner@example.com"
        autoComplete="email"
        {...field("email")}
      />
      <TextInput
        label="Mobile Number"
        type="tel"
        required
        placeholder="+91 98765 43210"
        autoComplete="tel"
        {...field("mobile")}
      />
      {proofFields}
      <Button type="submit" loading={isBusy}>
        Save Profile Changes
      </Button>
    </form>
  );
}

function PasswordForm() {
  const { form, fill, submit, isBusy, message, proofFields } = usePasswordChange({
    minLength: 6,
    tooShort: "New password must be at least 6 characters long.",
    notSame: "New password and confirmation do not match.",
    failed: "Password update failed.",
    done: "Security password updated successfully! Active session remains signed in.",
  });
  return (
    <form className={styles.section} onSubmit={(event) => void submit(event)}>
      <h2>Security & Change Password</h2>
      {message && <Note tone={message.ok ? "info" : "error"}>{message.text}</Note>}
      <PasswordInput
        label="Current Password (Leave blank if first time setting password)"
        placeholder="Enter current password"
        autoComplete="current-password"
        value={form.current}
        onChange={(event) => fill("current", event.currentTarget.value)}
      />
      {proofFields}
      <PasswordInput
        label="New Password"
        placeholder="At least 6 characters"
        required
        autoComplete="new-password"
        value={form.next}
        onChange={(event) => fill("next", event.currentTarget.value)}
      />
      <PasswordInput
        label="Confirm New Password"
        placeholder="Re-enter new password"
        required
        autoComplete="new-password"
        value={form.confirmation}
        onChange={(event) => fill("confirmation", event.currentTarget.value)}
      />
      <Button type="submit" variant="default" loading={isBusy}>
        Update Security Password
      </Button>
    </form>
  );
}

function DeviceSection({ workspace }: { workspace: string }) {
  const { isOnline, isShared, isPending } = useSync();
  const [device] = useState(detectDeviceInfo);
  const connection = useConnection(isOnline, device.platformLabel !== "Web Browser");
  return (
    <section className={styles.section}>
      <h2>
        Active Session & Device Information
        <StateBadge tone={isOnline ? "green" : "yellow"}>
          {isOnline ? `Online${isShared ? " · Cloud Sync Active" : ""}` : "Offline · Local POS Mode"}
        </StateBadge>
      </h2>
      <div className={styles.card}>
        <strong>
          {device.platformLabel} — {device.osName} <StateBadge tone="accent">ACTIVE SESSION</StateBadge>
        </strong>
        <p className={styles.second}>
          {device.browserName} · App v{APP_VERSION}
        </p>
        <p className={styles.second}>
          IP / Network: {connection.ipAddress} ·{" "}
          {isOnline ? `Online${isShared && !isPending ? " & Synced" : ""}` : "Offline Mode"} · Workspace: {workspace}
        </p>
        <p className={styles.second}>Logged in: {connection.loginTimestamp}</p>
      </div>
    </section>
  );
}

function SupportSection({ onHelp }: { onHelp(): void }) {
  const { primaryEmail, secondaryEmail, primaryPhoneDigits } = COMPANY_CONTACT;
  const phones = [
    [COMPANY_CONTACT.primaryPhoneDisplay, COMPANY_CONTACT.primaryTelHref],
    [COMPANY_CONTACT.secondaryPhoneDisplay, COMPANY_CONTACT.secondaryTelHref],
  ].filter(([display]) => display);
  return (
    <section className={styles.section}>
      <h2>Official Support & Helpline</h2>
      <div>
        {[primaryEmail, secondaryEmail].filter(Boolean).map((email, at) => (
          <a key={email} className={styles.contact} href={`mailto:${email}`}>
            <Mail size={18} aria-hidden /> Support Email {at + 1}: {email}
          </a>
        ))}
        {phones.map(([display, href]) => (
          <a key={display} className={styles.contact} href={href}>
            <Phone size={18} aria-hidden /> {display}
          </a>
        ))}
        {primaryPhoneDigits && (
          <a
            className={styles.contact}
            href={buildSupportWhatsAppLink(primaryPhoneDigits)}
            target="_blank"
            rel="noreferrer"
          >
            <MessageCircle size={18} aria-hidden /> WhatsApp Desk
          </a>
        )}
        <Button variant="default" leftSection={<LifeBuoy size={18} aria-hidden />} onClick={onHelp}>
          Submit Shikayat / Request →
        </Button>
      </div>
    </section>
  );
}

const asText = (time: string | number): string => dateTimeText(time);

interface SessionInfo {
  ipAddress?: string;
  sessionCreatedAt?: string;
}

/** The address by which the server knows this device, and since when. */
function useConnection(isOnline: boolean, isDesktop: boolean) {
  const { answer, refusal } = useServer<SessionInfo>("/api/auth/session-info");
  const [openedAt] = useState(() => asText(Date.now()));
  const place = () => {
    if (answer) return answer.ipAddress || "Encrypted Local / LAN";
    if (!refusal) return "Resolving active connection...";
    if (refusal.httpStatus > 0) return isOnline ? "Connected (TLS)" : "Offline Mode";
    return isDesktop ? "Desktop Localhost" : "Active Web Session";
  };
  return {
    ipAddress: place(),
    loginTimestamp: answer?.sessionCreatedAt ? asText(answer.sessionCreatedAt) : openedAt,
  };
}
