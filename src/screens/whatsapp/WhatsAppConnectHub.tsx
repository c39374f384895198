/** The shop's own WhatsApp: linking it, reminding who owes, what its messages say, its bot, and its Google reviews. */
import { useState } from "react";
import { type TabItem, Tabs } from "../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { WhatsAppInteractiveBuilder } from "./builder/WhatsAppInteractiveBuilder.tsx";
import { BotTab } from "./hub/BotTab.tsx";
import { DebtorsTab } from "./hub/DebtorsTab.tsx";
import styles from "./hub/Hub.module.css";
import { LinkState } from "./hub/LinkState.tsx";
import { MessageTab } from "./hub/MessageTab.tsx";
import { RoundState } from "./hub/RoundState.tsx";
import { SettingsTab } from "./hub/SettingsTab.tsx";
import { useDebtors } from "./hub/useDebtors.ts";
import { useHub } from "./hub/useHub.ts";
import { ReviewsTab } from "./reviews/ReviewsTab.tsx";

/**
 * These values tie the tab bar to the panels: the one held in state decides which single panel is
 * rendered below the bar.
 */
type HubTab = "udhaar" | "message" | "campaign" | "bot" | "reviews" | "settings";

/**
 * The order of this array is the order handed to the tab bar, whatever the order in the union
 * above. A new tab needs a value in the union, an entry here and a matching panel in the
 * component, since nothing links an entry to its panel by itself.
 */
const tabs: readonly TabItem<HubTab>[] = [
  { value: "udhaar", label: "Udhaar" },
  { value: "message", label: "Message" },
  { value: "campaign", label: "Campaign" },
  { value: "reviews", label: "Google reviews" },
  { value: "bot", label: "Auto reply" },
  { value: "settings", label: "Settings" },
];

/**
 * Hub state and debtors are loaded once here and handed down, so they outlast a change of tab. The
 * panels do not: only the chosen one is mounted, and whatever it keeps in its own state, such as a
 * half-written campaign, is gone once another tab is opened. The reviews panel is keyed by shop,
 * so a change of shop starts it afresh.
 */
export default function WhatsAppConnectHub({ businessId, shop, industry, actor }: ViewProps<"whatsapp-connect">) {
  const [tab, setTab] = useState<HubTab>("udhaar");
  const hub = useHub(businessId, shop);
  const debtors = useDebtors(businessId);
  // An empty name falls back as well as a missing one, so texts built from it have a name to show.
  const businessName = shop.businessName || "Quenvo Rezu";
  const isOwner = actor.roleCode === "OWNER";

  return (
    <div className={styles.hub}>
      <LinkState hub={hub} debtors={debtors} />
      <RoundState businessId={businessId} />
      <Tabs<HubTab> items={tabs} value={tab} onChange={setTab} label="WhatsApp" />
      {tab === "udhaar" && <DebtorsTab businessId={businessId} businessName={businessName} debtors={debtors} />}
      {tab === "message" && <MessageTab hub={hub} debtors={debtors} />}
      {tab === "campaign" && (
        <WhatsAppInteractiveBuilder
          businessId={businessId}
          businessName={businessName}
          defaultPhone={hub.settings?.callPhone ?? ""}
          gbpReviewLink={hub.settings?.gbpReviewLink ?? ""}
          isConnected={hub.isLinked}
          customersList={debtors}
        />
      )}
      {tab === "reviews" && <ReviewsTab key={businessId} hub={hub} businessName={businessName} />}
      {tab === "bot" && <BotTab hub={hub} isRestaurant={industry === "RESTAURANT_CAFE_KESTRAVA"} />}
      {tab === "settings" && <SettingsTab hub={hub} isOwner={isOwner} />}
    </div>
  );
}
