/** What the whole counter should know, for as long as it is true: unsaved entries, no network, an ended sign-in. */
import { CalendarClock, CloudOff, HardDrive, KeyRound, UserX } from "lucide-react";
import { useSyncExternalStore } from "react";
import { deviceMs } from "../../../shared/clock.ts";
import { dmy } from "../../../shared/days.ts";
import { whenIdle } from "../../../ui/kit/hooks/whenIdle.ts";
import { lazyPart } from "../../../ui/kit/layers/lazyPart.tsx";
import { useBooksOpen } from "../../../ui/page/useBooksOpen.ts";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { useOnline } from "../../../ui/page/useOnline.ts";
import { reloadWithNewVersion } from "../../../ui/updates/restartIntoUpdate.ts";
import { hasLapsedSession, whyAccessEnded } from "../../../utils/apiBase.ts";
import { isPageOutdated, onSavingTrouble, savingTrouble } from "../../../utils/documents/index.ts";
import styles from "./Notices.module.css";

/** It knows the time by a restaurant's line to the server, whose code comes once the first screen stands. */
const DateNotice = lazyPart(async () => {
  await new Promise<void>((begin) => void whenIdle(begin));
  return import("./DateNotice.tsx");
});

interface NoticesProps {
  businessId: string;
  isRefusedByServer: boolean;
  onSignIn(): void;
}

export function Notices({ businessId, isRefusedByServer, onSignIn }: NoticesProps) {
  const isOnline = useOnline();
  const areBooksOpen = useBooksOpen();
  const { isRestaurant } = useIndustry();
  return (
    <>
      <SavingNotice />
      {isRefusedByServer && (
        <div className={styles.notice} role="status">
          <KeyRound size={18} aria-hidden />
          <span>{`Sign-in khatam ho gaya hai. Billing chalti rahegi, ${isRestaurant ? "sync" : "WhatsApp"} ke liye dobara sign in karein.`}</span>
          <button type="button" onClick={onSignIn}>
            Sign in
          </button>
        </div>
      )}
      {!isOnline && (
        <div className={styles.offline} role="status">
          <CloudOff size={16} aria-hidden />
          Offline Mode — Local billing saved automatically
        </div>
      )}
      {areBooksOpen && <DateNotice businessId={businessId} />}
    </>
  );
}

/** Above every sign-in: why the shop is closed here, where a password alone would not open it. */
export function SignInNotices() {
  const ended = whyAccessEnded();
  return (
    <>
      <SavingNotice />
      {ended && (
        <div className={styles.notice} data-tone="red" role="alert">
          <UserX size={18} aria-hidden />
          <span>{ended}</span>
        </div>
      )}
      {hasLapsedSession() && (
        <div className={styles.notice} role="status">
          <CalendarClock size={18} aria-hidden />
          <span>
            Yeh device aaj {dmy(deviceMs())} dikha raha hai. Date galat hai to use theek karein, dukaan apne aap khul
            jayegi.
          </span>
        </div>
      )}
    </>
  );
}

/** Stays until everything booked on this device is on its disk. */
function SavingNotice() {
  const trouble = useSyncExternalStore(onSavingTrouble, savingTrouble);
  return trouble ? (
    <div className={styles.notice} data-tone="red" role="alert">
      <HardDrive size={18} aria-hidden />
      <span>{trouble}</span>
      {isPageOutdated() && (
        <button type="button" onClick={reloadWithNewVersion}>
          Reload
        </button>
      )}
    </div>
  ) : null;
}
