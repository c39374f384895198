import { Button } from "@mantine/core";
import { BrandLogo } from "../../ui/page/BrandLogo.tsx";
import { navigateToPath } from "../../ui/page/paths.ts";
import { startSignInWith } from "../../ui/page/signIn/startSignInWith.ts";
import type { PageProps } from "../../ui/page/view.ts";
import { getEffectiveAuthSession } from "../../utils/authSession.ts";
import styles from "./WelcomePage.module.css";

/** The front door at "/": what this is, and the ways in. */
export default function WelcomePage({ onLaunchMerchantApp }: PageProps["landing"]) {
  const openApp = (tab: "SIGNUP" | "LOGIN") => {
    // Whoever is signed in gets to the shop at once; the choice must not wait for a later sign-in.
    if (!getEffectiveAuthSession()) startSignInWith(tab);
    onLaunchMerchantApp();
  };
  return (
    <main className={styles.page}>
      <BrandLogo variant="compact" size={40} theme="dark" />
      <h1>Dukan aur restaurant ka billing counter</h1>
      <p>Bill, udhaar khata, galla aur kitchen ticket: internet na ho tab bhi.</p>
      <div className={styles.actions}>
        <Button size="lg" autoFocus onClick={() => openApp("SIGNUP")}>
          Apni dukan kholein
        </Button>
        <Button size="lg" variant="default" onClick={() => openApp("LOGIN")}>
          Sign in
        </Button>
        <Button size="lg" variant="default" onClick={() => navigateToPath("/staff-login")}>
          Staff sign-in
        </Button>
      </div>
    </main>
  );
}
