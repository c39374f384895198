import { Button, type ButtonProps } from "@mantine/core";
import { Check, Copy } from "lucide-react";
import { useEffect, useRef, useState } from "react";

interface CopyButtonProps extends Omit<ButtonProps, "children"> {
  text: string;
  label: string;
  copiedLabel: string;
  /** How long the second label stays. */
  ms?: number;
  title?: string;
}

/** Hands a text to the clipboard and says so for a moment. A browser that refuses changes nothing. */
export function CopyButton({ text, label, copiedLabel, ms = 2000, ...button }: CopyButtonProps) {
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const copy = () => {
    // Absent on pages without a secure connection.
    void navigator.clipboard?.writeText(text).catch(() => undefined);
    setCopied(true);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setCopied(false), ms);
  };
  return (
    <Button
      variant="default"
      leftSection={isCopied ? <Check size={18} aria-hidden /> : <Copy size={18} aria-hidden />}
      {...button}
      onClick={copy}
    >
      {isCopied ? copiedLabel : label}
    </Button>
  );
}
