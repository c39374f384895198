import { BatteryFull, Monitor, Signal, Smartphone } from "lucide-react";
import { useLayoutEffect } from "react";
import { useClock } from "../../ui/kit/hooks/useClock.ts";
import styles from "./PhoneFrame.module.css";
import { dressForPhone } from "./phoneStyles.ts";

/** Above the phone: what it is, and the way back. */
export function TitleBar({ onLeave }: { onLeave(): void }) {
  useLayoutEffect(dressForPhone, []);
  return (
    <header className={styles.title}>
      <Smartphone size={24} aria-hidden />
      <p>
        Quenvo Rezu — Android Preview
        <small>390 × 844px · Standalone Mode</small>
      </p>
      <button type="button" className={styles.leave} onClick={onLeave}>
        <Monitor size={18} aria-hidden /> Desktop View
      </button>
    </header>
  );
}

const clockTime = new Intl.DateTimeFormat("en-IN", { hour: "2-digit", minute: "2-digit", hourCycle: "h23" });

export function StatusBar() {
  const now = useClock(15_000);
  return (
    <div className={styles.status}>
      <time>{clockTime.format(now)}</time>
      <span className={styles.camera} />
      <span className={styles.signs}>
        5G <Signal size={14} aria-hidden /> 94% <BatteryFull size={16} aria-hidden />
      </span>
    </div>
  );
}
