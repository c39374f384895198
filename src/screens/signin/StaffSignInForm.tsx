import { Button, PasswordInput, TextInput } from "@mantine/core";
import { useState } from "react";
import { ChoiceButtons } from "../../ui/kit/fields/ChoiceButtons.tsx";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { CodeField } from "../../ui/page/signIn/CodeField.tsx";
import { Note } from "../../ui/page/signIn/Note.tsx";
import styles from "../../ui/page/signIn/SignInPage.module.css";
import { type SignInAnswer, sendSignInCode, signInAsStaff, verifySignInCode } from "./requests.ts";

export interface StaffCredentials {
  shop: string;
  identifier: string;
  password: string;
}

interface StaffSignInFormProps {
  typed: StaffCredentials;
  onType(changes: Partial<StaffCredentials>): void;
  isInvited: boolean;
  onForgotten(): void;
  /** `label` names the way in for the activity log. */
  onSignedIn(answer: SignInAnswer, label: string): Promise<void>;
}

/** By password or PIN, or by a code that comes by e-mail. */
export function StaffSignInForm({ typed, onType, isInvited, onForgotten, onSignedIn }: StaffSignInFormProps) {
  const { isBusy, error, clearError, save: run } = useSaving();
  const [way, setWay] = useState<"PASSWORD" | "OTP">("PASSWORD");
  const [sentNote, setSentNote] = useState("");
  const [code, setCode] = useState("");
  const isVerifying = way === "OTP" && !!sentNote;

  const submit = () =>
    run(async () => {
      const { shop, identifier, password } = typed;
      if (way === "PASSWORD") {
        const refused = "Invalid Shop Code, Staff ID, or Password/PIN.";
        await onSignedIn(
          await signInAsStaff(shop, identifier, password.trim(), refused),
          "Staff Portal (/staff-login)",
        );
      } else if (isVerifying) {
        await onSignedIn(await verifySignInCode(identifier, code, true), "Staff Portal OTP (/staff-login)");
      } else {
        setSentNote(await sendSignInCode(identifier, true));
      }
    });

  return (
    <>
      <ChoiceButtons
        label="How to sign in"
        items={[
          { value: "PASSWORD", label: "Password / PIN" },
          { value: "OTP", label: "Gmail OTP" },
        ]}
        value={way}
        onChange={(next) => {
          setWay(next);
          setSentNote("");
          setCode("");
          clearError();
        }}
      />
      <form
        noValidate
        className={styles.form}
        onSubmit={(event) => {
          event.preventDefault();
          submit();
        }}
      >
        <Note tone="error">{error}</Note>
        <Note tone="info">{sentNote}</Note>
        {way === "PASSWORD" && (
          <TextInput
            label="Shop Mobile Number / Shop Code (Optional)"
            value={typed.shop}
            onChange={(event) => onType({ shop: event.currentTarget.value })}
          />
        )}
        <TextInput
          label={
            way === "PASSWORD"
              ? "Staff Mobile Number / Login ID / Email *"
              : "Registered Staff Gmail or Linked Mobile *"
          }
          description={way === "OTP" ? "6-digit OTP is delivered strictly to your Registered Gmail inbox." : undefined}
          autoComplete="username"
          autoFocus={!isInvited}
          required
          withAsterisk={false}
          readOnly={isVerifying}
          value={typed.identifier}
          onChange={(event) => onType({ identifier: event.currentTarget.value })}
        />
        {way === "PASSWORD" && (
          <>
            <PasswordInput
              label="Password or 4-Digit PIN *"
              placeholder="Enter Password or 4-digit PIN"
              autoComplete="current-password"
              // Whoever comes by the owner's link has only the PIN left to type.
              autoFocus={isInvited}
              required
              withAsterisk={false}
              value={typed.password}
              onChange={(event) => onType({ password: event.currentTarget.value })}
            />
            <div className={styles.links}>
              <span />
              <button type="button" className={styles.link} onClick={onForgotten}>
                Forgot PIN / Password?
              </button>
            </div>
          </>
        )}
        {isVerifying && (
          <>
            <CodeField value={code} onChange={setCode} />
            <button type="button" className={styles.link} onClick={() => setSentNote("")}>
              Change Staff Number
            </button>
          </>
        )}
        <Button type="submit" size="lg" loading={isBusy}>
          {way === "PASSWORD"
            ? "Open Meri Haziri & Duty Desk"
            : isVerifying
              ? "Verify & Open Staff Account"
              : "Send 6-Digit Gmail OTP"}
        </Button>
      </form>
    </>
  );
}
