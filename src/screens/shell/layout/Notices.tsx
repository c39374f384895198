/** What the whole counter should know, for as long as it is true: unsaved entries, no network, an ended sign-in. */
import { CalendarClock, CloudOff, HardDrive, KeyRound, UserX } from "lucide-react";
import { useSyncExternalStore } from "react";
import { deviceMs, nowMs } from "../../../shared/clock.ts";
import { dateTimeText, dmy } from "../../../shared/days.ts";
import { useTimed } from "../../../ui/kit/hooks/useClock.ts";
import { useBooksOpen } from "../../../ui/page/useBooksOpen.ts";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { useOnline } from "../../../ui/page/useOnline.ts";
import { reloadWithNewVersion } from "../../../ui/updates/restartIntoUpdate.ts";
import { hasLapsedSession, whyAccessEnded } from "../../../utils/apiBase.ts";
import { isPageOutdated, onSavingTrouble, savingTrouble } from "../../../utils/documents/index.ts";
import { knowsTime, loadState, shopNowMs } from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "./Notices.module.css";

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

/** Bills keep the date that they were written with: a wrong one is named before the first of them. */
function DateNotice({ businessId }: Pick<NoticesProps, "businessId">) {
  const wrong = useTimed(() => wrongDate(businessId), 5_000);
  if (!wrong) return null;
  return (
    <div className={styles.notice} data-tone="red" role="alert">
      <CalendarClock size={18} aria-hidden />
      <span>{wrong} Device ki date theek karein, warna bills galat din par likhe jayenge.</span>
    </div>
  );
}

/** A restaurant's tills take the server's time; any other shop goes by its device. */
function wrongDate(businessId: string): string | undefined {
  const right = shopNowMs(loadState(businessId));
  const isWrong = knowsTime(businessId) && Math.abs(nowMs() - right) > 3_600_000;
  return isWrong
    ? `Yeh device ${dateTimeText(nowMs())} dikha raha hai, par abhi ${dateTimeText(right)} hai.`
    : undefined;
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
