/** The compliance administrator's desk: documents and their versions, consents, deletions, the company, and the log. */
import { Plus } from "lucide-react";
import { useState } from "react";
import { countOf } from "../../../shared/words.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Console, ConsoleTool } from "../../../ui/kit/layers/Console.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import {
  ConsentEngine,
  DataDeletionEngine,
  LEGAL_RECORDS_UPDATED_EVENT,
  type LegalPolicy,
  LegalPolicyEngine,
  type TrustActor,
} from "../../../utils/customerTrust/index.ts";
import { AuditTab } from "./AuditTab.tsx";
import { ConsentsTab } from "./ConsentsTab.tsx";
import { DeletionsTab, needsDecision } from "./DeletionsTab.tsx";
import { EntityTab } from "./EntityTab.tsx";
import { PoliciesTab } from "./PoliciesTab.tsx";
import { PolicyEditor } from "./PolicyEditor.tsx";

/**
 * Adapts the page's props to the view below, passing on the actor alone.
 */
export default function AdminLegalManagementView({ actor }: ViewProps) {
  return <AdminLegalManagement currentActor={actor} />;
}

/**
 * Stands in when no actor is given. What is changed then goes to the engines under this name and
 * role.
 */
const unknownAdmin: TrustActor = { id: "admin_compliance_01", name: "Master Compliance Admin", role: "SUPER_ADMIN" };

type Tab = "POLICIES" | "CONSENTS" | "DELETIONS" | "ENTITY" | "AUDIT";

/**
 * Reads requests, policies and consent counts once and hands them to the tabs, so the figures in
 * the header and the tab contents come from the same reading. The editor lies outside the tabs and
 * stays open whichever one is chosen.
 */
export function AdminLegalManagement({ currentActor = unknownAdmin }: { currentActor?: TrustActor }) {
  const [tab, setTab] = useState<Tab>("POLICIES");
  /** The draft in the editor, or "new". */
  const [edited, edit] = useState<LegalPolicy | "new">();
  const requests = useStore(DataDeletionEngine.getAllRequests, LEGAL_RECORDS_UPDATED_EVENT);
  const policies = useStore(LegalPolicyEngine.getAllPolicies, LEGAL_RECORDS_UPDATED_EVENT);
  const consents = useStore(ConsentEngine.getConsentStats, LEGAL_RECORDS_UPDATED_EVENT);
  const { id, name, role } = currentActor;
  // Copies just these three fields, so anything else the given actor carries does not reach the
  // engines.
  const actor = { id, name, role };
  // Counts what still needs a yes or no, while approved requests are counted apart as the work
  // left over. With two REQUESTED, one UNDER_REVIEW and one APPROVED, the header says three wait
  // and one is still to be carried out. The deletions tab puts all four under its waiting part,
  // because there an approved request also needs a step.
  const waiting = requests.filter(needsDecision).length;
  const approved = requests.filter(({ status }) => status === "APPROVED").length;
  const countPolicies = (status: LegalPolicy["status"]) => policies.filter((policy) => policy.status === status).length;

  // `edited` has three cases: undefined shows no editor, "new" opens it without a draft, and a
  // policy opens it with that draft. Closing it sets undefined again.
  return (
    <Console<Tab>
      label="Legal management"
      state={
        waiting > 0
          ? `${countOf(waiting, "deletion request waits", "deletion requests wait")} for a decision`
          : "No deletion request waits"
      }
      proof={approved > 0 ? `${countOf(approved, "approved one")} still to be carried out.` : undefined}
      figures={[
        ["Published", countPolicies("PUBLISHED")],
        ["Drafts", countPolicies("DRAFT")],
        ["Consents", consents.activeAccepted],
        ["Withdrawn", consents.withdrawn],
      ]}
      note="All of this is kept in this window only and begins anew when the page is loaded again."
      tabs={[
        { value: "POLICIES", label: "Policies" },
        { value: "CONSENTS", label: "Consents" },
        { value: "DELETIONS", label: waiting > 0 ? `Deletion requests (${waiting})` : "Deletion requests" },
        { value: "ENTITY", label: "Company & contacts" },
        { value: "AUDIT", label: "Audit log" },
      ]}
      tab={tab}
      onTab={setTab}
      tools={<ConsoleTool label="New policy" icon={Plus} onClick={() => edit("new")} />}
    >
      {tab === "POLICIES" && <PoliciesTab policies={policies} actor={actor} onEdit={edit} />}
      {tab === "CONSENTS" && <ConsentsTab stats={consents} />}
      {tab === "DELETIONS" && <DeletionsTab requests={requests} actor={actor} />}
      {tab === "ENTITY" && <EntityTab actor={actor} />}
      {tab === "AUDIT" && <AuditTab />}
      {edited && (
        <PolicyEditor draft={edited === "new" ? undefined : edited} actor={actor} onClose={() => edit(undefined)} />
      )}
    </Console>
  );
}
