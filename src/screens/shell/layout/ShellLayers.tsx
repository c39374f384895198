/** What lies over the shell: one thing at a time, each fetched when it is first needed. */
import { useState } from "react";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { lazyLayer } from "../../../ui/kit/layers/lazyPart.tsx";
import { savingTrouble } from "../../../utils/documents/index.ts";
import { Page } from "../Page.tsx";
import { findPage } from "../registry.ts";
import { useEarlyKeys } from "../useEarlyKeys.ts";
import type { Shell } from "../useShell.ts";
import styles from "./ShellLayers.module.css";

const CommandPalette = lazyLayer(() => import("../header/CommandPalette.tsx"));
const BusinessSwitcher = lazyLayer(() => import("./BusinessSwitcher.tsx"));
const OwnerCheck = lazyLayer(() => import("../OwnerCheck.tsx"));
const WhatsAppDrawer = lazyLayer(() => import("./WhatsAppDrawer.tsx"));

export type Layer =
  | "menu"
  | "whatsapp"
  | "palette"
  | "switcher"
  | "quick-bill"
  | "whatsapp-drawer"
  | "owner-check"
  | "staff-login"
  | "sign-in"
  | "log-out";

interface ShellLayersProps {
  shell: Shell;
  layer: Layer | undefined;
  onClose(): void;
  /** Present while a staff member's session lies over the owner's. */
  onReturnToAdmin: (() => void) | undefined;
  onLogOut(): void;
}

export function ShellLayers({ shell, layer: asked, onClose, onReturnToAdmin = onClose, onLogOut }: ShellLayersProps) {
  const { businessId, industry } = shell;
  const early = useEarlyKeys(asked === "palette");
  // A bill is begun from the items alone, and to leave needs none. All else appears with the bills of years.
  const layer = shell.areBooksOpen || asked === "quick-bill" || asked === "log-out" ? asked : undefined;
  return (
    <>
      {layer === "palette" && (
        <CommandPalette shell={shell} typed={early.typed} onReady={early.stop} onClose={onClose} />
      )}
      {layer === "switcher" && <BusinessSwitcher shell={shell} onClose={onClose} />}
      {layer === "quick-bill" && findPage("quick-bill") && (
        <Page key={`qb-${businessId}-${industry}`} id="quick-bill" props={{ businessId, isOpen: true, onClose }} />
      )}
      {layer === "whatsapp-drawer" && <WhatsAppDrawer shell={shell} onClose={onClose} />}
      {layer === "owner-check" && <OwnerCheck onCancel={onClose} onPassed={onClose} />}
      {layer === "staff-login" && (
        <div className={styles.full}>
          <Page
            id="staff-login"
            props={{ onAuthenticated: onClose, onBackToWebsite: onClose, onBackToAdmin: onReturnToAdmin }}
          />
        </div>
      )}
      {layer === "sign-in" && (
        <div className={styles.full}>
          <Page
            id="sign-in"
            props={{ mode: "fullscreen", onAuthenticated: onClose, onBackToWebsite: onClose, backLabel: "Back" }}
          />
        </div>
      )}
      {layer === "log-out" && <LogOutQuestion onLogOut={onLogOut} onClose={onClose} />}
    </>
  );
}

function LogOutQuestion({ onLogOut, onClose }: Pick<ShellLayersProps, "onLogOut" | "onClose">) {
  // The question stays what it was, also when the entries are saved while somebody reads it.
  const [trouble] = useState(savingTrouble);
  return (
    <Confirm
      title={trouble ? "Log out before everything is saved?" : "Log out without internet?"}
      message={trouble ?? "Internet aane tak is counter par koi sign in nahi kar payega, aur billing ruk jayegi."}
      confirmLabel="Log out"
      onConfirm={onLogOut}
      onCancel={onClose}
    />
  );
}
