import { Button } from "@mantine/core";
import { LockKeyhole } from "lucide-react";
import { useState } from "react";
import { navigateToPath } from "../../ui/page/paths.ts";
import { getCurrentUser } from "../../utils/apiBase.ts";
import styles from "./MerchantGate.module.css";
import OwnerCheck from "./OwnerCheck.tsx";
import { Page } from "./Page.tsx";

/** After a staff session ran out: the owner's session waits behind it until the owner, or staff, sign in. */
export default function OwnerLock({ isDesktopShell }: { isDesktopShell: boolean }) {
  const [step, setStep] = useState<"staff" | "owner">();
  const back = () => setStep(undefined);
  const name = getCurrentUser()?.fullName;

  // In the desktop shell the staff sign-in has no address of its own.
  if (step === "staff") return <Page id="staff-login" props={{ onAuthenticated: back, onBackToWebsite: back }} />;
  return (
    <main className={styles.lock}>
      <LockKeyhole size={24} aria-hidden />
      <h1>{name ? `${name} ka session khatam ho gaya` : "Staff session khatam ho gaya"}</h1>
      <p>Sabhi bill is counter par surakshit hain. Kaam jaari rakhne ke liye sign in karein.</p>
      <Button size="lg" autoFocus onClick={() => (isDesktopShell ? setStep("staff") : navigateToPath("/staff-login"))}>
        Staff sign-in
      </Button>
      <Button variant="default" onClick={() => setStep("owner")}>
        Owner dashboard kholein
      </Button>
      {step === "owner" && <OwnerCheck onCancel={back} onPassed={back} />}
    </main>
  );
}
