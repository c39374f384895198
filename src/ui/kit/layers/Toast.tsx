import { CircleAlert, CircleCheck, Info, TriangleAlert, X } from "lucide-react";
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { hideToast, showToast, type ToastMessage, type ToastTone, useToastMessages } from "../hooks/useToast.ts";
import { freeCorner } from "./freeCorner.ts";
import styles from "./Toast.module.css";

const icons = { success: CircleCheck, error: CircleAlert, warning: TriangleAlert, info: Info };

/** One message; placed by the `Toaster`, or by a screen that keeps it in its own flow. */
export function Toast({ text, tone = "info", onClose }: { text: string; tone?: ToastTone; onClose?(): void }) {
  const Icon = icons[tone];
  return (
    <div className={styles.toast} data-tone={tone} role={tone === "error" ? "alert" : undefined}>
      <Icon size={18} aria-hidden />
      <span className={styles.text}>{text}</span>
      {onClose && (
        <button type="button" className={styles.close} aria-label="Close message" onClick={onClose}>
          <X size={18} aria-hidden />
        </button>
      )}
    </div>
  );
}

/** Drawn once by the page. Messages stand bottom right, beside or above whatever is marked `data-keep-clear`. */
export function Toaster() {
  const messages = useToastMessages();
  const stack = useRef<HTMLDivElement>(null);
  const [isHeld, setHeld] = useState(false);
  const [place, setPlace] = useState({ right: 12, bottom: 12 });

  useEffect(() => {
    const onToast = (event: Event) => {
      const detail: unknown = (event as CustomEvent).detail;
      // Nobody was waiting for these: a longer one stays for as long as it takes to read.
      if (typeof detail === "string") showToast(detail, "info", Math.max(3500, detail.length * 70));
    };
    window.addEventListener("quenvo:toast", onToast);
    return () => window.removeEventListener("quenvo:toast", onToast);
  }, []);

  // A dialog or a longer bill may come up under a message that already stands.
  useLayoutEffect(() => {
    if (!messages.length) return;
    const move = () => {
      const free = stack.current && freeCorner(stack.current);
      if (free) setPlace((now) => (now.right === free.right && now.bottom === free.bottom ? now : free));
    };
    move();
    const timer = setInterval(move, 150);
    return () => clearInterval(timer);
  }, [messages]);

  return (
    <div
      ref={stack}
      className={styles.stack}
      style={place}
      aria-live="polite"
      onPointerEnter={() => setHeld(true)}
      onPointerLeave={() => setHeld(false)}
    >
      {messages.map((message) => (
        <PassingToast key={message.id} message={message} isHeld={isHeld} />
      ))}
    </div>
  );
}

function PassingToast({ message, isHeld }: { message: ToastMessage; isHeld: boolean }) {
  const { id, text, tone, ms } = message;
  useEffect(() => {
    if (isHeld) return;
    const timer = setTimeout(() => hideToast(id), ms);
    return () => clearTimeout(timer);
  }, [id, ms, isHeld]);
  return <Toast text={text} tone={tone} onClose={() => hideToast(id)} />;
}
