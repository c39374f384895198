/** Sets a new console password, proven by a mailed key or the server's own secret. */
import { Button, PasswordInput, TextInput } from "@mantine/core";
import { useState } from "react";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { Note } from "../../../ui/page/signIn/Note.tsx";
import styles from "../../../ui/page/signIn/SignInPage.module.css";
import { adminRequest, keepAdminToken } from "../adminRequest.ts";
import type { AuthMeta } from "./authMeta.ts";

/** Why two typed passwords will not do; nothing when they will. */
export function faultOfPasswords(password: string, again: string, mismatch: string): string | undefined {
  // Spaces at either end don't count, so "abc1234 " measures 7 and is refused, as are eight
  // blanks. Length is judged first: a pair that is both too short and unequal is reported as too
  // short.
  if (password.trim().length < 8) return "Strong Super Admin password must be at least 8 characters.";
  // Both sides are trimmed, so a stray space typed into one field is no mismatch. The caller
  // supplies the wording because the two forms that use this check phrase it differently.
  return password.trim() === again.trim() ? undefined : mismatch;
}

/**
 * Holds two separate errands on one form: mailing a key to the chosen address, and saving a new
 * password with that key. They share the address and the error line but not their busy state, so a
 * key can be requested again while the typed passwords stay in place.
 */
export function RecoveryForm({ meta, onBack }: { meta: AuthMeta; onBack(): void }) {
  const [chosen, setChosen] = useState("");
  // Worked out on each render instead of being stored, so it follows the server's answer when that
  // comes after the first drawing. A tapped address wins, then the recovery address, then the
  // authorized one. Lower case lets the chips find their match whatever capitals the server uses.
  const target = (chosen || meta.recoveryEmail || meta.authorizedEmail).trim().toLowerCase();
  const [sentNote, setSentNote] = useState("");
  const [key, setKey] = useState("");
  const [password, setPassword] = useState("");
  const [again, setAgain] = useState("");
  const sending = useSaving();
  const saving = useSaving();
  // One line shows the faults of both errands, and that of sending comes first. An old sending
  // fault would therefore hide a newer one from saving, which is why both errands clear the two
  // together.
  const error = sending.error ?? saving.error;
  const clear = () => {
    sending.clearError();
    saving.clearError();
  };

  const send = () =>
    sending.save(async () => {
      clear();
      // Drops the earlier confirmation, so a failed resend can't stand beside a note that says a
      // key was sent. The button also reads "Send Master Key" again until this attempt succeeds.
      setSentNote("");
      const answer = await adminRequest<{ message?: string; smtpError?: string }>("/forgot-password/request", {
        body: { email: target },
        refused: "Failed to send Admin recovery email via SMTP.",
        lost: "Failed to send the Master Recovery Key.",
      });
      if (!answer.success) return answer.message;
      setSentNote(answer.message || `One-Time Master Recovery Key sent to ${target}.`);
      return undefined;
    });
  const save = () =>
    saving.save(async () => {
      clear();
      // Checked before the request: a short or unequal pair comes back as the form's error and
      // nothing is sent.
      const fault = faultOfPasswords(password, again, "New password and confirmation do not match.");
      if (fault) return fault;
      // The mailed key and the server's secret travel in the same field; the form doesn't tell
      // them apart and leaves that to the server.
      const answer = await adminRequest<{ adminToken?: string }>("/forgot-password/reset", {
        body: { email: target, newPassword: password, masterSecret: key.trim() },
        refused: "Unable to set Super Admin password.",
        lost: "Failed to set Super Admin password.",
      });
      if (!answer.success) return answer.message;
      // Reached only after a success, so a refused reset leaves the token already held as it was.
      keepAdminToken(answer.adminToken ?? "");
      return undefined;
    });

  return (
    <form
      className={styles.form}
      noValidate
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page, losing what
        // was typed.
        event.preventDefault();
        void save();
      }}
    >
      <header>
        <small>Authorized Owner Recovery Only</small>
        <h1 className={styles.heading}>Set / Reset Super Admin Password</h1>
      </header>
      <div>
        <p className={styles.lead}>
          Authorized Recovery Gmail: <b>{target}</b>
        </p>
        <Chips
          wrap
          label="Authorized Recovery Gmail"
          items={meta.authorizedEmails}
          value={meta.authorizedEmails.find((email) => email.toLowerCase() === target) ?? ""}
          onChange={setChosen}
        />
      </div>
      <div>
        <p className={styles.lead}>Send a Master Recovery Key to Gmail</p>
        <Button variant="default" fullWidth loading={sending.isBusy} onClick={() => void send()}>
          {sentNote ? "Resend Master Key" : "Send Master Key"}
        </Button>
      </div>
      <Note tone="info">{sentNote}</Note>
      <TextInput
        label="One-Time Master Recovery Key (XRN-…) or Server Secret *"
        placeholder="e.g. XRN-HB5Q2-…"
        autoComplete="off"
        value={key}
        onChange={(event) => setKey(event.currentTarget.value)}
      />
      <div className={styles.pair}>
        <PasswordInput
          label="New Strong Password *"
          placeholder="Minimum 8 characters"
          autoComplete="new-password"
          value={password}
          onChange={(event) => setPassword(event.currentTarget.value)}
        />
        <PasswordInput
          label="Confirm New Password *"
          placeholder="Re-enter strong password"
          autoComplete="new-password"
          value={again}
          onChange={(event) => setAgain(event.currentTarget.value)}
        />
      </div>
      <Note tone="error">{error}</Note>
      <Button type="submit" size="lg" loading={saving.isBusy}>
        Save Strong Password & Unlock →
      </Button>
      <button type="button" className={styles.link} onClick={onBack}>
        Login
      </button>
    </form>
  );
}
