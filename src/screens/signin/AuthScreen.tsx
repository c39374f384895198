/** Where an owner signs in, a staff member signs in on the shop's device, and a new shop begins. */
import { Store, User } from "lucide-react";
import { useState } from "react";
import { ChoiceButtons } from "../../ui/kit/fields/ChoiceButtons.tsx";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import styles from "../../ui/page/signIn/SignInPage.module.css";
import { SignInPage } from "../../ui/page/signIn/SignInPage.tsx";
import type { PageProps } from "../../ui/page/view.ts";
import { finishSignIn } from "./finishSignIn.ts";
import { GoogleButton } from "./GoogleButton.tsx";
import { PersonSignIn } from "./PersonSignIn.tsx";
import { type SignInAnswer, sessionOf } from "./requests.ts";
import { SignUpForm } from "./SignUpForm.tsx";
import { takeStartChoices } from "./startChoices.ts";

const tabs = [
  { value: "LOGIN", label: "Sign in" },
  { value: "SIGNUP", label: "New shop" },
] as const;

export default function AuthScreen(props: PageProps["sign-in"]) {
  const { mode, isOpen = true, onClose, onBackToWebsite, backLabel = "Back to website" } = props;
  if (mode === "fullscreen") {
    return (
      <SignInPage back={onBackToWebsite && { label: backLabel, onClick: onBackToWebsite }}>
        <SignInOrUp {...props} />
      </SignInPage>
    );
  }
  if (!isOpen) return null;
  return (
    <Dialog title="Apni dukan kholein" width={440} onClose={() => onClose?.()}>
      <div className={styles.form}>
        <SignInOrUp {...props} />
      </div>
    </Dialog>
  );
}

function SignInOrUp({ prefill, onAuthenticated }: PageProps["sign-in"]) {
  const [start] = useState(takeStartChoices);
  const [tab, setTab] = useState<"LOGIN" | "SIGNUP">(start.tab);
  const [who, setWho] = useState<"OWNER" | "STAFF">(start.who);

  const arrive = async (answer: SignInAnswer, label: string, isStaffSignIn = false) => {
    const session = sessionOf(answer);
    await finishSignIn({ session, label, isStaffSignIn });
    onAuthenticated(session);
  };

  return (
    <>
      <Tabs
        grow
        label="Sign in or open a new shop"
        items={tabs}
        value={tab}
        onChange={(next) => {
          setTab(next);
          setWho("OWNER");
        }}
      />
      {tab === "SIGNUP" ? (
        <SignUpForm prefill={prefill} onSignedUp={(answer) => arrive(answer, "New Shop Signup")} />
      ) : (
        <>
          <ChoiceButtons<"OWNER" | "STAFF">
            label="Who signs in"
            items={[
              { value: "OWNER", label: "Owner", icon: <Store size={18} aria-hidden /> },
              { value: "STAFF", label: "Staff", icon: <User size={18} aria-hidden /> },
            ]}
            value={who}
            onChange={(next) => setWho(next)}
          />
          <PersonSignIn
            key={who}
            isStaff={who === "STAFF"}
            startsWithCode={start.withCode}
            phone={who === "OWNER" ? prefill?.phone : undefined}
            onSignedIn={arrive}
          />
          {who === "OWNER" && (
            <GoogleButton
              businessName={prefill?.businessName}
              businessCategory={prefill?.businessCategory}
              onSignedIn={(answer) => arrive(answer, "Google Login")}
            />
          )}
        </>
      )}
    </>
  );
}
