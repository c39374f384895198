import { Button } from "@mantine/core";
import { BrandLogo } from "../../ui/page/BrandLogo.tsx";
import { navigateToPath } from "../../ui/page/paths.ts";
import type { PageProps } from "../../ui/page/view.ts";
import styles from "./WelcomePage.module.css";

/** The front door at "/": what this is, and the two ways in. */
export default function WelcomePage({ onLaunchMerchantApp }: PageProps["landing"]) {
  return (
    <main className={styles.page}>
      <BrandLogo variant="compact" size={40} theme="dark" />
      <h1>Dukan aur restaurant ka billing counter</h1>
      <p>Bill, udhaar khata, galla aur kitchen ticket: internet na ho tab bhi.</p>
      <div className={styles.actions}>
        <Button size="lg" autoFocus onClick={onLaunchMerchantApp}>
          Apni dukan kholein
        </Button>
        <Button size="lg" variant="default" onClick={() => navigateToPath("/staff-login")}>
          Staff sign-in
        </Button>
      </div>
    </main>
  );
}
