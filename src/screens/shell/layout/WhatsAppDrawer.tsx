import { Button, Drawer } from "@mantine/core";
import { X } from "lucide-react";
import { VIEWS } from "../../../shared/views.ts";
import { FetchedScreen } from "../../../ui/kit/layers/FetchedScreen.tsx";
import type { Shell } from "../useShell.ts";
import { offerOf, StillToCome, viewPropsOf } from "../ViewSwitch.tsx";
import styles from "./ShellLayers.module.css";

/** The WhatsApp hub beside the work at hand. */
export default function WhatsAppDrawer({ shell, onClose }: { shell: Shell; onClose(): void }) {
  const offer = offerOf(shell, "whatsapp-connect");
  return (
    <Drawer.Root opened onClose={onClose} size={560} position="right">
      <Drawer.Overlay />
      <Drawer.Content aria-label="WhatsApp QR + Google Reviews Quick Drawer">
        <header className={styles.head}>
          <h2>WhatsApp QR + Google Reviews Quick Drawer</h2>
          <Button
            variant="subtle"
            color="accent"
            onClick={() => {
              onClose();
              shell.openView("whatsapp-connect");
            }}
          >
            Open Full Screen
          </Button>
          <button type="button" className={styles.close} aria-label="Close WhatsApp Drawer" onClick={onClose}>
            <X size={20} aria-hidden />
          </button>
        </header>
        {offer ? (
          <FetchedScreen load={offer.load} props={{ ...viewPropsOf(shell, "whatsapp-connect"), onClose }} />
        ) : (
          <StillToCome name={VIEWS["whatsapp-connect"].name} />
        )}
      </Drawer.Content>
    </Drawer.Root>
  );
}
