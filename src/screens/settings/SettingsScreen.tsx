/** The shop's settings, one tab for each area. */
import { lazyPart } from "../../ui/kit/layers/lazyPart.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { PrinterSetupPanel } from "../../ui/printing/PrinterSetupPanel.tsx";
import { AdminSecurityPinCard } from "./AdminSecurityPinCard.tsx";
import styles from "./Settings.module.css";
import { StaffBillApproval } from "./StaffBillApproval.tsx";
import { ShopSettings } from "./shop/ShopSettings.tsx";

/**
 * The import sits inside a function, so the update centre's module is requested when lazyPart
 * calls it and not together with this screen's static imports.
 */
const SoftwareUpdateCenter = lazyPart(() => import("../../ui/updates/SoftwareUpdateCenter.tsx"));

/**
 * The order matters: the first entry still on offer is the fallback when the wanted tab is not
 * available. The const assertion keeps the values literal, which SettingsTab below depends on.
 */
const tabs = [
  { value: "general", label: "Shop & Bill" },
  { value: "security-pin", label: "Admin PIN" },
  { value: "thermal-printer", label: "Printer" },
  { value: "software-update", label: "Updates" },
] as const;
type SettingsTab = (typeof tabs)[number]["value"];

export default function BusinessSettingsScreen({
  businessId,
  shop,
  industry,
  actor,
  openedWith,
  openView,
}: ViewProps<"settings">) {
  // The name "branding" is still accepted and leads to the general tab, as does opening the screen
  // with no tab at all.
  const tab = openedWith.tab === "branding" ? "general" : (openedWith.tab ?? "general");
  // Roles are matched by prefix and without regard to case: "staff_counter" becomes
  // "STAFF_COUNTER", starts with STAFF and so may not edit the shop settings. This is a separate
  // question from actor.isAdmin, which decides the tabs.
  const isOwner = !["CO_ADMIN", "STAFF"].some((role) => actor.roleCode.toUpperCase().startsWith(role));
  // Anyone who is not an admin keeps just the printer tab, and since one tab is no choice, the tab
  // bar is then left out.
  const offered = actor.isAdmin ? tabs : tabs.filter(({ value }) => value === "thermal-printer");
  // A tab that is not on offer falls back to the first one that is. A non-admin sent to
  // "security-pin" therefore lands on "thermal-printer".
  const open = (offered.find(({ value }) => value === tab) ?? offered[0])?.value;
  return (
    <div className={styles.page}>
      {offered.length > 1 && (
        <Tabs<SettingsTab>
          label="Settings"
          items={offered}
          value={open ?? "general"}
          onChange={(next) => openView("settings", { tab: next })}
        />
      )}
      {open === "thermal-printer" && <PrinterSetupPanel businessId={businessId} shopName={shop.businessName} />}
      {open === "software-update" && <SoftwareUpdateCenter businessCategory={industry} />}
      {open === "security-pin" && (
        <AdminSecurityPinCard
          businessId={businessId}
          ownerEmail={shop.ownerEmail}
          ownerName={actor.name}
          isAdminRole={actor.isAdmin}
        />
      )}
      {open === "general" && (
        <ShopSettings key={businessId} businessId={businessId} actorEmail={actor.email} mayEdit={isOwner}>
          {industry === "RESTAURANT_CAFE_KESTRAVA" && <StaffBillApproval businessId={businessId} />}
        </ShopSettings>
      )}
    </div>
  );
}
