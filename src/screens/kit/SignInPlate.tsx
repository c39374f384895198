import { Button, PasswordInput, TextInput } from "@mantine/core";
import { Store, User } from "lucide-react";
import { useState } from "react";
import { ChoiceButtons } from "../../ui/kit/fields/ChoiceButtons.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import { BrandLogo } from "../../ui/page/BrandLogo.tsx";
import styles from "./KitPage.module.css";

export function SignInPlate() {
  const [tab, setTab] = useState("Sign in");
  const [who, setWho] = useState("owner");
  return (
    <div className={styles.inkPage}>
      <main className={styles.signInCard}>
        <BrandLogo variant="compact" size={33} theme="light" />
        <Tabs grow items={["Sign in", "New shop"]} value={tab} onChange={setTab} label="Sign in or open a shop" />
        <ChoiceButtons
          label="Who signs in"
          value={who}
          onChange={setWho}
          items={[
            { value: "owner", label: "Owner", icon: <Store size={18} /> },
            { value: "staff", label: "Staff", icon: <User size={18} /> },
          ]}
        />
        <TextInput label="Email, mobile or username" defaultValue="98260 41200" />
        <PasswordInput label="Password" defaultValue="1234567890" />
        <Button size="lg">Sign in</Button>
        <Button variant="default">Continue with Google</Button>
      </main>
    </div>
  );
}
