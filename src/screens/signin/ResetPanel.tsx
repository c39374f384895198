import { Button, PasswordInput, TextInput } from "@mantine/core";
import { useState } from "react";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { CodeField } from "../../ui/page/signIn/CodeField.tsx";
import { Note } from "../../ui/page/signIn/Note.tsx";
import styles from "../../ui/page/signIn/SignInPage.module.css";
import { resetPassword, sendResetCode } from "./requests.ts";

export interface ResetTexts {
  newPassword: string;
  send(identifier: string): string;
  save: string;
}

const plainTexts: ResetTexts = {
  newPassword: "New password or PIN",
  send: () => "Send reset code",
  save: "Save new password",
};

interface ResetPanelProps {
  title: string;
  idLabel: string;
  texts?: ResetTexts;
  identifier: string;
  onIdentifier(identifier: string): void;
  isStaff?: boolean;
  /** The new password is set; the sign-in form behind takes it over. */
  onDone(newPassword: string, message: string): void;
  onClose(): void;
}

/** A forgotten password or PIN: a code by e-mail, then a new one. */
export function ResetPanel(props: ResetPanelProps) {
  const { identifier, isStaff = false, texts = plainTexts } = props;
  const { isBusy, error, save: run } = useSaving();
  const [sentNote, setSentNote] = useState("");
  const [code, setCode] = useState("");
  const [newPassword, setNewPassword] = useState("");

  const send = () => run(async () => setSentNote(await sendResetCode(identifier, isStaff)));
  const save = () => run(async () => props.onDone(newPassword, await resetPassword(identifier, code, newPassword)));

  return (
    <form
      className={styles.form}
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        if (sentNote) save();
        else send();
      }}
    >
      <h2 className={styles.heading}>{props.title}</h2>
      <Note tone="error">{error}</Note>
      <Note tone="info">{sentNote}</Note>
      {sentNote ? (
        <>
          <CodeField value={code} onChange={setCode} />
          <PasswordInput
            label={texts.newPassword}
            autoComplete="new-password"
            required
            withAsterisk={false}
            value={newPassword}
            onChange={(event) => setNewPassword(event.currentTarget.value)}
          />
          <Button type="submit" size="lg" loading={isBusy} disabled={code.length !== 6 || newPassword.length < 4}>
            {texts.save}
          </Button>
        </>
      ) : (
        <>
          <TextInput
            label={props.idLabel}
            required
            withAsterisk={false}
            autoFocus
            autoComplete="username"
            value={identifier}
            onChange={(event) => props.onIdentifier(event.currentTarget.value)}
          />
          <Button type="submit" size="lg" loading={isBusy} disabled={!identifier.trim()}>
            {texts.send(identifier.trim())}
          </Button>
        </>
      )}
      <Button variant="subtle" color="gray" onClick={props.onClose}>
        Back to sign in
      </Button>
    </form>
  );
}
