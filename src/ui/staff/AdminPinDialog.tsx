/** Guards an action behind the shop's admin PIN, and hands the verified PIN on to it. */
import { Button, PasswordInput } from "@mantine/core";
import { ShieldCheck, Trash2 } from "lucide-react";
import { type FormEvent, type KeyboardEvent, useId, useRef, useState } from "react";
import {
  hasAdminSecurityPin,
  isValidAdminSecurityPin,
  setAdminSecurityPin,
  verifyAdminSecurityPin,
} from "../../utils/adminSecurityPinEngine.ts";
import { getActiveSession } from "../../utils/counterStaffEngine/session.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import styles from "../kit/fields/Form.module.css";
import { Dialog } from "../kit/layers/Dialog.tsx";

export interface AdminPinDialogProps {
  businessId: string;
  /** Names the action: `Delete BILL-1038?` */
  actionTitle: string;
  actionDescription?: string | undefined;
  confirmLabel?: string | undefined;
  /** Something is taken away: the button is outlined, since filled red means "go on". */
  danger?: boolean | undefined;
  onCancel(): void;
  onVerified(pin: string): void;
  /** Opens the settings in which an owner replaces a forgotten PIN. */
  onOpenSettingsPin?: (() => void) | undefined;
}

export default function AdminPinDialog(props: AdminPinDialogProps) {
  const { businessId, confirmLabel = "Verify PIN & Proceed", onOpenSettingsPin } = props;
  const formId = useId();
  const [hasPin] = useState(() => hasAdminSecurityPin(businessId));
  const [session] = useState(getActiveSession);
  const [pin, setPin] = useState("");
  const [again, setAgain] = useState("");
  const [error, setError] = useState("");
  const pinField = useRef<HTMLInputElement>(null);
  const againField = useRef<HTMLInputElement>(null);
  const isOwner = session.mode === "OWNER";
  const canConfirm = hasPin || isOwner;

  const confirm = (event: FormEvent) => {
    event.preventDefault();
    const refusal = hasPin ? refusalOf(businessId, pin) : refusalOfNew(pin, again);
    if (refusal) {
      // The next digits replace those that were refused.
      const refused = (isValidAdminSecurityPin(pin) && againField.current) || pinField.current;
      refused?.focus();
      refused?.select();
      return setError(refusal);
    }
    if (!hasPin) {
      const record = setAdminSecurityPin(businessId, pin, session.staffName || "Owner");
      RestaurantOmniEngine.syncAdminSecurityPinMeta(businessId, record);
      DukanStoreEngine.syncAdminSecurityPinMeta(businessId, record);
    }
    props.onVerified(pin);
  };

  const goToAgain = (event: KeyboardEvent) => {
    if (event.key !== "Enter" || again || !againField.current) return;
    event.preventDefault();
    againField.current.focus();
  };

  const field = (value: string, put: (digits: string) => void) => ({
    value,
    onChange: (event: { currentTarget: { value: string } }) => {
      put(event.currentTarget.value.replace(/\D/g, "").slice(0, 6));
      setError("");
    },
    placeholder: "••••",
    inputMode: "numeric" as const,
    autoComplete: "off",
    required: true,
    withAsterisk: false,
  });

  return (
    <Dialog
      title={props.actionTitle}
      subtitle={
        hasPin
          ? "Admin Security PIN Required"
          : isOwner
            ? "Set your 4–6 digit Admin Security PIN first"
            : "Owner PIN Required"
      }
      mark={<ShieldCheck size={24} aria-hidden />}
      closeLabel="Cancel"
      width={440}
      error={error}
      onClose={props.onCancel}
      leaveLabel="Cancel"
      footer={
        canConfirm && (
          <Button
            type="submit"
            form={formId}
            {...(props.danger && { variant: "outline", color: "red", leftSection: <Trash2 size={18} aria-hidden /> })}
          >
            {hasPin ? confirmLabel : "Save PIN & Proceed"}
          </Button>
        )
      }
    >
      <form id={formId} className={styles.form} onSubmit={confirm} noValidate>
        {props.actionDescription && <p>{props.actionDescription}</p>}
        {canConfirm ? (
          <PasswordInput
            ref={pinField}
            data-autofocus
            onKeyDown={goToAgain}
            label={hasPin ? "Enter Admin Security PIN (4–6 digits) *" : "Create Admin Security PIN (4–6 digits) *"}
            {...field(pin, setPin)}
          />
        ) : (
          <p>
            Admin Security PIN has not been configured yet. Please ask the Shop Owner / Admin to set the Admin Security
            PIN under Settings & Staff.
          </p>
        )}
        {!hasPin && isOwner && (
          <PasswordInput ref={againField} label="Confirm Admin Security PIN *" {...field(again, setAgain)} />
        )}
        {hasPin && (
          <div className={styles.aside}>
            <span>Forgot PIN? Reset in Settings & Staff</span>
            {isOwner && onOpenSettingsPin && (
              <Button
                variant="subtle"
                color="accent"
                onClick={() => {
                  props.onCancel();
                  onOpenSettingsPin();
                }}
              >
                Reset PIN →
              </Button>
            )}
          </div>
        )}
      </form>
    </Dialog>
  );
}

function refusalOf(businessId: string, pin: string): string | undefined {
  if (!isValidAdminSecurityPin(pin)) return "Enter your 4 to 6 digit Admin Security PIN.";
  return verifyAdminSecurityPin(businessId, pin)
    ? undefined
    : "Incorrect Admin Security PIN. Please check and try again.";
}

function refusalOfNew(pin: string, again: string): string | undefined {
  if (!isValidAdminSecurityPin(pin)) return "Enter a 4 to 6 digit numeric PIN.";
  return pin === again ? undefined : "PINs do not match. Please enter the same 4–6 digit PIN twice.";
}
