/** Fetches a screen's code when it is first shown. A screen seen before stands at once; a failed fetch can be repeated. */
import { RefreshCw, WifiOff } from "lucide-react";
import { type ComponentType, useEffect, useState } from "react";
import styles from "./FetchedScreen.module.css";

type Load<Props> = () => Promise<{ default: ComponentType<Props> }>;

const fetched = new Map<Load<never>, ComponentType<never>>();

export async function fetchScreen<Props>(load: Load<Props>): Promise<ComponentType<Props>> {
  const screen = (await load()).default;
  fetched.set(load as Load<never>, screen as ComponentType<never>);
  return screen;
}

export function FetchedScreen<Props extends object>({ load, props }: { load: Load<Props>; props: Props }) {
  const [, redraw] = useState(0);
  const [failedLoad, setFailedLoad] = useState<Load<Props>>();
  const Screen = fetched.get(load as Load<never>) as ComponentType<Props> | undefined;
  const isMissing = !Screen && failedLoad !== load;

  useEffect(() => {
    if (!isMissing) return;
    let isShown = true;
    fetchScreen(load).then(
      () => isShown && redraw((count) => count + 1),
      (error) => {
        if (!isShown) return;
        console.warn("[SHELL] A screen's code could not be fetched.", error);
        // A function in a state setter would be called, hence the wrapper.
        setFailedLoad(() => load);
      },
    );
    return () => {
      isShown = false;
    };
  }, [isMissing, load]);

  if (Screen) return <Screen {...props} />;
  if (isMissing) return <div className={styles.waiting} role="status" aria-label="Screen khul rahi hai" />;
  return (
    <div className={styles.failed} role="alert">
      <WifiOff size={24} aria-hidden />
      <strong>Yeh screen abhi nahi khul paayi</strong>
      <span>Internet check karke dobara try karein. Aapke bill is counter par surakshit hain.</span>
      <button type="button" onClick={() => setFailedLoad(undefined)}>
        <RefreshCw size={18} aria-hidden />
        Dobara try karein
      </button>
    </div>
  );
}
