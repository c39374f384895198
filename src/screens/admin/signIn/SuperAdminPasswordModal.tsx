/*
 * Shows a dialog that replaces the console password. The new pair is checked locally with the rule
 * the recovery form uses, then sent, and a token in the answer replaces the one held. Whether a
 * token is held at the time of drawing decides if the current password is asked for and sent along
 * as a header.
 */
import { PasswordInput } from "@mantine/core";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { adminRequest, keepAdminToken, readAdminToken } from "../adminRequest.ts";
import { useAuthMeta } from "./authMeta.ts";
import { faultOfPasswords } from "./RecoveryForm.tsx";

/** Changes the console's password. Whoever came in with a token need not say the old one. */
export function SuperAdminPasswordModal({ onClose }: { onClose(): void }) {
  const { authorizedEmail } = useAuthMeta();
  const hasToken = readAdminToken() !== "";
  const form = useForm({ current: "", password: "", again: "" });
  return (
    <FormDialog
      title="Change / Set Strong Super Admin Password"
      subtitle={`Account: ${authorizedEmail}`}
      form={form}
      saveLabel="Update Password"
      onSave={async ({ current, password, again }) => {
        const fault = faultOfPasswords(password, again, "New password and confirm password do not match.");
        if (fault) return fault;
        // Left blank it becomes an empty string, and spreading that adds nothing, so the request
        // then has no currentPassword at all.
        const currentPassword = current.trim();
        // The header goes out only when no token is held and a current password was typed; with a
        // token the request relies on that instead.
        const answer = await adminRequest<{ adminToken?: string }>("/change-password", {
          body: { ...(currentPassword && { currentPassword }), newPassword: password.trim() },
          ...(!hasToken && currentPassword && { headers: { "x-admin-pin": currentPassword } }),
          refused: "Failed to update Super Admin password.",
          lost: "Failed to update password.",
        });
        if (!answer.success) return answer;
        // An answer may succeed without a new token; the one already held then stays.
        if (answer.adminToken) keepAdminToken(answer.adminToken);
        showToast("Strong Super Admin password saved permanently to PostgreSQL!", "success");
        return undefined;
      }}
      onClose={onClose}
    >
      {!hasToken && (
        <PasswordInput
          label="Current Password *"
          placeholder="Enter current Super Admin password"
          autoComplete="current-password"
          {...form.field("current")}
        />
      )}
      <PasswordInput
        label="New Strong Password *"
        placeholder="Min 8 characters"
        autoComplete="new-password"
        data-autofocus
        {...form.field("password")}
      />
      <PasswordInput
        label="Confirm New Password *"
        placeholder="Re-enter strong password"
        autoComplete="new-password"
        {...form.field("again")}
      />
    </FormDialog>
  );
}
