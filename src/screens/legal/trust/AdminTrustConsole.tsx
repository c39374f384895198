/** The support desk over all customers: tickets, privacy requests and grievances, each worked to its end. */
import { useState } from "react";
import { countOf } from "../../../shared/words.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Console } from "../../../ui/kit/layers/Console.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import {
  LEGAL_RECORDS_UPDATED_EVENT,
  type TrustActor,
  CustomerTrustEngine as trust,
} from "../../../utils/customerTrust/index.ts";
import { GrievanceDesk } from "./GrievanceDesk.tsx";
import { RequestDesk } from "./RequestDesk.tsx";
import { TicketDesk } from "./TicketDesk.tsx";

/**
 * Adapts the page's view props to the console, which can also be mounted directly with an actor. A
 * missing openedWith.tab falls through to the default tab.
 */
export default function AdminTrustConsoleView({ actor, openedWith }: ViewProps<"admin-trust-console">) {
  return <AdminTrustConsole currentActor={actor} firstTab={openedWith.tab} />;
}

/**
 * A new tab needs a value here, an entry in the tabs list and a line that renders its desk.
 */
export type TrustTab = "tickets" | "requests" | "grievance";

interface AdminTrustConsoleProps {
  currentActor: TrustActor;
  firstTab?: TrustTab | undefined;
}

/**
 * firstTab is only the starting value of the state; a later change of the prop does not move the
 * reader to another tab.
 */
export function AdminTrustConsole({ currentActor, firstTab = "tickets" }: AdminTrustConsoleProps) {
  const [tab, setTab] = useState(firstTab);
  // All four reads name the same event, so the counts on the tabs and the lists beneath them hang
  // on one signal.
  const metrics = useStore(trust.getAdminTrustMetrics, LEGAL_RECORDS_UPDATED_EVENT);
  const tickets = useStore(trust.getAllSupportTickets, LEGAL_RECORDS_UPDATED_EVENT);
  const requests = useStore(trust.getAllDataRequests, LEGAL_RECORDS_UPDATED_EVENT);
  const grievances = useStore(trust.getAllGrievances, LEGAL_RECORDS_UPDATED_EVENT);
  const { id, name, role } = currentActor;
  // Only these three fields reach the desks and, through them, the engine, whatever else the given
  // actor carries.
  const actor = { id, name, role };

  const { openTickets, pendingPrivacyRequests, pendingDeletionRequests, activeGrievances } = metrics;
  // Deletion requests are not added, because the proof line words them as part of those who wait.
  // With 2 tickets, 3 privacy requests of which 1 is a deletion, and 1 grievance, 6 customers wait
  // and 1 of them asks to be forgotten.
  const waiting = openTickets + pendingPrivacyRequests + activeGrievances;
  // A count of 3 gives "Tickets (3)"; zero gives the bare word.
  const counted = (word: string, count: number) => (count > 0 ? `${word} (${count})` : word);
  return (
    <Console<TrustTab>
      label="Trust console"
      state={waiting > 0 ? `${countOf(waiting, "customer waits", "customers wait")} for you` : "Nobody waits"}
      proof={
        pendingDeletionRequests > 0
          ? `${countOf(pendingDeletionRequests, "of them asks", "of them ask")} to be forgotten.`
          : undefined
      }
      figures={[
        ["Resolved", metrics.resolvedTickets],
        ["Hours to resolve", metrics.averageResolutionHours || "–"],
        ["Want offers", metrics.marketingOptInCount],
        ["Paused accounts", metrics.deactivatedAccountsCount],
      ]}
      note="These are the records of this window. They are gone when the page is loaded again, and no message leaves it."
      tabs={[
        { value: "tickets", label: counted("Tickets", openTickets) },
        { value: "requests", label: counted("Privacy requests", pendingPrivacyRequests) },
        { value: "grievance", label: counted("Grievances", activeGrievances) },
      ]}
      tab={tab}
      onTab={setTab}
    >
      {tab === "tickets" && <TicketDesk tickets={tickets} actor={actor} />}
      {tab === "requests" && <RequestDesk requests={requests} actor={actor} />}
      {tab === "grievance" && <GrievanceDesk grievances={grievances} actor={actor} />}
    </Console>
  );
}
