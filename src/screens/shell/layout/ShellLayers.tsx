/** What lies over the shell: one thing at a time, each fetched when it is first needed. */
import { Button, Drawer } from "@mantine/core";
import { X } from "lucide-react";
import { lazy, Suspense } from "react";
import { FetchedScreen } from "../FetchedScreen.tsx";
import { OwnerCheck } from "../OwnerCheck.tsx";
import { Page } from "../Page.tsx";
import { findPage } from "../registry.ts";
import type { Shell } from "../useShell.ts";
import { offerOf, viewPropsOf } from "../ViewSwitch.tsx";
import styles from "./ShellLayers.module.css";

const CommandPalette = lazy(() => import("../header/CommandPalette.tsx"));
const BusinessSwitcher = lazy(() => import("./BusinessSwitcher.tsx"));

export type Layer =
  | "menu"
  | "whatsapp"
  | "palette"
  | "switcher"
  | "quick-bill"
  | "whatsapp-drawer"
  | "owner-check"
  | "staff-login"
  | "sign-in";

export function ShellLayers({ shell, layer, onClose }: { shell: Shell; layer: Layer | undefined; onClose(): void }) {
  const { businessId, industry } = shell;
  return (
    <Suspense>
      {layer === "palette" && <CommandPalette shell={shell} onClose={onClose} />}
      {layer === "switcher" && <BusinessSwitcher shell={shell} onClose={onClose} />}
      {layer === "quick-bill" && findPage("quick-bill") && (
        <Page key={`qb-${businessId}-${industry}`} id="quick-bill" props={{ businessId, isOpen: true, onClose }} />
      )}
      <WhatsAppDrawer shell={shell} isOpen={layer === "whatsapp-drawer"} onClose={onClose} />
      {layer === "owner-check" && <OwnerCheck onCancel={onClose} onPassed={onClose} />}
      {layer === "staff-login" && (
        <div className={styles.full}>
          <Page id="staff-login" props={{ onAuthenticated: onClose, onBackToWebsite: onClose }} />
        </div>
      )}
      {layer === "sign-in" && (
        <div className={styles.full}>
          <Page id="sign-in" props={{ mode: "fullscreen", onAuthenticated: onClose, onBackToWebsite: onClose }} />
        </div>
      )}
    </Suspense>
  );
}

function WhatsAppDrawer({ shell, isOpen, onClose }: { shell: Shell; isOpen: boolean; onClose(): void }) {
  const offer = offerOf(shell, "whatsapp-connect");
  return (
    <Drawer.Root opened={isOpen} onClose={onClose} size={560} position="right">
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
        {offer && <FetchedScreen load={offer.load} props={{ ...viewPropsOf(shell, "whatsapp-connect"), onClose }} />}
      </Drawer.Content>
    </Drawer.Root>
  );
}
