import { useEffect, useRef, useState } from "react";

/** Hands texts to the clipboard, and says for a moment which one it has. One that was refused is never called copied. */
export function useCopied(ms = 2000): { copied: string | undefined; copy(text: string): Promise<void> } {
  const [copied, setCopied] = useState<string>();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const copy = async (text: string) => {
    try {
      // Absent on pages without a secure connection.
      if (!navigator.clipboard) return;
      await navigator.clipboard.writeText(text);
    } catch {
      return;
    }
    setCopied(text);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setCopied(undefined), ms);
  };
  return { copied, copy };
}
