/** The shop in a drawer: copies of its books, the file for the accountant, and the way back from both. */

import { ActionIcon, Menu, Progress } from "@mantine/core";
import { Database, FileSpreadsheet, Mail, MessageCircle, Share2, ShieldAlert, ShieldCheck } from "lucide-react";
import { billsOutsideFile, copyOutside } from "../../../engines/workbook/index.ts";
import { todayKey, toLocalDateKey } from "../../../shared/days.ts";
import { InkKey, MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTools } from "../../../ui/kit/layers/PageTools.tsx";
import { SelfTest } from "../../../ui/kit/layers/SelfTest.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { DUKAN_STORE_UPDATED_EVENT } from "../../../utils/dukanStoreEngine/index.ts";
import styles from "./Backup.module.css";
import { CsvLists } from "./CsvLists.tsx";
import { History } from "./History.tsx";
import { LookInside } from "./LookInside.tsx";
import { RestorePanel } from "./RestorePanel.tsx";
import { type BackupScreenProps, type Backups, type BackupTab, useBackups } from "./useBackups.ts";
import { whenText } from "./words.ts";
import { YourCopies } from "./YourCopies.tsx";

/**
 * Turns the general view props into the ones the backup screen needs. An empty e-mail becomes
 * undefined, and the industry is reduced to one flag that decides how bills are judged and how the
 * Excel button is worded.
 */
export default function BackupView({ businessId, shop, industry, actor, openView }: ViewProps) {
  return (
    <BackupRestoreScreen
      businessId={businessId}
      shopName={shop.businessName}
      userRole={actor.role}
      userEmail={actor.email || undefined}
      isRestaurant={industry === "RESTAURANT_CAFE_KESTRAVA"}
      onOpenTestRunner={() => openView("phase14-tester")}
    />
  );
}

/**
 * The values must be members of BackupTab, because useBackups holds the current tab and the screen
 * below compares against these same strings.
 */
const tabs: { value: BackupTab; label: string }[] = [
  { value: "explorer", label: "Backups" },
  { value: "inside", label: "Look inside" },
  { value: "csv", label: "CSV lists" },
  { value: "history", label: "History" },
];

/**
 * useBackups is called once here and its result is handed down to the parts, so they share one
 * running job, one failure text and one opened source. A second call in a child could hold its own
 * separate state.
 */
export function BackupRestoreScreen(props: BackupScreenProps & { isRestaurant?: boolean }) {
  const { businessId, isRestaurant = false, onOpenTestRunner } = props;
  const backups = useBackups(props);
  const { tab, setTab, failure, work, opened } = backups;
  const isNarrow = useNarrow();
  // The tab bar is built once and placed in one of two spots: among the page tools on a wide
  // screen, at the top of the page on a narrow one, where it also grows.
  const places = <Tabs<BackupTab> items={tabs} value={tab} onChange={setTab} label="Backup" grow={isNarrow} />;
  // Progress and failure stand outside the tab conditions, so they stay visible when the tab
  // changes. The bar never drops below 4: a share of 0 gives 4, a share of 0.5 gives 50.
  // RestorePanel is keyed by the opened source's name, so opening a source with another name
  // mounts it afresh and drops what the panel held for the previous one.
  return (
    <>
      <PageTools>
        {!isNarrow && places}
        <ShareMenu backups={backups} />
        <SelfTest businessId={businessId} label="Verify backup and restore" onClick={onOpenTestRunner} />
      </PageTools>
      <div className={styles.page}>
        {isNarrow && places}
        {tab === "explorer" && <Answer businessId={businessId} backups={backups} isRestaurant={isRestaurant} />}
        {work && (
          <div className={styles.work} role="status">
            <span>{work.name} …</span>
            <Progress value={Math.max(4, work.share * 100)} aria-label={work.name} animated />
          </div>
        )}
        <Refusal band>{failure}</Refusal>
        {tab === "explorer" && (
          <div className={styles.columns}>
            <YourCopies backups={backups} />
            <RestorePanel
              key={opened?.sourceName}
              backups={backups}
              businessId={businessId}
              shopName={props.shopName}
            />
          </div>
        )}
        {tab === "inside" && <LookInside dataset={backups.dataset} source={opened} />}
        {tab === "csv" && <CsvLists businessId={businessId} backups={backups} />}
        {tab === "history" && <History businessId={businessId} backups={backups} />}
      </div>
    </>
  );
}

/** Whether there is reason to worry, and both ways to do something about it. */
function Answer({
  businessId,
  backups,
  isRestaurant,
}: {
  businessId: string;
  backups: Backups;
  isRestaurant: boolean;
}) {
  // The list of copies is renamed because the hook's whole result already goes by the name backups
  // here.
  const { backups: copies, work, create, exportWorkbook } = backups;
  // Counted again when DUKAN_STORE_UPDATED_EVENT fires, so a new bill can change the verdict while
  // the screen is open.
  const bills = useStore(() => billsOutsideFile(businessId), DUKAN_STORE_UPDATED_EVENT);
  // For a restaurant undefined is passed in place of the bill count, which skips both bill checks
  // in stateOf. The first copy in the list stands for the latest one made in this browser, so the
  // verdict relies on the newest copy coming first.
  const { worry, line } = stateOf(isRestaurant ? undefined : bills, copyOutside(businessId), copies[0]?.createdAt);
  // A missing worry is the good state: it picks the check mark, the "Sab safe hai" heading and the
  // data-fresh attribute. With a worry, data-fresh is undefined and React leaves the attribute
  // out.
  const Sign = worry ? ShieldAlert : ShieldCheck;
  return (
    <section className={styles.answer} data-ink="" data-fresh={!worry || undefined}>
      <Sign size={44} strokeWidth={1.75} aria-hidden />
      <div>
        <h1>{worry ?? "Sab safe hai"}</h1>
        <p>{line}</p>
      </div>
      <div className={styles.keys}>
        <InkKey icon={<Database size={20} aria-hidden />} disabled={!!work} onClick={() => void create()}>
          <span className={styles.twoLines}>
            Back up stock <small>Suppliers and settings too</small>
          </span>
        </InkKey>
        <MainButton
          icon={<FileSpreadsheet size={20} aria-hidden />}
          disabled={!!work}
          onClick={() => void exportWorkbook()}
        >
          <span className={styles.twoLines}>
            {isRestaurant ? "Excel for accounts" : "Back up bills"}{" "}
            <small>{isRestaurant ? "Bills, udhaar, kharcha" : "Excel with udhaar, kharcha"}</small>
          </span>
        </MainButton>
      </div>
    </section>
  );
}

/** A restaurant's bills are on the server; a counter's are only where its owner puts them. */
function stateOf(bills: ReturnType<typeof billsOutsideFile> | undefined, copiedAt: string, copiedHereAt = "") {
  // An empty time means that nothing was ever saved, so it is answered in words and never reaches
  // whenText.
  const last = (time: string) => (time ? `Last one: ${whenText(time)}.` : "There is none yet.");
  // The checks run from bills to money to stock and the first hit wins, so one worry is named at a
  // time. With 3 bills outside the file and an old stock copy, the heading speaks of the 3 bills;
  // the stock comes up once they are saved.
  if (bills && bills.count > 0) {
    return {
      worry: `${bills.count} bill ka backup baaki hai`,
      line: `Bills come back from the Excel file. ${last(bills.savedAt)}`,
    };
  }
  // Reached only when no bill is outstanding, so this covers udhaar and kharcha entered since
  // without a new bill.
  if (bills?.hasNewMoney) {
    return {
      worry: "Udhaar aur kharcha ka backup baaki hai",
      line: `They come back from the Excel file. ${last(bills.savedAt)}`,
    };
  }
  // A copy counts for the local calendar day on which it was made, not for 24 hours: one from ten
  // minutes before midnight is out of date ten minutes after it. The empty check comes first so
  // that toLocalDateKey gets a real time.
  if (!copiedAt || toLocalDateKey(copiedAt) !== todayKey()) {
    // The times are compared as text, which holds while both are written in the same sortable
    // form. If the last outside copy is from yesterday and one was made in this browser this
    // morning, the advice is to download that one. With no copy here the default "" is never
    // greater, so the general line is used.
    const isOnlyHere = copiedHereAt > copiedAt && toLocalDateKey(copiedHereAt) === todayKey();
    const line = isOnlyHere
      ? "Today's copy lies in this browser alone. Download it, and keep the file elsewhere."
      : `Stock, suppliers and settings come back from a copy. ${last(copiedAt)}`;
    return { worry: "Stock ka backup baaki hai", line };
  }
  // The reassurance names the weaker of the two files. With the bills file saved on Monday and the
  // stock copy made today, Monday is shown. If there is no bills file time, or the shop is a
  // restaurant, the copy's own time is used.
  const oldest = bills?.savedAt && bills.savedAt < copiedAt ? bills.savedAt : copiedAt;
  const where = bills
    ? "Bills, stock, khatas, suppliers and settings are in files"
    : "Bills are on the server, the rest in a file";
  // No worry is returned here, and its absence is what the caller reads as all being well.
  return { line: `${where}. Oldest: ${whenText(oldest)}.` };
}

/**
 * The three entries differ just in the channel name passed to backups.share. The click handlers do
 * not wait for the promise, so the outcome has to be reported through the shared backups state.
 */
function ShareMenu({ backups }: { backups: Backups }) {
  return (
    <Menu position="bottom-end">
      <Menu.Target>
        <ActionIcon title="Share the Excel file" aria-label="Share the Excel file">
          <Share2 size={18} aria-hidden />
        </ActionIcon>
      </Menu.Target>
      <Menu.Dropdown>
        <Menu.Item leftSection={<Share2 size={18} />} onClick={() => void backups.share("WEB_SHARE")}>
          Share the file
        </Menu.Item>
        <Menu.Item leftSection={<MessageCircle size={18} />} onClick={() => void backups.share("WHATSAPP")}>
          WhatsApp
        </Menu.Item>
        <Menu.Item leftSection={<Mail size={18} />} onClick={() => void backups.share("EMAIL")}>
          E-mail
        </Menu.Item>
      </Menu.Dropdown>
    </Menu>
  );
}
