import { type SyntheticEvent, useState } from "react";
import { apiFetch } from "../utils/apiBase.ts";

export interface PasswordForm {
  current: string;
  next: string;
  confirmation: string;
}

/** How one form asks and answers; the rest is the same wherever a password is changed. */
export interface PasswordFormRules {
  minLength: number;
  /** Blanks around the new password do not count and are not sent. */
  trims?: boolean;
  /** The form has no second field to type the new password again. */
  asksOnce?: boolean;
  tooShort: string;
  notSame?: string;
  failed: string;
  /** Said after a success; without it, what the server says. */
  done?: string;
}

const empty: PasswordForm = { current: "", next: "", confirmation: "" };

export function usePasswordChange(rules: PasswordFormRules) {
  const [form, setForm] = useState(empty);
  const [isBusy, setBusy] = useState(false);
  const [message, setMessage] = useState<{ ok: boolean; text: string } | null>(null);

  const submit = async (event?: SyntheticEvent): Promise<void> => {
    event?.preventDefault();
    if (isBusy) return;
    setMessage(null);
    const next = rules.trims ? form.next.trim() : form.next;
    if (next.length < rules.minLength) return setMessage({ ok: false, text: rules.tooShort });
    if (!rules.asksOnce && form.next !== form.confirmation) {
      return setMessage({ ok: false, text: rules.notSame ?? "New password and confirmation do not match." });
    }
    setBusy(true);
    try {
      const response = await apiFetch("/api/auth/change-password", {
        method: "POST",
        body: JSON.stringify({ currentPassword: form.current, newPassword: next }),
      });
      const answer = await response.json().catch(() => ({}));
      const isDone = response.ok && answer.success === true;
      if (isDone) setForm(empty);
      setMessage({
        ok: isDone,
        text: isDone ? rules.done || answer.message || "Password updated successfully!" : answer.message || rules.failed,
      });
    } catch {
      setMessage({ ok: false, text: "Server tak baat nahi pahunchi. Internet check karke dobara try karein." });
    } finally {
      setBusy(false);
    }
  };

  return {
    form,
    isBusy,
    message,
    submit,
    fill: (field: keyof PasswordForm, text: string) => setForm((typed) => ({ ...typed, [field]: text })),
  };
}
