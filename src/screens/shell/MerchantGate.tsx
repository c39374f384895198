/** Between the address and the shop's screens: who is signed in decides between sign-in, set-up and the app shell. */
import { useCallback, useEffect, useState } from "react";
import { FetchedScreen } from "../../ui/kit/layers/FetchedScreen.tsx";
import { navigateToPath } from "../../ui/page/paths.ts";
import { useSession } from "../../ui/page/useSession.ts";
import { isOwnerLocked, restoreAuthSession } from "../../utils/apiBase.ts";
import AppShell from "./AppShell.tsx";
import { SignInNotices } from "./layout/Notices.tsx";
import styles from "./MerchantGate.module.css";
import { Page } from "./Page.tsx";
import { refreshSession } from "./refreshSession.ts";

export { fetchFirstView, prepareEarly } from "./firstView.ts";

/** A counter stays open for weeks: what the owner changes in a person's rights, or a new password, arrives by then. */
const askAgainMs = 5 * 60_000;

const loadOwnerLock = () => import("./OwnerLock.tsx");

export default function MerchantGate({ isDesktopShell }: { isDesktopShell: boolean }) {
  const session = useSession();
  const [isRestoring, setRestoring] = useState(isDesktopShell && !session);
  const [refusedToken, setRefusedToken] = useState<string | null>(null);
  /** Somebody in the middle of a set-up wants to sign in as somebody else. */
  const [leftToken, setLeftToken] = useState<string>();

  const refresh = useCallback(async () => {
    const refused = await refreshSession();
    if (refused !== undefined) setRefusedToken(refused);
  }, []);
  useEffect(() => {
    let isOpen = true;
    restoreAuthSession()
      .catch(() => null)
      .then(() => {
        if (!isOpen) return;
        setRestoring(false);
        void refresh();
      });
    const timer = setInterval(() => void refresh(), askAgainMs);
    return () => {
      isOpen = false;
      clearInterval(timer);
    };
  }, [refresh]);

  if (isRestoring) return <p className={styles.restoring}>Restoring your Quenvo session...</p>;
  if (!session && isOwnerLocked()) {
    return (
      <>
        <SignInNotices />
        <FetchedScreen load={loadOwnerLock} props={{ isDesktopShell }} />
      </>
    );
  }
  // The sign-in page stores the new session itself, and the gate follows the store.
  if (!session || session.token === leftToken) {
    const onBackToWebsite = isDesktopShell ? undefined : () => navigateToPath("/");
    return (
      <>
        <SignInNotices />
        <Page id="sign-in" props={{ mode: "fullscreen", onAuthenticated: () => undefined, onBackToWebsite }} />
      </>
    );
  }
  if (session.user.onboardingCompleted === false || session.tenant.onboardingCompleted === false) {
    return (
      <Page
        id="shop-setup"
        props={{
          authSession: session,
          onCompleted: () => undefined,
          onSwitchToLogin: () => setLeftToken(session.token),
        }}
      />
    );
  }
  return (
    <AppShell
      // Another person, shop or role gets a shell of its own: nothing of the former one is left in it.
      key={[session.user.id || "u", session.tenant.id || "t", session.user.role || "r"].join(":")}
      authSession={session}
      isRefusedByServer={session.token === refusedToken}
      onSessionOutdated={refresh}
      onLogoutSession={() => {
        if (!isDesktopShell) navigateToPath("/");
      }}
    />
  );
}
