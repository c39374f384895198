/** The operator's ways into the console: Google, the password, and a recovery by e-mail. */
import { Button, Divider, PasswordInput, TextInput } from "@mantine/core";
import { useState } from "react";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { GoogleKey } from "../../../ui/page/signIn/GoogleKey.tsx";
import { Note } from "../../../ui/page/signIn/Note.tsx";
import styles from "../../../ui/page/signIn/SignInPage.module.css";
import { SignInPage } from "../../../ui/page/signIn/SignInPage.tsx";
import { adminRequest, keepAdminToken } from "../adminRequest.ts";
import { type AuthMeta, useAuthMeta } from "./authMeta.ts";
import { RecoveryForm } from "./RecoveryForm.tsx";

interface SuperAdminUnlockScreenProps {
  cancelLabel?: string;
  onCancel?(): void;
}

/**
 * Reads the server's sign-in facts once and hands them to both forms, so they agree on the
 * addresses. Both forms stay mounted and are merely hidden, which keeps typed text when the
 * operator goes back and forth. The back link appears only if the caller passes onCancel.
 */
export function SuperAdminUnlockScreen({ cancelLabel = "Back to Home", onCancel }: SuperAdminUnlockScreenProps) {
  const meta = useAuthMeta();
  const [isRecovering, setRecovering] = useState(false);
  return (
    <SignInPage back={onCancel ? { label: cancelLabel, onClick: onCancel } : undefined} wide={isRecovering}>
      {/* Both stay, with what was typed into them. */}
      <div hidden={isRecovering}>
        <SignInForm meta={meta} onForgot={() => setRecovering(true)} />
      </div>
      <div hidden={!isRecovering}>
        <RecoveryForm meta={meta} onBack={() => setRecovering(false)} />
      </div>
    </SignInPage>
  );
}

/**
 * What a sign-in path may answer; both fields are optional because a refusal has no token and a
 * success needs no message.
 */
interface Entry {
  adminToken?: string;
  message?: string;
}

/**
 * Offers two ways in that end in the same step, enter. Nothing is reported to the parent on
 * success: handing the token to keepAdminToken is all this form does with it.
 */
function SignInForm({ meta, onForgot }: { meta: AuthMeta; onForgot(): void }) {
  const { authorizedEmail, authorizedEmails, googleClientId } = meta;
  const [email, setEmail] = useState("");
  const [password, setPassword] = useState("");
  // The password and Google each have their own saving state, so only the way in use shows as
  // busy. They share one error line, where the password's fault comes first.
  const { isBusy, error, save: run, clearError } = useSaving();
  const google = useSaving();
  // Clears both, since a leftover password fault would otherwise cover a later one from Google.
  const clear = () => {
    clearError();
    google.clearError();
  };

  // Sends the proof to the given path and turns the answer into what the saving hooks expect: a
  // text to show as the error, or undefined when the operator is in.
  const enter = async (path: string, body: object, refused: string, lost: string) => {
    const answer = await adminRequest<Entry>(path, { body, refused, lost });
    // A success without a token counts as a refusal, because there would be nothing to keep. The
    // server's own message is preferred, and the caller's wording fills in when there is none.
    if (!answer.success || !answer.adminToken) return answer.message || refused;
    keepAdminToken(answer.adminToken);
    return undefined;
  };
  const enterWithGoogle = (idToken: string) =>
    google.save(() =>
      enter(
        "/google-login",
        { idToken },
        `Access denied. Only ${authorizedEmail} can unlock Super Admin.`,
        "Google owner verification failed.",
      ),
    );
  const enterWithPassword = () =>
    run(async () => {
      const address = email.trim().toLowerCase();
      // Not known while the server has not said them; then it decides alone.
      if (authorizedEmails.length > 0 && !authorizedEmails.some((known) => known.toLowerCase() === address)) {
        return `Access restricted to authorized Admin Gmail (${authorizedEmails.join(" / ")}).`;
      }
      const pin = password.trim();
      // Stops an empty or blank password before any request is made.
      if (!pin) return "Please enter your strong Super Admin password.";
      const wrong = "Incorrect Super Admin password.";
      return enter("/verify-pin", { email: address, pin }, "Invalid Super Admin credentials.", wrong);
    });

  return (
    <form
      className={styles.form}
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        clear();
        void enterWithPassword();
      }}
    >
      <header>
        <small>Vornaxa Solutions · Web Admin Only</small>
        <h1 className={styles.heading}>Master Super Admin Portal</h1>
        <p className={styles.lead}>
          Strictly restricted to authorized platform owner{authorizedEmail && <b> {authorizedEmail}</b>}.
        </p>
      </header>
      {googleClientId && (
        <>
          <GoogleKey
            clientId={googleClientId}
            text="signin_with"
            onCredential={(token) => {
              // Google's button doesn't pass through the form's submit, so old faults have to be
              // cleared here as well.
              clear();
              void enterWithGoogle(token);
            }}
          />
          {google.isBusy && (
            <p className={styles.lead} role="status">
              Verifying {authorizedEmail}...
            </p>
          )}
          <Divider label="OR OWNER PASSWORD" />
        </>
      )}
      <TextInput
        label="Authorized Owner Email *"
        type="email"
        autoComplete="username"
        placeholder={authorizedEmail}
        value={email}
        onChange={(event) => {
          // Typing in either field takes away the last fault, which spoke of the earlier entry.
          clear();
          setEmail(event.currentTarget.value);
        }}
      />
      <PasswordInput
        label="Super Admin Password *"
        autoComplete="current-password"
        placeholder="Enter strong Super Admin password"
        autoFocus
        data-autofocus
        value={password}
        onChange={(event) => {
          clear();
          setPassword(event.currentTarget.value);
        }}
      />
      <Note tone="error">{error ?? google.error}</Note>
      <Button type="submit" size="lg" loading={isBusy}>
        Unlock Super Admin →
      </Button>
      <button type="button" className={styles.link} onClick={onForgot}>
        Forgot / Setup Password via Gmail OTP or Master Recovery Key
      </button>
    </form>
  );
}
