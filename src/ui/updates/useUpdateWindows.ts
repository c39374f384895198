import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { ReleaseRecord } from "./releases.ts";
import { whenAtRest } from "./whenAtRest.ts";

/** The last release that somebody here has looked at. */
const SEEN_RELEASE_VERSION_KEY = "zr_seen_release_version_v1";
/** The release whose window was closed; until this window of the program is. */
const DISMISSED_UPDATE_POPUP_KEY = "zr_dismissed_update_popup_v1";

export type CentreWindow = "update" | "details";
export type DetailsTab = "STATUS" | "CHANGELOG";

interface WindowsOptions {
  /** Whether they may open by themselves. */
  opensAlone: boolean;
  isAvailable: boolean;
  latest: ReleaseRecord | undefined;
}

/** Which of the centre's windows stands open, and what somebody here has seen of the newest release. */
export function useUpdateWindows({ opensAlone, isAvailable, latest }: WindowsOptions) {
  const [open, setOpen] = useState<CentreWindow>();
  const [tab, setTab] = useState<DetailsTab>("STATUS");
  const [isUnseen, setUnseen] = useState(false);
  const stopWaiting = useRef<() => void>(undefined);
  useEffect(() => () => stopWaiting.current?.(), []);

  // It may have been installed or taken back while the counter was busy.
  const openIfAvailable = useEffectEvent(() => {
    if (isAvailable) setOpen((now) => now ?? "update");
  });
  /** By itself, so only when nobody is in the middle of a bill. */
  const comeUp = () => {
    if (!opensAlone) return;
    stopWaiting.current?.();
    stopWaiting.current = whenAtRest(openIfAvailable);
  };

  const markSeen = () => {
    setUnseen(false);
    if (latest) writeKey(localStorage, SEEN_RELEASE_VERSION_KEY, latest.version);
  };

  return {
    open,
    tab,
    setTab,
    isUnseen,
    comeUp,
    /** The program itself has found an update. */
    announce: () => {
      setUnseen(true);
      comeUp();
    },
    isSeen: ({ version }: ReleaseRecord) => version === readKey(localStorage, SEEN_RELEASE_VERSION_KEY),
    isDismissed: ({ version }: ReleaseRecord) => version === readKey(sessionStorage, DISMISSED_UPDATE_POPUP_KEY),
    setUnseen,
    markSeen,
    openUpdate: () => {
      markSeen();
      setOpen("update");
    },
    openDetails: (shown: DetailsTab) => {
      markSeen();
      setTab(shown);
      setOpen("details");
    },
    close: () => setOpen(undefined),
    closeUpdate: () => {
      setOpen(undefined);
      if (latest && !latest.isMandatory) writeKey(sessionStorage, DISMISSED_UPDATE_POPUP_KEY, latest.version);
    },
  };
}

/** A store that refuses counts as empty. */
function readKey(store: Storage, key: string): string | null {
  try {
    return store.getItem(key);
  } catch {
    return null;
  }
}
function writeKey(store: Storage, key: string, value: string): void {
  try {
    store.setItem(key, value);
  } catch {
    // The release is then shown as new once more.
  }
}
