/*
 * Shows the prepared message for a new login with two ways to pass it on: a button that leaves the
 * copying to onCopy, and a link that opens share.waUrl in a new tab. Its one piece of state is
 * whether the last copy worked, which swaps the button's icon for a while.
 */
import { Button } from "@mantine/core";
import { Check, Copy, MessageCircle } from "lucide-react";
import { useEffect, useState } from "react";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import type { StaffLoginShare } from "./loginShare.ts";
import styles from "./payroll/Payroll.module.css";

interface ShareLoginProps {
  share: StaffLoginShare;
  /**
   * Resolves to whether the copy worked; on false the tick is not shown.
   */
  onCopy(): Promise<boolean>;
  onClose(): void;
}

const markedMs = 2200;

/** What a new login's owner is to be told, one tap from his chat. */
export function ShareLogin({ share, onCopy, onClose }: ShareLoginProps) {
  const [isCopied, setCopied] = useState(false);
  // Takes the tick away after 2.2 seconds. Closing the dialog clears the timer.
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), markedMs);
    return () => clearTimeout(timer);
  }, [isCopied]);
  return (
    <Dialog
      title={`Ready to Share: ${share.name} (${share.loginId})`}
      subtitle={`${share.portalUrl} · Shop Code: ${share.shopCode}`}
      onClose={onClose}
      footer={
        <>
          <Button
            variant="default"
            leftSection={isCopied ? <Check size={18} aria-hidden /> : <Copy size={18} aria-hidden />}
            onClick={async () => setCopied(await onCopy())}
          >
            Copy Login Link & Credentials
          </Button>
          <Button
            component="a"
            href={share.waUrl}
            target="_blank"
            rel="noopener"
            leftSection={<MessageCircle size={18} aria-hidden />}
          >
            Send Login Details on WhatsApp
          </Button>
        </>
      }
    >
      <p className={styles.message}>{share.message}</p>
    </Dialog>
  );
}
