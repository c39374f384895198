import { type SyntheticEvent, useState } from "react";
import { callServer } from "../../utils/callServer.ts";
import { useProof } from "./useProof.tsx";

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
  const { proof, fields: proofFields, hear } = useProof({ hasPasswordField: true });

  const say = (ok: boolean, text: string): string | null => {
    setMessage({ ok, text });
    return ok ? text : null;
  };

  /** Answers what to tell the person after a success, else nothing; `message` says why. */
  const submit = async (event?: SyntheticEvent): Promise<string | null> => {
    event?.preventDefault();
    if (isBusy) return null;
    setMessage(null);
    const next = rules.trims ? form.next.trim() : form.next;
    if (next.length < rules.minLength) return say(false, rules.tooShort);
    if (!rules.asksOnce && form.next !== form.confirmation) {
      return say(false, rules.notSame ?? "New password and confirmation do not match.");
    }
    setBusy(true);
    const answer = await callServer<{ message?: string }>("/api/auth/change-password", {
      body: { currentPassword: form.current, newPassword: next, ...proof },
      refused: rules.failed,
    });
    setBusy(false);
    hear(answer);
    if (!answer.success) return say(false, answer.message);
    setForm(empty);
    return say(true, rules.done || answer.message || "Password updated successfully!");
  };

  return {
    form,
    isBusy,
    message,
    /** Beside the present password, once the server asks for more. */
    proofFields,
    submit,
    fill: (field: keyof PasswordForm, text: string) => setForm((typed) => ({ ...typed, [field]: text })),
  };
}
