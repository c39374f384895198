import { Button, PasswordInput, Stack } from "@mantine/core";
import type { SyntheticEvent } from "react";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { usePasswordChange } from "../../../ui/staff/usePasswordChange.ts";

export default function PasswordDialog({ onClose }: { onClose(): void }) {
  const toast = useToast();
  const { form, fill, submit, isBusy, message, proofFields } = usePasswordChange({
    minLength: 4,
    trims: true,
    tooShort: "New Password / PIN must be at least 4 characters.",
    notSame: "New password and Confirm password do not match.",
    failed: "Unable to update password.",
  });
  const save = async (event: SyntheticEvent) => {
    const done = await submit(event);
    if (!done) return;
    toast.success(done);
    onClose();
  };
  return (
    <Dialog
      title="Change password / PIN"
      width={440}
      busy={isBusy}
      error={message && !message.ok ? message.text : undefined}
      onClose={onClose}
      footer={
        <Button type="submit" form="header-password" loading={isBusy} fullWidth size="lg">
          Update password
        </Button>
      }
    >
      <form id="header-password" onSubmit={(event) => void save(event)}>
        <Stack gap="md">
          <PasswordInput
            label="Current password / PIN"
            autoComplete="current-password"
            data-autofocus
            value={form.current}
            onChange={(event) => fill("current", event.currentTarget.value)}
          />
          {proofFields}
          <PasswordInput
            label="New password / PIN"
            autoComplete="new-password"
            value={form.next}
            onChange={(event) => fill("next", event.currentTarget.value)}
          />
          <PasswordInput
            label="Confirm new password / PIN"
            autoComplete="new-password"
            value={form.confirmation}
            onChange={(event) => fill("confirmation", event.currentTarget.value)}
          />
        </Stack>
      </form>
    </Dialog>
  );
}
