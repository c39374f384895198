import { CircleAlert, CircleCheck, Info, TriangleAlert, X } from "lucide-react";
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import styles from "./Toast.module.css";
import { hideToast, showToast, type ToastMessage, type ToastTone, useToastMessages } from "./useToast.ts";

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
  const [place, setPlace] = useState({ right: edge, bottom: edge });

  useEffect(() => {
    const onToast = (event: Event) => {
      const detail: unknown = (event as CustomEvent).detail;
      if (typeof detail === "string") showToast(detail);
    };
    window.addEventListener("quenvo:toast", onToast);
    return () => window.removeEventListener("quenvo:toast", onToast);
  }, []);

  useLayoutEffect(() => {
    if (!messages.length || !stack.current) return;
    const { width, height } = stack.current.getBoundingClientRect();
    setPlace(freeCorner(width, height));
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

const edge = 12;

/** The place nearest to the bottom right corner that hides no total and no main button. */
function freeCorner(width: number, height: number): { right: number; bottom: number } {
  let right = edge;
  let bottom = edge;
  const marked = [...document.querySelectorAll("[data-keep-clear]")].map((element) => element.getBoundingClientRect());
  for (const box of marked.sort((a, b) => b.bottom - a.bottom)) {
    const isHidden = box.width === 0 || box.height === 0 || box.top >= innerHeight;
    const isBeside = box.left > innerWidth - right || box.right < innerWidth - right - width;
    const isAbove = box.bottom < innerHeight - bottom - height || box.top > innerHeight - bottom;
    if (isHidden || isBeside || isAbove) continue;
    if (box.left - edge * 2 >= width) right = innerWidth - box.left + edge;
    else bottom = innerHeight - box.top + edge;
  }
  return { right, bottom };
}
