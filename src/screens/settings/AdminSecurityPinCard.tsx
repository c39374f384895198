/** Where the owner sets the admin PIN, changes it, and replaces a forgotten one after proving who they are. */
import { Button, PasswordInput, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { dateTimeText } from "../../shared/days.ts";
import { ChoiceButtons } from "../../ui/kit/fields/ChoiceButtons.tsx";
import { Refusal } from "../../ui/kit/fields/Refusal.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import {
  ADMIN_SECURITY_PIN_UPDATED_EVENT,
  type AdminSecurityPinRecord,
  changeAdminSecurityPin,
  getAdminSecurityPinRecord,
  isValidAdminSecurityPin,
  setAdminSecurityPin,
  verifyAdminCredentials,
} from "../../utils/adminSecurityPinEngine.ts";
import { getEffectiveAuthSession } from "../../utils/authSession.ts";
import { callServer } from "../../utils/callServer.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import styles from "./Settings.module.css";

interface AdminSecurityPinCardProps {
  businessId: string;
  ownerEmail?: string;
  ownerName?: string;
  isAdminRole?: boolean;
}

export function AdminSecurityPinCard(props: AdminSecurityPinCardProps) {
  const { businessId, ownerEmail = "", ownerName = "Owner", isAdminRole = true } = props;
  const record = useStore(() => getAdminSecurityPinRecord(businessId), ADMIN_SECURITY_PIN_UPDATED_EVENT);
  const [isResetting, setResetting] = useState(false);
  const form = { businessId, ownerName, record };
  return (
    <div className={styles.form}>
      <PageTitle
        title="Admin Security PIN (Galla & Bill Lock)"
        badge={
          record ? (
            <StateBadge tone="green">Active ({record.pinLength || 4}-Digit PIN)</StateBadge>
          ) : (
            <StateBadge tone="yellow">Not Configured</StateBadge>
          )
        }
        line="Protects Clear Galla Cash, Edit & Re-generate Bill, and Delete / Void Bill actions across POS & Dashboard."
      />
      <PinForm key={record ? "change" : "set"} {...form} isDisabled={!isAdminRole} />
      {record && (
        <Button variant="subtle" color="accent" onClick={() => setResetting(!isResetting)}>
          {isResetting ? "Hide Forgot PIN Reset" : "Forgot PIN? Reset via Password / Gmail OTP"}
        </Button>
      )}
      {record && isResetting && <ResetForm {...form} ownerEmail={ownerEmail} onDone={() => setResetting(false)} />}
    </div>
  );
}

interface PinFormProps {
  businessId: string;
  ownerName: string;
  record: AdminSecurityPinRecord | undefined;
}

/** Both counter documents carry the hash to the shop's other devices. */
function shareRecord(businessId: string, record: AdminSecurityPinRecord): void {
  RestaurantOmniEngine.syncAdminSecurityPinMeta(businessId, record);
  DukanStoreEngine.syncAdminSecurityPinMeta(businessId, record);
}

const digits = (put: (text: string) => void) => ({
  inputMode: "numeric" as const,
  autoComplete: "off",
  required: true,
  withAsterisk: false,
  onChange: (event: { currentTarget: { value: string } }) =>
    put(event.currentTarget.value.replace(/\D/g, "").slice(0, 6)),
});

function PinForm({ businessId, ownerName, record, isDisabled }: PinFormProps & { isDisabled: boolean }) {
  const toast = useToast();
  const { isBusy, error, save } = useSaving();
  const [current, setCurrent] = useState("");
  const [next, setNext] = useState("");
  const [again, setAgain] = useState("");

  const submit = (event: FormEvent) => {
    event.preventDefault();
    void save(() => {
      if (isDisabled) return "Only Shop Owner / Admin can manage Admin Security PIN.";
      if (!isValidAdminSecurityPin(next)) return "PIN must be 4 to 6 numeric digits (e.g. 1234 or 2580).";
      if (next !== again) return "New PIN and Confirm PIN do not match.";
      if (record) {
        const change = changeAdminSecurityPin(businessId, current, next, ownerName);
        if (!change.ok) return change.error || "Current PIN is incorrect.";
        const changed = getAdminSecurityPinRecord(businessId);
        if (changed) shareRecord(businessId, changed);
      } else {
        shareRecord(businessId, setAdminSecurityPin(businessId, next, ownerName));
      }
      for (const empty of [setCurrent, setNext, setAgain]) empty("");
      toast.success(
        record
          ? "Admin Security PIN changed cleanly! Required for Galla Clear, Bill Edit & Bill Void/Delete."
          : "Admin Security PIN activated! Galla Clear, Bill Edit & Bill Void/Delete are now PIN-protected.",
      );
      return undefined;
    });
  };

  return (
    <form className={styles.fields} onSubmit={submit} noValidate>
      <h2>{record ? "Change Admin Security PIN" : "Set New Admin Security PIN (4–6 Digits)"}</h2>
      {record && <PasswordInput label="Current PIN *" disabled={isDisabled} value={current} {...digits(setCurrent)} />}
      <PasswordInput
        label="New PIN (4–6 digits) *"
        placeholder="e.g. 2580"
        disabled={isDisabled}
        value={next}
        {...digits(setNext)}
      />
      <PasswordInput label="Confirm New PIN *" disabled={isDisabled} value={again} {...digits(setAgain)} />
      <small>{record ? `Last updated: ${dateTimeText(record.updatedAt)}` : "Numeric 4 to 6 digits only"}</small>
      <Refusal>{error}</Refusal>
      <Button type="submit" size="lg" loading={isBusy} disabled={isDisabled}>
        {record ? "Update Admin PIN" : "Save Admin PIN"}
      </Button>
    </form>
  );
}

type Proof = "PASSWORD" | "OTP";

function signedInEmail(): string {
  const session = getEffectiveAuthSession();
  return (session?.user.email || session?.tenant.email || "").trim();
}

function ResetForm(props: PinFormProps & { ownerEmail: string; onDone(): void }) {
  const toast = useToast();
  const { isBusy, error, save } = useSaving();
  const [proof, setProof] = useState<Proof>("PASSWORD");
  const [password, setPassword] = useState("");
  const [email, setEmail] = useState(() => props.ownerEmail || signedInEmail());
  const [isCodeSent, setCodeSent] = useState(false);
  const [code, setCode] = useState("");
  const [next, setNext] = useState("");
  const [again, setAgain] = useState("");

  const sendCode = () =>
    save(async () => {
      const identifier = email.trim().toLowerCase();
      if (!identifier.includes("@")) return "Enter your Registered Gmail address to receive OTP.";
      const answer = await callServer("/api/auth/otp/send", {
        body: { identifier, purpose: "PASSWORD_RESET" },
        refused: "Unable to send OTP to this Registered Gmail.",
        lost: "Failed to send Gmail OTP.",
      });
      if (!answer.success) return answer.message;
      setCodeSent(true);
      toast.success(`6-digit OTP sent to ${identifier}. Check Inbox/Spam.`);
      return undefined;
    });

  const submit = (event: FormEvent) => {
    event.preventDefault();
    void save(async () => {
      if (!isValidAdminSecurityPin(next)) return "New PIN must be 4 to 6 numeric digits.";
      if (next !== again) return "New PIN and Confirm PIN do not match.";
      if (proof === "PASSWORD" && !password.trim()) return "Enter your Admin account password.";
      if (proof === "OTP" && code.length !== 6) return "Enter the 6-digit OTP sent to your Registered Gmail.";
      const answer = await verifyAdminCredentials(
        proof === "PASSWORD" ? { mode: proof, password } : { mode: proof, identifier: email.trim(), otp: code },
      );
      if (!answer.ok) return answer.message;
      shareRecord(props.businessId, setAdminSecurityPin(props.businessId, next, props.ownerName));
      toast.success("Forgotten Admin Security PIN reset & saved cleanly!");
      props.onDone();
      return undefined;
    });
  };

  return (
    <form className={styles.fields} onSubmit={submit} noValidate>
      <h2>Reset Forgotten Admin Security PIN</h2>
      <small>Verify with your Registered Admin Account Password or Registered Gmail OTP.</small>
      <ChoiceButtons<Proof>
        label="How to prove who you are"
        items={[
          { value: "PASSWORD", label: "Admin Password" },
          { value: "OTP", label: "Gmail OTP" },
        ]}
        value={proof}
        onChange={setProof}
      />
      {proof === "PASSWORD" ? (
        <PasswordInput
          label="Registered Admin Account Password *"
          placeholder="Enter your login password"
          autoComplete="current-password"
          value={password}
          onChange={(event) => setPassword(event.currentTarget.value)}
        />
      ) : (
        <>
          <TextInput
            label="Registered Gmail *"
            type="email"
            placeholder="owner@example.com"
            value={email}
            onChange={(event) => setEmail(event.currentTarget.value)}
          />
          <Button variant="default" disabled={isBusy} onClick={() => void sendCode()}>
            {isCodeSent ? "Resend OTP" : "Send Gmail OTP"}
          </Button>
          {isCodeSent && (
            <TextInput label="6-Digit Gmail OTP *" placeholder="Enter 6-digit OTP" value={code} {...digits(setCode)} />
          )}
        </>
      )}
      <PasswordInput label="New Admin PIN (4–6 digits) *" value={next} {...digits(setNext)} />
      <PasswordInput label="Confirm New Admin PIN *" value={again} {...digits(setAgain)} />
      <Refusal>{error}</Refusal>
      <div className={styles.buttons}>
        <Button variant="default" onClick={props.onDone}>
          Cancel
        </Button>
        <Button type="submit" loading={isBusy}>
          Verify & Reset PIN
        </Button>
      </div>
    </form>
  );
}
