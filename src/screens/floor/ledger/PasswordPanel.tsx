import { Button, PasswordInput } from "@mantine/core";
import { usePasswordChange } from "../../../ui/staff/usePasswordChange.ts";
import styles from "./StaffMyLedger.module.css";

export function PasswordPanel() {
  const { form, fill, submit, isBusy, message, proofFields } = usePasswordChange({
    minLength: 4,
    trims: true,
    asksOnce: true,
    tooShort: "New PIN/Password must be at least 4 characters.",
    failed: "Unable to change password.",
  });
  return (
    <form className={styles.password} onSubmit={(event) => void submit(event)} noValidate>
      <PasswordInput
        label="Current Password / PIN"
        autoComplete="current-password"
        value={form.current}
        onChange={(event) => fill("current", event.currentTarget.value)}
      />
      {proofFields}
      <PasswordInput
        label="New Password / PIN (min 4 chars)"
        withAsterisk
        autoComplete="new-password"
        value={form.next}
        onChange={(event) => fill("next", event.currentTarget.value)}
      />
      <Button type="submit" disabled={isBusy}>
        {isBusy ? "Updating..." : "Save New Password"}
      </Button>
      <p role="status" data-ok={message?.ok}>
        {message?.text ?? "Works on next /staff-login immediately."}
      </p>
    </form>
  );
}
