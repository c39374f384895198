/**
 * Who changes what signs him in proves once more who he is: with the present password, or with a code that goes to his
 * present address. The server says when, and the form then shows `fields` and sends `proof` along.
 */
import { Button, PasswordInput, TextInput } from "@mantine/core";
import { type ReactNode, useState } from "react";
import { callServer } from "../../utils/callServer.ts";

interface Needed {
  error?: string | undefined;
  hasPassword?: boolean;
  codeGoesTo?: string | null;
}

export interface Proof {
  currentPassword?: string;
  otp?: string;
}

/** `hasPasswordField`: the form asks for the present password anyway. */
export function useProof({ hasPasswordField = false } = {}): {
  proof: Proof;
  fields: ReactNode;
  /** Takes every answer: one that asks for a proof shows the fields, a success hides them. */
  hear(answer: Needed & { success: boolean }): void;
} {
  const [needed, setNeeded] = useState<Needed>();
  const [proof, setProof] = useState<Proof>({});
  const [sent, setSent] = useState("");

  const hear = (answer: Needed & { success: boolean }) => {
    if (answer.success) {
      setNeeded(undefined);
      setProof({});
      setSent("");
    } else if (answer.error === "PROOF_NEEDED") setNeeded(answer);
  };
  const sendCode = async () => {
    const answer = await callServer<{ message?: string }>("/api/auth/otp/send", {
      body: { identifier: needed?.codeGoesTo, purpose: "PASSWORD_RESET" },
      refused: "The code could not be sent.",
    });
    setSent(answer.message ?? "The code is in your mailbox.");
  };

  const fields = needed && (
    <>
      {needed.hasPassword && !hasPasswordField && (
        <PasswordInput
          label="Present password"
          autoComplete="current-password"
          value={proof.currentPassword ?? ""}
          onChange={(event) => setProof({ currentPassword: event.currentTarget.value })}
        />
      )}
      {needed.codeGoesTo && (
        <TextInput
          label={needed.hasPassword ? "Or the 6-digit code from your e-mail" : "6-digit code from your e-mail"}
          inputMode="numeric"
          autoComplete="one-time-code"
          description={sent || `It goes to ${needed.codeGoesTo}.`}
          value={proof.otp ?? ""}
          onChange={(event) => setProof({ otp: event.currentTarget.value.replace(/\D/g, "").slice(0, 6) })}
          rightSection={
            <Button variant="subtle" size="compact-sm" onClick={() => void sendCode()}>
              {sent ? "Send again" : "Send code"}
            </Button>
          }
          rightSectionWidth={104}
        />
      )}
    </>
  );
  return { proof: needed ? proof : {}, fields, hear };
}
