import { Button, type ButtonProps } from "@mantine/core";
import { Check, Copy } from "lucide-react";
import { useCopied } from "../hooks/useCopied.ts";

interface CopyButtonProps extends Omit<ButtonProps, "children"> {
  text: string;
  label: string;
  copiedLabel: string;
  /** How long the second label stays. */
  ms?: number;
  title?: string;
}

/** Hands a text to the clipboard and says so for a moment. A browser that refuses changes nothing. */
export function CopyButton({ text, label, copiedLabel, ms, ...button }: CopyButtonProps) {
  const { copied, copy } = useCopied(ms);
  const isCopied = copied !== undefined;
  return (
    <Button
      variant="default"
      leftSection={isCopied ? <Check size={18} aria-hidden /> : <Copy size={18} aria-hidden />}
      {...button}
      onClick={() => void copy(text)}
    >
      {isCopied ? copiedLabel : label}
    </Button>
  );
}
