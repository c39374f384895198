/** A shop's line to the people who make the program: call, chat, write, and read what they answered. */
import { Button } from "@mantine/core";
import { Mail, MessageCircle, Phone, Printer } from "lucide-react";
import { useState } from "react";
import { buildSupportWhatsAppLink, COMPANY_CONTACT } from "../../../config/companyContact.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { navigateToPath } from "../../../ui/page/paths.ts";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { useServer } from "../../../ui/page/useServer.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import styles from "./Help.module.css";
import { MyRequests, type SupportRequest } from "./MyRequests.tsx";
import { HELP_POLICY_SUMMARIES, type PolicyKey } from "./policies.ts";
import { RequestForm } from "./RequestForm.tsx";

export default function HelpView({ businessId, shop, actor, openView }: ViewProps) {
  return (
    <HelpSupportScreen
      businessId={businessId}
      businessName={shop.businessName}
      ownerName={shop.ownerName}
      ownerMobile={shop.ownerMobile || actor.mobile}
      ownerEmail={shop.ownerEmail || actor.email}
      city={shop.address?.city}
      onNavigate={() => openView("settings", { tab: "thermal-printer" })}
    />
  );
}

export interface HelpSupportProps {
  businessId: string;
  businessName: string;
  ownerName?: string | undefined;
  ownerMobile?: string | undefined;
  ownerEmail?: string | undefined;
  city?: string | undefined;
  /** Opens the printer's settings. */
  onNavigate?(): void;
}

export function HelpSupportScreen(props: HelpSupportProps) {
  const { businessId, onNavigate } = props;
  const [policy, setPolicy] = useState<PolicyKey>();
  const { answer, refusal, isLoading, refresh } = useServer<{ requests?: SupportRequest[] }>(
    `/api/feedback/my?tenantId=${encodeURIComponent(businessId)}`,
    businessId,
  );
  const { isRestaurant } = useIndustry();
  const { companyName, address } = COMPANY_CONTACT;
  return (
    <div className={styles.page}>
      <PageTitle
        title="Help, Technical Support & Feature Requests"
        badge={isRestaurant && <StateBadge tone="green">100% Local + Cloud Safe</StateBadge>}
        line={[companyName, "Quenvo Priority Desk", address].filter(Boolean).join(" · ")}
      />
      <div className={styles.columns}>
        <RequestForm {...props} onSent={refresh} />
        <div className={styles.aside}>
          <Contacts onNavigate={onNavigate} />
          <MyRequests
            requests={answer && (answer.requests ?? [])}
            refusal={refusal?.message}
            isLoading={isLoading}
            onRefresh={refresh}
          />
        </div>
      </div>
      <footer className={styles.policies}>
        <span>Official Legal Policies & Compliance:</span>
        <Button variant="subtle" color="accent" onClick={() => setPolicy("TERMS")}>
          Terms & Conditions
        </Button>
        <Button variant="subtle" color="accent" onClick={() => setPolicy("PRIVACY")}>
          Privacy Policy
        </Button>
        <Button variant="subtle" color="accent" onClick={() => setPolicy("REFUND")}>
          Refund Policy
        </Button>
      </footer>
      {policy && <PolicyDialog policy={policy} onClose={() => setPolicy(undefined)} />}
    </div>
  );
}

/** Numbers and addresses that the operator has set; a desk without one is left out. */
function Contacts({ onNavigate }: Pick<HelpSupportProps, "onNavigate">) {
  const contact = COMPANY_CONTACT;
  const phones = [
    ["Primary Technical Desk", contact.primaryPhoneDisplay, contact.primaryPhoneDigits, contact.primaryTelHref],
    [
      "Secondary Billing & Sales Desk",
      contact.secondaryPhoneDisplay,
      contact.secondaryPhoneDigits,
      contact.secondaryTelHref,
    ],
  ].filter(([, display]) => display) as [string, string, string, string][];
  const mails = [
    ["Technical Support Email", contact.primaryEmail],
    ["General & Partner Contact", contact.secondaryEmail],
  ].filter(([, address]) => address) as [string, string][];
  return (
    <>
      {phones.length > 0 && (
        <section>
          <PageTitle section compact ruled title="Direct Call & WhatsApp Helplines" />
          {phones.map(([desk, display, digits, call]) => (
            <div key={desk} className={styles.desk}>
              <p>
                <b>{display}</b>
                <small>{desk}</small>
              </p>
              <Button component="a" href={call} variant="default" leftSection={<Phone size={18} aria-hidden />}>
                Call
              </Button>
              <Button
                component="a"
                href={buildSupportWhatsAppLink(digits)}
                target="_blank"
                rel="noreferrer"
                variant="default"
                leftSection={<MessageCircle size={18} aria-hidden />}
              >
                WhatsApp
              </Button>
            </div>
          ))}
        </section>
      )}
      {mails.length > 0 && (
        <section>
          <PageTitle section compact ruled title="Official Support Emails" />
          {mails.map(([desk, address]) => (
            <div key={desk} className={styles.desk}>
              <p>
                <b>{address}</b>
                <small>{desk}</small>
              </p>
              <Button
                component="a"
                href={`mailto:${address}`}
                variant="default"
                leftSection={<Mail size={18} aria-hidden />}
              >
                Write
              </Button>
            </div>
          ))}
        </section>
      )}
      <div className={styles.shortcuts}>
        {onNavigate && (
          <Button variant="default" leftSection={<Printer size={18} aria-hidden />} onClick={onNavigate}>
            Open Printer Setup
          </Button>
        )}
        <small>Quick Search: Ctrl+K · Billing: F2</small>
      </div>
    </>
  );
}

function PolicyDialog({ policy, onClose }: { policy: PolicyKey; onClose(): void }) {
  const { title, route, sections } = HELP_POLICY_SUMMARIES[policy];
  return (
    <Dialog
      title={title}
      onClose={onClose}
      width={560}
      footer={
        <>
          <Button
            variant="subtle"
            color="accent"
            onClick={() => {
              onClose();
              navigateToPath(route);
            }}
          >
            Open Full Legal Page ({route})
          </Button>
          <Button variant="default" onClick={onClose}>
            Close
          </Button>
        </>
      }
    >
      {sections.map(({ heading, text }) => (
        <section key={heading} className={styles.policy}>
          <h3>{heading}</h3>
          <p>{text}</p>
        </section>
      ))}
    </Dialog>
  );
}
