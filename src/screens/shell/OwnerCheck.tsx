/** Proves that the owner stands at the till before a staff session gives way to his. */
import { Button, PasswordInput } from "@mantine/core";
import { type SyntheticEvent, useState } from "react";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { hasAdminSecurityPin, verifyAdminSecurityPin } from "../../utils/adminSecurityPinEngine.ts";
import { clearStaffSession, getCachedAuthSession } from "../../utils/apiBase.ts";
import styles from "./OwnerCheck.module.css";
import { Page } from "./Page.tsx";

interface OwnerCheckProps {
  onCancel(): void;
  onPassed(): void;
}

/** The Admin PIN where the shop has one, else the owner's own sign-in. */
export default function OwnerCheck({ onCancel, onPassed }: OwnerCheckProps) {
  const [businessId] = useState(() => getCachedAuthSession()?.tenant.id);
  const [wantsSignIn, setWantsSignIn] = useState(() => !businessId || !hasAdminSecurityPin(businessId));
  const pass = () => {
    clearStaffSession();
    onPassed();
  };
  if (businessId && !wantsSignIn) {
    return (
      <PinDialog
        isRight={(pin) => verifyAdminSecurityPin(businessId, pin)}
        onCancel={onCancel}
        onRight={pass}
        onForgotten={() => setWantsSignIn(true)}
      />
    );
  }
  return (
    <div className={styles.signIn} role="dialog" aria-modal="true" aria-label="Owner sign-in">
      <Page
        id="sign-in"
        props={{
          mode: "fullscreen",
          // The same page signs staff in too; only who now holds the owner's place opens it.
          onAuthenticated: ({ token }) => (getCachedAuthSession()?.token === token ? pass() : onPassed()),
          onBackToWebsite: onCancel,
          backLabel: "Back",
        }}
      />
    </div>
  );
}

interface PinDialogProps {
  isRight(pin: string): boolean;
  onCancel(): void;
  onRight(): void;
  onForgotten(): void;
}

function PinDialog({ isRight, onCancel, onRight, onForgotten }: PinDialogProps) {
  const [pin, setPin] = useState("");
  const [error, setError] = useState<string>();
  const check = (event: SyntheticEvent) => {
    event.preventDefault();
    if (isRight(pin)) return onRight();
    setPin("");
    setError("Yeh PIN sahi nahi hai. Dobara daalein.");
  };
  return (
    <Dialog
      title="Admin Security PIN"
      subtitle="Owner ka dashboard kholne ke liye"
      width={400}
      error={error}
      onClose={onCancel}
      footer={
        <>
          <Button variant="default" onClick={onForgotten}>
            Owner sign-in
          </Button>
          <Button type="submit" form="owner-pin" disabled={pin.length < 4}>
            Open dashboard
          </Button>
        </>
      }
    >
      <form id="owner-pin" onSubmit={check}>
        <PasswordInput
          label="4-6 digit PIN"
          inputMode="numeric"
          autoComplete="off"
          maxLength={6}
          data-autofocus
          value={pin}
          onChange={(event) => setPin(event.currentTarget.value.replace(/\D/g, ""))}
        />
      </form>
    </Dialog>
  );
}
