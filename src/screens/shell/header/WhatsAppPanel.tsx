import { Button, Popover } from "@mantine/core";
import { MessageCircle } from "lucide-react";
import type { WhatsAppStatus } from "../useWhatsAppLink.ts";
import styles from "./AppHeader.module.css";
import type { AppHeaderProps } from "./AppHeader.tsx";

const stateTexts: Record<WhatsAppStatus, string> = {
  CONNECTED: "WhatsApp linked",
  CONNECTING: "WhatsApp jud raha hai…",
  QR_READY: "QR scan karein",
  DISCONNECTED: "WhatsApp linked nahi hai",
};

/** The shop's WhatsApp in the header: a green dot while it is linked, and the code to scan while it is not. */
export function WhatsAppPanel(props: AppHeaderProps & Required<Pick<AppHeaderProps, "whatsApp">>) {
  const { whatsApp, isWhatsAppOpen, onWhatsAppToggle, onNavigate } = props;
  const { link, isLinking, connect } = whatsApp;
  const state = stateTexts[link.status] ?? link.status;
  return (
    <Popover opened={isWhatsAppOpen} onChange={onWhatsAppToggle} position="bottom-end" trapFocus returnFocus>
      <Popover.Target>
        <button
          type="button"
          className={styles.tool}
          aria-label={`WhatsApp: ${state}`}
          title={state}
          onClick={() => {
            onWhatsAppToggle(!isWhatsAppOpen);
            if (!isWhatsAppOpen) void connect();
          }}
        >
          <MessageCircle size={20} aria-hidden />
          {link.status !== "DISCONNECTED" && (
            <i className={styles.dot} data-tone={link.status === "CONNECTED" ? "green" : undefined} />
          )}
        </button>
      </Popover.Target>
      <Popover.Dropdown>
        <div className={styles.panel}>
          <strong>{isLinking ? stateTexts.CONNECTING : state}</strong>
          {link.status === "CONNECTED" && (
            <span>{[link.displayName, link.phoneNumber].filter(Boolean).join(" · ")}</span>
          )}
          {link.status === "QR_READY" && link.qrDataUrl && (
            <>
              <img src={link.qrDataUrl} alt="WhatsApp QR code" />
              <span>Phone par WhatsApp → Linked devices → Link a device, phir yeh QR scan karein.</span>
            </>
          )}
          {link.status !== "CONNECTED" && link.lastError && <span role="alert">{link.lastError}</span>}
          <Button
            variant="default"
            onClick={() => {
              onWhatsAppToggle(false);
              onNavigate("whatsapp-connect");
            }}
          >
            Open WhatsApp Connect
          </Button>
        </div>
      </Popover.Dropdown>
    </Popover>
  );
}
