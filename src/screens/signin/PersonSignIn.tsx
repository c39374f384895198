import { Button, PasswordInput, TextInput } from "@mantine/core";
import { useEffect, useState } from "react";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { CodeField } from "../../ui/page/signIn/CodeField.tsx";
import { Note } from "../../ui/page/signIn/Note.tsx";
import styles from "../../ui/page/signIn/SignInPage.module.css";
import { ResetPanel } from "./ResetPanel.tsx";
import { type SignInAnswer, sendSignInCode, signInAsStaff, signInWithPassword, verifySignInCode } from "./requests.ts";

interface PersonSignInProps {
  isStaff: boolean;
  startsWithCode: boolean;
  phone?: string | undefined;
  onSignedIn(answer: SignInAnswer, label: string, isStaffSignIn: boolean): Promise<void>;
}

/** An owner's or a staff member's sign-in by password, or by a code that comes by e-mail. */
export function PersonSignIn({ isStaff, startsWithCode, phone, onSignedIn }: PersonSignInProps) {
  const { isBusy, error, clearError, save: run } = useSaving();
  const [withCode, setWithCode] = useState(startsWithCode);
  const [isResetting, setResetting] = useState(false);
  const [note, setNote] = useState("");
  const [shop, setShop] = useState("");
  const [identifier, setIdentifier] = useState("");
  const [password, setPassword] = useState("");
  const [isCodeSent, setCodeSent] = useState(false);
  const [code, setCode] = useState("");
  const person = isStaff ? "Staff" : "Owner";
  useEffect(() => {
    if (phone) setIdentifier(phone);
  }, [phone]);

  const send = () =>
    run(async () => {
      setNote("");
      setNote(await sendSignInCode(identifier, isStaff));
      setCodeSent(true);
    });
  const verify = () =>
    run(async () => onSignedIn(await verifySignInCode(identifier, code, isStaff), `${person} OTP Login`, isStaff));
  const signIn = () =>
    run(async () => {
      const answer = await (isStaff
        ? signInAsStaff(shop, identifier, password)
        : signInWithPassword(identifier, password));
      await onSignedIn(answer, `${person} Password Login`, isStaff);
    });

  if (isResetting) {
    return (
      <ResetPanel
        title="Forgot password?"
        idLabel="Email, mobile or username"
        identifier={identifier}
        onIdentifier={setIdentifier}
        isStaff={isStaff}
        onClose={() => setResetting(false)}
        onDone={(newPassword, message) => {
          setPassword(newPassword);
          setWithCode(false);
          setNote(message);
          setResetting(false);
        }}
      />
    );
  }

  const isVerifying = withCode && isCodeSent;
  return (
    <form
      noValidate
      className={styles.form}
      onSubmit={(event) => {
        event.preventDefault();
        if (!withCode) signIn();
        else if (isCodeSent) verify();
        else send();
      }}
    >
      <Note tone="error">{error}</Note>
      <Note tone="info">{note}</Note>
      {isStaff && !withCode && (
        <TextInput
          label="Shop mobile or code (optional)"
          autoComplete="organization"
          value={shop}
          onChange={(event) => setShop(event.currentTarget.value)}
        />
      )}
      <TextInput
        label={isStaff ? "Staff login ID, mobile or email" : "Email, mobile or username"}
        autoComplete="username"
        autoFocus
        data-autofocus
        required
        withAsterisk={false}
        readOnly={isVerifying}
        value={identifier}
        onChange={(event) => setIdentifier(event.currentTarget.value)}
      />
      {!withCode && (
        <PasswordInput
          label={isStaff ? "Password or 4-digit PIN" : "Password"}
          autoComplete="current-password"
          required
          withAsterisk={false}
          value={password}
          onChange={(event) => setPassword(event.currentTarget.value)}
        />
      )}
      {isVerifying && <CodeField value={code} onChange={setCode} />}
      <div className={styles.links}>
        <button
          type="button"
          className={styles.link}
          onClick={() => {
            setWithCode(!withCode);
            setCodeSent(false);
            setCode("");
            setNote("");
            clearError();
          }}
        >
          {withCode ? "Use password" : "Get a code by email"}
        </button>
        {isVerifying ? (
          <button type="button" className={styles.link} onClick={send}>
            Send again
          </button>
        ) : (
          <button type="button" className={styles.link} onClick={() => setResetting(true)}>
            {isStaff ? "Forgot PIN?" : "Forgot password?"}
          </button>
        )}
      </div>
      <Button type="submit" size="lg" loading={isBusy}>
        {withCode && !isCodeSent ? "Send code" : "Sign in"}
      </Button>
    </form>
  );
}
