/** The operator's console: all shops, who wants to be one, what they say, and what they are sent. */
import { ActionIcon, Button } from "@mantine/core";
import { ArrowLeft, KeyRound, Moon, Sun } from "lucide-react";
import { type ReactNode, useState } from "react";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import { BrandLogo } from "../../ui/page/BrandLogo.tsx";
import { useTheme } from "../../ui/page/useTheme.ts";
import { keepAdminToken } from "./adminRequest.ts";
import styles from "./MasterSuperAdminPortal.module.css";
import { CrmLeads } from "./panels/CrmLeads.tsx";
import { Notices } from "./panels/Notices.tsx";
import { ReleasePublisherPanel } from "./panels/ReleasePublisherPanel.tsx";
import { ShopFeedbackInboxPanel } from "./panels/ShopFeedbackInboxPanel.tsx";
import { ThemeCustomizerPanel } from "./panels/ThemeCustomizerPanel.tsx";
import { RecycleBin } from "./shops/RecycleBin.tsx";
import { Shops } from "./shops/Shops.tsx";
import { SuperAdminPasswordModal } from "./signIn/SuperAdminPasswordModal.tsx";

/**
 * Each `content` is a function, so a panel's element is made only when the portal renders a tab
 * that has been opened. `satisfies` checks every entry but keeps the literal keys, from which
 * `Tab` takes its union; a plain `Record<string, …>` annotation would widen that to `string`.
 */
const tabs = {
  tenants: { label: "Shops", content: () => <Shops /> },
  leads: { label: "CRM Leads", content: () => <CrmLeads /> },
  notices: { label: "Notices", content: () => <Notices /> },
  feedback: { label: "Feedback", content: () => <ShopFeedbackInboxPanel /> },
  releases: { label: "Releases", content: () => <ReleasePublisherPanel /> },
  theme: { label: "Theme", content: () => <ThemeCustomizerPanel /> },
  bin: { label: "Recycle Bin", content: () => <RecycleBin /> },
} satisfies Record<string, { label: string; content(): ReactNode }>;
type Tab = keyof typeof tabs;
/**
 * String keys come back in the order they were written, so moving an entry above moves its tab on
 * the screen. The cast is needed because `Object.keys` is typed as `string[]`.
 */
const order = Object.keys(tabs) as Tab[];

export function MasterSuperAdminPortal({ onBackToApp }: { onBackToApp(): void }) {
  const { theme, isDark, toggleTheme } = useTheme();
  // Must name a tab that is also in the first `opened` list, or the console would start with no
  // visible panel.
  const [tab, setTab] = useState<Tab>("tenants");
  // A tab that was opened stays: its list keeps its place, and a half-written notice its words.
  const [opened, setOpened] = useState<readonly Tab[]>(["tenants"]);
  // The dialog is mounted only while this is true, so what it holds in its own state is gone once
  // it closes.
  const [isChangingPassword, setChangingPassword] = useState(false);
  // Selects a tab and adds it to the opened ones once. From ["tenants"], showing "leads" gives
  // ["tenants", "leads"]; going back to "tenants" returns the same array. Without the check a
  // panel would be drawn twice under one key.
  const show = (next: Tab) => {
    setTab(next);
    setOpened((before) => (before.includes(next) ? before : [...before, next]));
  };
  // Every opened panel is rendered and all but the current one are hidden, since unmounting would
  // drop its state. Lock empties the token, which tells the listeners in `adminRequest.ts`; the
  // back arrow only calls `onBackToApp` and leaves the token.
  return (
    <div className={styles.page}>
      <header className={styles.head}>
        <ActionIcon aria-label="Back to App" title="Back to App" onClick={onBackToApp}>
          <ArrowLeft size={20} aria-hidden />
        </ActionIcon>
        <BrandLogo variant="icon-only" theme={theme} size={32} className={styles.wide} />
        <h1>Master Super Admin Portal</h1>
        <ActionIcon aria-label="Change password" title="Change password" onClick={() => setChangingPassword(true)}>
          <KeyRound size={20} aria-hidden />
        </ActionIcon>
        <ActionIcon className={styles.wide} aria-label={isDark ? "Light theme" : "Dark theme"} onClick={toggleTheme}>
          {isDark ? <Sun size={20} aria-hidden /> : <Moon size={20} aria-hidden />}
        </ActionIcon>
        <Button variant="subtle" color="gray" onClick={() => keepAdminToken("")}>
          Lock
        </Button>
      </header>
      <Tabs<Tab>
        label="Console"
        items={order.map((value) => ({ value, label: tabs[value].label }))}
        value={tab}
        onChange={show}
      />
      {opened.map((name) => (
        <main key={name} className={styles.panel} hidden={name !== tab}>
          {tabs[name].content()}
        </main>
      ))}
      {isChangingPassword && <SuperAdminPasswordModal onClose={() => setChangingPassword(false)} />}
    </div>
  );
}
