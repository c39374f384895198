/** The owner's console over the WhatsApp Business records: accounts, templates, messages, and what was done with them. */
import { Button } from "@mantine/core";
import { Plus } from "lucide-react";
import { useMemo, useState } from "react";
import { WHATSAPP_ENGINE_UPDATED_EVENT, WhatsAppEngine } from "../../engines/whatsappBusiness/index.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { type TabItem, Tabs } from "../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { CUSTOMERS_UPDATED_EVENT, customerEngine } from "../../utils/customerEngine/index.ts";
import { AccountsTab } from "./manager/AccountsTab.tsx";
import styles from "./manager/Manager.module.css";
import { MessagesTab } from "./manager/MessagesTab.tsx";
import { ConnectForm, TemplateForm } from "./manager/managerForms.tsx";
import { OverviewTab } from "./manager/OverviewTab.tsx";
import { TemplatesTab } from "./manager/TemplatesTab.tsx";
import { TrialsTab } from "./manager/TrialsTab.tsx";
import type { Manager } from "./manager/types.ts";

/**
 * Each value must have its own panel in the screen below; a value without one would leave the
 * space under the tab bar empty.
 */
type ManagerTab = "overview" | "messages" | "templates" | "accounts" | "trials";

const tabs: readonly TabItem<ManagerTab>[] = [
  { value: "overview", label: "Overview" },
  { value: "messages", label: "Messages" },
  { value: "templates", label: "Templates" },
  { value: "accounts", label: "Accounts" },
  { value: "trials", label: "Try it out" },
];

/**
 * What the inner screen needs, as plain values rather than as the page's actor object. Without a
 * branch the engine is asked with undefined in its place.
 */
interface ManagerProps {
  businessId: string;
  branchId?: string | undefined;
  currentUserId?: string;
  currentUserName?: string;
  currentUserRole?: string;
}

/**
 * Adapts the page's props to the inner screen by spreading the actor over three separate props. No
 * branch is passed on, so from here the screen reads with branchId undefined.
 */
export default function WhatsAppManagerView({ businessId, actor }: ViewProps<"whatsapp">) {
  return (
    <WhatsAppManagerScreen
      businessId={businessId}
      currentUserId={actor.id}
      currentUserName={actor.name}
      currentUserRole={actor.roleCode}
    />
  );
}

/**
 * Reads the engines in one place, bundles the result with shop, actor and toast into one manager
 * object, and gives that same object to each tab and form. The tabs therefore show figures from
 * one reading and need not query for themselves what is already in it.
 */
function WhatsAppManagerScreen(props: ManagerProps) {
  const { businessId, branchId } = props;
  // A default steps in only for undefined, not for an empty string.
  const { currentUserId = "usr_owner_001", currentUserName = "Demo Owner", currentUserRole = "OWNER" } = props;
  const [tab, setTab] = useState<ManagerTab>("overview");
  // One state serves both forms, so at most one can be open: setting "template" while "account" is
  // shown swaps them, and undefined closes either.
  const [form, open] = useState<"account" | "template">();
  const say = useToast(4000, "whatsapp-manager");
  // One selector makes all six reads, so stats, lists and customers belong to the same moment. It
  // is tied to two events because the customers come from another engine than the WhatsApp
  // records; a read added here from a third source would need that source's event in the list too.
  // Templates and customers are asked for by business alone, the other four also by branch.
  const known = useStore(
    () => ({
      stats: WhatsAppEngine.getWhatsAppOverviewStats(businessId, branchId),
      accounts: WhatsAppEngine.getWhatsAppAccounts(businessId, branchId),
      templates: WhatsAppEngine.getWhatsAppTemplates(businessId),
      messages: WhatsAppEngine.getWhatsAppMessages(businessId, { branchId }),
      auditLogs: WhatsAppEngine.getWhatsAppAuditLogs(businessId, branchId),
      customers: customerEngine.getBusinessCustomers(businessId),
    }),
    [WHATSAPP_ENGINE_UPDATED_EVENT, CUSTOMERS_UPDATED_EVENT],
  );
  // Keeps the same actor object between renders as long as id, name and role stay equal, so that a
  // tab or form can use it as a hook dependency without being triggered by each render.
  const actor = useMemo(
    () => ({ id: currentUserId, name: currentUserName, role: currentUserRole }),
    [currentUserId, currentUserName, currentUserRole],
  );
  // Built anew on each render, unlike the actor inside it. Hooks further down should therefore
  // depend on its fields and not on the manager as a whole.
  const manager: Manager = { ...known, businessId, branchId, actor, say };

  return (
    <div className={styles.page}>
      <PageTitle title="WhatsApp Business">
        <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={() => open("template")}>
          New template
        </Button>
        <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => open("account")}>
          Connect account
        </Button>
      </PageTitle>
      <p className={styles.note}>
        Yahan ke message sirf record hote hain: koi message grahak tak nahi jaata, aur page reload hone par yeh record
        naya shuru hota hai. Asli message shop ke jude hue WhatsApp se jaate hain.
      </p>
      <Tabs<ManagerTab> items={tabs} value={tab} onChange={setTab} label="WhatsApp Business" />
      {tab === "overview" && <OverviewTab manager={manager} />}
      {tab === "messages" && <MessagesTab manager={manager} />}
      {tab === "templates" && <TemplatesTab manager={manager} />}
      {tab === "accounts" && <AccountsTab manager={manager} />}
      {tab === "trials" && <TrialsTab manager={manager} />}
      {form === "account" && <ConnectForm manager={manager} onClose={() => open(undefined)} />}
      {form === "template" && <TemplateForm manager={manager} onClose={() => open(undefined)} />}
    </div>
  );
}
