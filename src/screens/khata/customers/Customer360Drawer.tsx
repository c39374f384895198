/** One customer in full: what is owed and since when, every line of the khata, and the way to take the money. */
import { Building2, MessageCircle, User } from "lucide-react";
import { type ReactNode, useState } from "react";
import { KHATA_EVENTS } from "../../../engines/account/khata.ts";
import { findPerson, type Person } from "../../../engines/account/people.ts";
import { RECEIVABLES_UPDATED_EVENT, receivablesEngine } from "../../../engines/receivables/index.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { unsettledText } from "../../../shared/khata.ts";
import { formatInr } from "../../../shared/money.ts";
import { InkKey, KeyRow, MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { RecordPanel } from "../../../ui/kit/layers/RecordPanel.tsx";
import { type Customer, customerEngine } from "../../../utils/customerEngine/index.ts";
import { PaymentReminderModal } from "../dues/PaymentReminderModal.tsx";
import { UdhaarKhataHub } from "../hub/UdhaarKhataHub.tsx";
import { AuditTrail } from "../parties/AuditTrail.tsx";
import { PartyTools } from "../parties/PartyTools.tsx";
import type { KhataActor } from "../parties/types.ts";
import { CollectPaymentModal } from "../receivables/CollectPaymentModal.tsx";
import { CustomerLedger } from "./CustomerLedger.tsx";
import { CustomerOverview } from "./CustomerOverview.tsx";
import { CustomerTransactions } from "./CustomerTransactions.tsx";

interface Customer360DrawerProps {
  businessId: string;
  businessName: string;
  customerId: string;
  user: KhataActor;
  onEdit?(customer: Customer): void;
  onClose(): void;
}

type Tab = "OVERVIEW" | "KHATA_PASSBOOK" | "LEDGER" | "CONTACT" | "TAX" | "CREDIT" | "TRANSACTIONS" | "AUDIT";

export function Customer360Drawer({ businessId, customerId, user, ...props }: Customer360DrawerProps) {
  const customer = useStore(() => findPerson(businessId, customerId), KHATA_EVENTS);
  const [layer, setLayer] = useState<"collect" | "remind">();
  const toast = useToast();
  if (!customer) return null;

  const isArchived = customer.status === "ARCHIVED";
  const archive = () => {
    if (isArchived) return void customerEngine.restoreCustomer(businessId, user, customer.id);
    if (customer.netOutstanding === 0) return void customerEngine.archiveCustomer(businessId, user, customer.id);
    toast.warning(unsettledText(customer.name, customer.netOutstanding));
  };

  const tab = (value: Tab, label: string, content: (show: (tab: Tab) => void) => ReactNode) => ({
    value,
    label,
    content,
  });
  const close = () => setLayer(undefined);
  return (
    <>
      <RecordPanel<Tab>
        label="Customer"
        title={customer.name}
        beside={
          <>
            {customer.customerCode} <StateBadge tone={isArchived ? "yellow" : "green"}>{customer.status}</StateBadge>
          </>
        }
        line={`${customer.companyName && `${customer.companyName} • `}Group: ${customer.groupName}`}
        icon={customer.customerType === "BUSINESS" ? <Building2 size={20} /> : <User size={20} />}
        tools={
          <PartyTools
            isArchived={isArchived}
            onEdit={props.onEdit && (() => props.onEdit?.(customer))}
            // Whom only the counter knows leaves its list with his khata.
            onArchive={customer.office && archive}
          />
        }
        tabs={[
          tab("OVERVIEW", "Overview", (show) => (
            <CustomerOverview
              customer={customer}
              onOpenPassbook={() => show("KHATA_PASSBOOK")}
              onOpenLedger={() => show("LEDGER")}
            />
          )),
          tab("KHATA_PASSBOOK", "📖 Dukandaar Passbook", (show) => (
            <UdhaarKhataHub
              businessId={businessId}
              customerId={customerId}
              isPassbook
              onBack={() => show("OVERVIEW")}
            />
          )),
          tab("LEDGER", "Customer Ledger", () => <CustomerLedger customer={customer} user={user} />),
          tab("CONTACT", "Contact & Address", () => <Contact customer={customer} user={user} />),
          tab("TAX", "Tax & GST", () => (
            <Details
              items={[
                ["GSTIN", customer.gstin || "UNREGISTERED"],
                ["Tax Registration Type", (customer.taxRegistrationType || "UNREGISTERED").replaceAll("_", " ")],
              ]}
            />
          )),
          tab("CREDIT", "Credit Terms", () => (
            <Details
              items={[
                ["Credit Limit", customer.creditLimit > 0 ? formatInr(customer.creditLimit) : "No Credit Limit Set"],
                ["Credit Payment Days", `${customer.creditDays} Days`],
              ]}
            />
          )),
          tab("TRANSACTIONS", "Transactions", () => <CustomerTransactions customer={customer} user={user} />),
          tab("AUDIT", "Audit History", () => (
            <AuditTrail
              logs={customerEngine.getCustomerAuditLogs(businessId).filter((log) => log.customerId === customer.id)}
              timeOf={({ timestamp }) => dateTimeText(timestamp)}
              empty="No audit logs recorded for this customer."
            />
          )),
        ]}
        footer={
          customer.netOutstanding > 0 && (
            <Owed customer={customer} onRemind={() => setLayer("remind")} onCollect={() => setLayer("collect")} />
          )
        }
        onClose={props.onClose}
      />
      {layer === "collect" && (
        <CollectPaymentModal
          businessId={businessId}
          user={user}
          preselectedCustomerId={customerId}
          onSuccess={close}
          onClose={close}
        />
      )}
      {layer === "remind" && (
        <PaymentReminderModal
          businessId={businessId}
          businessName={props.businessName}
          customer={customer}
          outstandingAmount={customer.netOutstanding}
          onClose={close}
        />
      )}
    </>
  );
}

function Owed({ customer, onRemind, onCollect }: { customer: Customer; onRemind(): void; onCollect(): void }) {
  const open = useStore(
    () =>
      receivablesEngine
        .queryReceivables({ businessId: customer.businessId, customerId: customer.id })
        .filter(({ outstandingAmount }) => outstandingAmount > 0),
    RECEIVABLES_UPDATED_EVENT,
  );
  const late = open.filter(({ daysOverdue }) => daysOverdue > 0).length;
  const bills = open.length > 0 ? ` · ${open.length} bill${late > 0 ? `, ${late} late` : ""}` : "";
  return (
    <TotalsBox inline total={customer.netOutstanding} label="Net Outstanding Balance" note={`(Receivable)${bills}`}>
      <KeyRow>
        <InkKey icon={<MessageCircle size={18} aria-hidden />} onClick={onRemind}>
          Yaad dilayein
        </InkKey>
        <MainButton onClick={onCollect}>Paise jama karein</MainButton>
      </KeyRow>
    </TotalsBox>
  );
}

function Contact({ customer, user }: { customer: Person; user: KhataActor }) {
  const { businessId, address, city, state, postalCode, country } = customer;
  const isOptedIn = customer.whatsappOptIn === "OPTED_IN";
  const place = `${city && `${city}, `}${state} ${postalCode}`.trim();
  return (
    <>
      <Details
        items={[
          [
            "Billing & Mailing Address",
            [address || "No street address recorded", place, country].filter(Boolean).join(", "),
          ],
          ["Mobile", customer.mobile],
          ["WhatsApp", customer.whatsappNumber || customer.mobile],
          ["Alternate", customer.alternateMobile || "None"],
          ["Email", customer.email || "None"],
          ["Contact Person", customer.contactPerson || "None"],
        ]}
      />
      {customer.office && (
        <SwitchField
          label={`Opt-In Consent: ${isOptedIn ? "OPTED IN (Active)" : "OPTED OUT"}`}
          checked={isOptedIn}
          onChange={(checked) =>
            customerEngine.updateCustomer(businessId, user, customer.id, {
              whatsappOptIn: checked ? "OPTED_IN" : "OPTED_OUT",
            })
          }
        />
      )}
    </>
  );
}
