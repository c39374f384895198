/** A customer's own account: what waits for an answer first, then who may write to them, their data, and their complaints. */
import { useState } from "react";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { type TabItem, Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { LEGAL_RECORDS_UPDATED_EVENT, CustomerTrustEngine as trust } from "../../../utils/customerTrust/index.ts";
import { toneOf } from "../states.ts";
import { Addresses } from "./Addresses.tsx";
import styles from "./CustomerPrivacyCenter.module.css";
import { customer } from "./customer.ts";
import { DataRequests } from "./DataRequests.tsx";
import { Grievances } from "./Grievances.tsx";
import { Overview } from "./Overview.tsx";
import { Tickets } from "./Tickets.tsx";

/**
 * Also the argument of the overview's `onShow`. That file imports only the type, which is gone at
 * run time, so the two files do not load each other in a circle.
 */
export type PrivacyTab = "dashboard" | "addresses" | "data" | "tickets" | "grievances";

/**
 * Read when the module loads, not on each render: the screen is about one fixed customer.
 */
const { id, name, email, phone } = customer;

export default function CustomerPrivacyCenter({ businessId }: ViewProps) {
  const [tab, setTab] = useState<PrivacyTab>("dashboard");
  // Kept here and not in the tickets tab, because the overview picks a ticket while that tab is
  // not mounted yet. It also outlasts a change of tabs.
  const [ticketId, openTicket] = useState<string>();
  // The five reads are tied to the same event, so the counts in the profile and the lists beside
  // them are refreshed together. A new read of these records needs the event too, or it may show
  // old data.
  const profile = useStore(() => trust.getCustomerTrustProfile(id, name, email, phone), LEGAL_RECORDS_UPDATED_EVENT);
  const addresses = useStore(() => trust.getAddresses(id), LEGAL_RECORDS_UPDATED_EVENT);
  const requests = useStore(() => trust.getDataRequests(id), LEGAL_RECORDS_UPDATED_EVENT);
  const tickets = useStore(() => trust.getTicketsForCustomer(id), LEGAL_RECORDS_UPDATED_EVENT);
  const grievances = useStore(() => trust.getGrievancesForCustomer(id), LEGAL_RECORDS_UPDATED_EVENT);

  // `counted("Addresses", 2)` gives "Addresses (2)"; with 0 the word stands alone.
  const counted = (word: string, count: number) => (count > 0 ? `${word} (${count})` : word);
  // The number at "My data" is the profile's count of active requests, not the length of the list,
  // so it can be lower than the number of records in that tab. The other counts take in the whole
  // list, whatever the status.
  const tabs: readonly TabItem<PrivacyTab>[] = [
    { value: "dashboard", label: "Overview" },
    { value: "addresses", label: counted("Addresses", addresses.length) },
    { value: "data", label: counted("My data", profile.activePrivacyRequestsCount) },
    { value: "tickets", label: counted("Support tickets", tickets.length) },
    { value: "grievances", label: counted("Grievances", grievances.length) },
  ];
  // Only the chosen tab is mounted. What a tab keeps in its own state, such as a half-filled form,
  // is lost on leaving it.
  return (
    <div className={styles.page}>
      <header className={styles.head}>
        <div>
          <h1>{name}</h1>
          <p>
            {phone} · {email} · Sample customer
          </p>
        </div>
        <StateBadge tone={toneOf(profile.accountStatus)}>{profile.accountStatus}</StateBadge>
      </header>
      <Tabs<PrivacyTab> items={tabs} value={tab} onChange={setTab} label="Your account" />
      <div className={styles.open}>
        {tab === "dashboard" && (
          <Overview
            profile={profile}
            addresses={addresses}
            requests={requests}
            tickets={tickets}
            grievances={grievances}
            onShow={setTab}
            onReply={(ticket) => {
              // React puts both updates of this click into one render, so the tickets tab appears
              // with this ticket already chosen.
              openTicket(ticket);
              setTab("tickets");
            }}
          />
        )}
        {tab === "addresses" && <Addresses addresses={addresses} />}
        {tab === "data" && <DataRequests requests={requests} businessId={businessId} />}
        {tab === "tickets" && <Tickets tickets={tickets} openId={ticketId} onOpen={openTicket} />}
        {tab === "grievances" && <Grievances grievances={grievances} tickets={tickets} />}
      </div>
      <p className={styles.note}>
        What is asked here stays in this window, where the Trust Console answers it. It is gone when the page is loaded
        again, and no e-mail is sent.
      </p>
    </div>
  );
}
