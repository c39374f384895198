/** A partner's own way in: sign in, register a restaurant, or choose a new password. */
import { Button, PasswordInput, TextInput } from "@mantine/core";
import { type FormEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { type RestaurantPartnerSession, restaurantEngine } from "../../../engines/partner/index.ts";
import { sendResetCode } from "../../../engines/partner/resetDelivery.ts";
import { savePartner } from "../../../engines/partner/savePartner.ts";
import { isMuchTyped } from "../../../ui/kit/fields/isMuchTyped.ts";
import { showFirstFault } from "../../../ui/kit/fields/showFirstFault.ts";
import { type FieldErrors, type Form, useForm } from "../../../ui/kit/hooks/useForm.ts";
import { refusalIn, useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { LeaveQuestion } from "../../../ui/kit/layers/LeaveQuestion.tsx";
import styles from "./signIn.module.css";

type Mode = "LOGIN" | "SIGNUP" | "FORGOT" | "RESET";

const blank = {
  emailOrPhone: "",
  password: "",
  ownerName: "",
  restaurantName: "",
  ownerEmail: "",
  ownerPhone: "",
  city: "",
  state: "",
  newPassword: "",
  resetFor: "",
  resetToken: "",
  chosenPassword: "",
};
type Values = typeof blank;

const needed: Record<Mode, readonly (keyof Values)[]> = {
  LOGIN: ["emailOrPhone", "password"],
  SIGNUP: ["ownerName", "restaurantName", "ownerEmail", "ownerPhone", "city", "state", "newPassword"],
  FORGOT: ["resetFor"],
  RESET: ["resetToken", "chosenPassword"],
};

const faultsIn = (mode: Mode, values: Values): FieldErrors<Values> =>
  Object.fromEntries(
    needed[mode].map((name) => {
      const isNewPassword = name === "newPassword" || name === "chosenPassword";
      if (!values[name]) return [name, "Please fill in this field"];
      return [name, isNewPassword && values[name].length < 6 && "At least 6 characters"];
    }),
  );

const buttons: Record<Mode, readonly [label: string, busy: string]> = {
  LOGIN: ["Sign In as Restaurant Partner", "Signing In..."],
  SIGNUP: ["Create Account & Begin Onboarding", "Creating Partner Account..."],
  FORGOT: ["Request Reset Token", "Sending..."],
  RESET: ["Set New Password & Return to Login", "Updating..."],
};

interface AuthScreenProps {
  /** The business that a new restaurant joins. */
  businessId: string;
  initialMode?: Mode;
  onSignedIn(session: RestaurantPartnerSession): void;
  onClose(): void;
}

export default function PartnerAuthScreen({ businessId, initialMode = "LOGIN", onSignedIn, onClose }: AuthScreenProps) {
  const [mode, setMode] = useState<Mode>(initialMode);
  const form = useForm(blank, (values) => faultsIn(mode, values));
  const { isBusy, error, save, clearError } = useSaving();
  const [done, setDone] = useState("");
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  const turnTo = (next: Mode) => {
    clearError();
    setMode(next);
  };
  const enter = (session: RestaurantPartnerSession) => {
    onSignedIn(session);
    onClose();
  };
  const { values } = form;
  const [isLeaving, setLeaving] = useState(false);
  const leave = () => {
    const typed = needed.SIGNUP.filter((name) => values[name]);
    if (mode === "SIGNUP" && isMuchTyped(typed.length) && !done) setLeaving(true);
    else onClose();
  };

  const steps: Record<Mode, () => Promise<unknown>> = {
    LOGIN: async () => {
      const { emailOrPhone, password } = values;
      const result = await savePartner(() => restaurantEngine.loginRestaurantPartner({ emailOrPhone, password }));
      if (result.success) enter(result.session);
      return result;
    },
    SIGNUP: async () => {
      const { ownerName, ownerEmail, ownerPhone, restaurantName, city, state, newPassword: password } = values;
      const request = { ownerName, ownerEmail, ownerPhone, restaurantName, city, state, password, businessId };
      const result = await savePartner(() => restaurantEngine.signupRestaurantPartner(request));
      if (result.success) {
        setDone("Account created successfully! Starting onboarding flow.");
        timer.current = setTimeout(enter, 600, result.session);
      }
      return result;
    },
    FORGOT: async () => {
      const result = await sendResetCode(values.resetFor);
      if (result.success) {
        setDone("Reset code sent!");
        form.set({ resetToken: "" });
        turnTo("RESET");
      }
      return result;
    },
    RESET: async () => {
      const { resetToken, chosenPassword: newPassword } = values;
      const result = await savePartner(() => restaurantEngine.resetPartnerPassword({ resetToken, newPassword }));
      if (!refusalIn(result)) {
        setDone(result.message);
        timer.current = setTimeout(() => {
          setDone("");
          turnTo("LOGIN");
        }, 1200);
      }
      return result;
    },
  };
  const submit = async (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    clearError();
    if (!form.check()) return showFirstFault(event.currentTarget);
    // The password is worked over for a moment; the page first shows that it heard.
    await save(async () => {
      await new Promise((resume) => setTimeout(resume, 30));
      return steps[mode]();
    });
  };
  const link = (words: string, label: string, next: Mode) => (
    <p className={styles.links}>
      {words}
      <button type="button" onClick={() => turnTo(next)}>
        {label}
      </button>
    </p>
  );
  const [label, busyLabel] = buttons[mode];
  return (
    <Dialog
      title="Tolvenu Restaurant Partner"
      subtitle="Enterprise Food Partner Portal"
      width={mode === "SIGNUP" ? 620 : 440}
      busy={isBusy}
      error={error}
      onClose={leave}
      footer={
        <>
          {mode === "FORGOT" && (
            <Button variant="default" onClick={() => turnTo("LOGIN")}>
              Back to Sign In
            </Button>
          )}
          <Button type="submit" form="partner-sign-in" disabled={isBusy} fullWidth={mode !== "FORGOT"}>
            {isBusy ? busyLabel : label}
          </Button>
        </>
      }
    >
      <form id="partner-sign-in" className={styles.form} noValidate onSubmit={(event) => void submit(event)}>
        {done && (
          <p className={styles.done} role="status">
            {done}
          </p>
        )}
        {fields[mode](form)}
        {mode === "LOGIN" && (
          <>
            {link("", "Forgot Password?", "FORGOT")}
            {link("Don't have a restaurant account yet? ", "Register New Restaurant", "SIGNUP")}
          </>
        )}
        {mode === "SIGNUP" && link("Already registered? ", "Sign In to Existing Restaurant", "LOGIN")}
      </form>
      {isLeaving && <LeaveQuestion onLeave={onClose} onStay={() => setLeaving(false)} />}
    </Dialog>
  );
}

const fields: Record<Mode, (form: Form<Values>) => ReactNode> = {
  LOGIN: (form) => (
    <>
      <TextInput
        data-autofocus
        data-wide=""
        label="Registered Email or Mobile Number"
        placeholder="owner@example.com or 9811100077"
        autoComplete="username"
        {...form.field("emailOrPhone")}
      />
      <PasswordInput
        data-wide=""
        label="Account Password"
        placeholder="Enter your password"
        autoComplete="current-password"
        {...form.field("password")}
      />
    </>
  ),
  SIGNUP: (form) => (
    <>
      <TextInput data-autofocus label="Owner Full Name *" placeholder="Neha Verma" {...form.field("ownerName")} />
      <TextInput label="Restaurant Brand Name *" placeholder="Swad Sangam" {...form.field("restaurantName")} />
      <TextInput
        label="Email Address *"
        type="email"
        placeholder="owner@example.com"
        autoComplete="email"
        {...form.field("ownerEmail")}
      />
      <TextInput
        label="10-Digit Mobile Number *"
        type="tel"
        placeholder="9811100077"
        autoComplete="tel"
        {...form.field("ownerPhone")}
      />
      <TextInput label="Outlet City *" placeholder="New Delhi" {...form.field("city")} />
      <TextInput label="State *" placeholder="Delhi" {...form.field("state")} />
      <PasswordInput
        data-wide=""
        label="Password (min 6 characters) *"
        placeholder="Choose a secure password"
        autoComplete="new-password"
        {...form.field("newPassword")}
      />
    </>
  ),
  FORGOT: (form) => (
    <>
      <p className={styles.words}>
        Enter your registered email address or mobile number. We will issue a secure verification reset token.
      </p>
      <TextInput
        data-autofocus
        data-wide=""
        label="Email / Mobile Number"
        placeholder="owner@example.com"
        {...form.field("resetFor")}
      />
    </>
  ),
  RESET: (form) => (
    <>
      <TextInput
        data-autofocus
        data-wide=""
        label="Reset Verification Token *"
        placeholder="rst_xxxxxx"
        autoComplete="one-time-code"
        {...form.field("resetToken")}
      />
      <PasswordInput
        data-wide=""
        label="New Password (min 6 chars) *"
        placeholder="Enter new password"
        autoComplete="new-password"
        {...form.field("chosenPassword")}
      />
    </>
  ),
};
