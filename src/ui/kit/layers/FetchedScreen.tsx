/** Fetches a screen's code when it is first shown. A screen seen before stands at once; a failed fetch is repeated. */
import { RefreshCw, WifiOff } from "lucide-react";
import { type ComponentType, useEffect, useRef, useState } from "react";
import { fetchCode, OutdatedPage } from "../hooks/fetchCode.ts";
import styles from "./FetchedScreen.module.css";

export type Load<Props> = () => Promise<{ default: ComponentType<Props> }>;

interface FetchedScreenProps<Props> {
  load: Load<Props>;
  props: Props;
  /** Only a part of the screen: it takes no room while it comes. */
  isPart?: boolean;
  /** Called instead of a notice in its place. */
  onFailed?(isOutdated: boolean): void;
}

const fetched = new Map<Load<never>, ComponentType<never>>();

export async function fetchScreen<Props>(load: Load<Props>): Promise<ComponentType<Props>> {
  const screen = (await fetchCode(load)).default;
  fetched.set(load as Load<never>, screen as ComponentType<never>);
  return screen;
}

export function FetchedScreen<Props extends object>({
  load,
  props,
  isPart = false,
  onFailed,
}: FetchedScreenProps<Props>) {
  const [, redraw] = useState(0);
  const [failure, setFailure] = useState<{ load: Load<Props>; isOutdated: boolean }>();
  const Screen = fetched.get(load as Load<never>) as ComponentType<Props> | undefined;
  const isMissing = !Screen && failure?.load !== load;
  const failed = useRef(onFailed);
  useEffect(() => {
    failed.current = onFailed;
  });

  useEffect(() => {
    if (!isMissing) return;
    let isShown = true;
    fetchScreen(load).then(
      () => isShown && redraw((count) => count + 1),
      (error) => {
        if (!isShown) return;
        console.warn("[PAGE] A screen's code could not be fetched.", error);
        const isOutdated = error instanceof OutdatedPage;
        if (failed.current) failed.current(isOutdated);
        else setFailure({ load, isOutdated });
      },
    );
    return () => {
      isShown = false;
    };
  }, [isMissing, load]);

  if (Screen) return <Screen {...props} />;
  if (!isMissing && failure?.isOutdated) return <Outdated isPart={isPart} />;
  if (!isMissing) return <Failed isPart={isPart} onTryAgain={() => setFailure(undefined)} />;
  return isPart ? null : <ScreenOpening />;
}

export const ScreenOpening = () => <div className={styles.waiting} role="status" aria-label="Screen khul rahi hai" />;

function Failed({ isPart, onTryAgain }: { isPart: boolean; onTryAgain(): void }) {
  useEffect(() => {
    window.addEventListener("online", onTryAgain);
    return () => window.removeEventListener("online", onTryAgain);
  });
  return (
    <div className={styles.failed} data-part={isPart || undefined} role="alert">
      {!isPart && <WifiOff size={24} aria-hidden />}
      <strong>{isPart ? "Yeh hissa abhi nahi khul paaya" : "Yeh screen abhi nahi khul paayi"}</strong>
      <span>Internet check karke dobara try karein. Aapke bill is counter par surakshit hain.</span>
      <button type="button" onClick={onTryAgain}>
        <RefreshCw size={18} aria-hidden />
        Dobara try karein
      </button>
    </div>
  );
}

const Outdated = ({ isPart }: { isPart: boolean }) => (
  <div className={styles.failed} data-part={isPart || undefined} role="alert">
    <strong>Naya version aa gaya hai</strong>
    <span>Page ek baar reload karein. Aapke bill is counter par surakshit hain.</span>
    <button type="button" onClick={() => window.location.reload()}>
      <RefreshCw size={18} aria-hidden />
      Reload karein
    </button>
  </div>
);
