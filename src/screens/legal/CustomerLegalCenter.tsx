/** The reading room of the platform's legal documents, and the form by which anybody can ask to be forgotten. */

import { Button, Textarea, TextInput } from "@mantine/core";
import { CircleCheck } from "lucide-react";
import { useState } from "react";
import { nowMs } from "../../shared/clock.ts";
import { isValidOptionalEmail } from "../../shared/phones.ts";
import { sentenceOf } from "../../shared/refused.ts";
import { Refusal } from "../../ui/kit/fields/Refusal.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../ui/kit/hooks/useForm.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { PolicyReader, policyDay } from "../../ui/legal/PolicyReader.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import {
  DataDeletionEngine,
  LEGAL_RECORDS_UPDATED_EVENT,
  LegalPolicyEngine,
  type PolicyVersionSummary,
} from "../../utils/customerTrust/index.ts";
import styles from "./CustomerLegalCenter.module.css";
import { badgeWord } from "./states.ts";

/**
 * Each pair is a policy type and the words on its sidebar button, listed in the order the buttons
 * appear. The type goes unchanged into getPublishedPolicyByType and getVersionHistory, so it must
 * be spelled as the engine spells it. Two of the values are also written out below: "PUBLIC_TERMS"
 * is the document shown at first, and "DATA_DELETION" brings up the request form.
 */
const documents = [
  ["PUBLIC_TERMS", "Terms & Conditions"],
  ["PRIVACY_POLICY", "Privacy Policy"],
  ["REFUND_CANCELLATION", "Refund & Cancellation"],
  ["PAYMENT_BILLING", "Payment & Billing"],
  ["SHIPPING_DELIVERY", "Shipping & Delivery"],
  ["COOKIE_POLICY", "Cookie Policy"],
  ["DISCLAIMER", "Legal Disclaimer"],
  ["ACCESSIBILITY", "Accessibility Statement"],
  ["DATA_DELETION", "Data Deletion Rights"],
  ["CONTACT", "Contact & Support"],
  ["GRIEVANCE", "Grievance Redressal"],
] as const;

/**
 * Both the starting values of the deletion form and what it goes back to after a request was
 * taken. Its type also names the fields that `missing` and DeletionFormProps work with, so a new
 * field starts here.
 */
const empty = { email: "", phone: "", reason: "" };
const missing = ({ email, reason }: typeof empty) => ({
  email: !(email.trim() && isValidOptionalEmail(email)) && "Enter your registered email, such as name@example.in.",
  reason: !reason.trim() && "Please let us know the reason.",
});

/**
 * Holds the chosen document, the history switch and the deletion form's state in one place,
 * because the form itself is mounted only while the deletion document is shown and would lose its
 * own state on every change of document.
 */
export default function CustomerLegalCenter({ businessId }: ViewProps) {
  const [type, setType] = useState<string>("PUBLIC_TERMS");
  const [showsHistory, setShowsHistory] = useState(false);
  // Kept here and not in DeletionForm, since `choose` has to take the receipt away when another
  // document is picked.
  const [isSubmitted, setSubmitted] = useState(false);
  // Kept while other documents are read.
  const form = useForm(empty, missing);
  // The getter is handed over without its engine, so it must work without `this` or be bound
  // already.
  const entity = useStore(LegalPolicyEngine.getEntityConfig, LEGAL_RECORDS_UPDATED_EVENT);
  // The getter closes over `type`, so each render passes one that reads the document chosen now.
  // Where nothing of that type is published the result may be empty, and the page then shows a
  // hint in place of the reader.
  const policy = useStore(() => LegalPolicyEngine.getPublishedPolicyByType(type), LEGAL_RECORDS_UPDATED_EVENT);
  // Every click on a sidebar button comes through here, also one on the document already open. It
  // folds the history and swaps the receipt for a fresh form, but leaves `form` alone, so a
  // half-written request is still there on return.
  const choose = (chosen: string) => {
    setType(chosen);
    setShowsHistory(false);
    setSubmitted(false);
  };

  // The request form needs two things: the deletion document must be chosen, and a published
  // version of it must exist. With the document archived, nobody can send a request from this
  // page. The version history is fetched from the engine only while it is unfolded.
  return (
    <div className={styles.page}>
      <PageTitle
        title="Legal, Privacy & Compliance Center"
        line="Authoritative terms of service, customer rights, data protection, and grievance contacts."
      >
        <dl className={styles.entity}>
          <div>
            <dt>Operating Entity</dt> <dd>{entity.legalEntityName}</dd>
          </div>
          {entity.gstNumber && (
            <div>
              <dt>GSTIN</dt> <dd>{entity.gstNumber}</dd>
            </div>
          )}
        </dl>
      </PageTitle>
      <div className={styles.columns}>
        <aside>
          <nav aria-label="Legal Documents">
            <h2>Legal Documents</h2>
            {documents.map(([value, label]) => (
              <button key={value} type="button" aria-current={value === type} onClick={() => choose(value)}>
                {label}
              </button>
            ))}
          </nav>
          <section className={styles.office}>
            <h2>Registered Headquarters</h2>
            {entity.registeredAddress && <p>{entity.registeredAddress}</p>}
            <p>
              <a href={`mailto:${entity.supportEmail}`}>{entity.supportEmail}</a>
            </p>
            {entity.supportPhone && <p>{entity.supportPhone}</p>}
          </section>
        </aside>
        <main>
          {policy ? (
            <PolicyReader
              policy={policy}
              facts={
                <>
                  <StateBadge>v{policy.version}</StateBadge> Effective Date: {policyDay(policy.effectiveDate)} ·
                  Jurisdiction: {entity.jurisdiction}
                </>
              }
              tools={
                <Button variant="default" aria-expanded={showsHistory} onClick={() => setShowsHistory(!showsHistory)}>
                  {showsHistory ? "Hide Versions" : "Version History"}
                </Button>
              }
            >
              {showsHistory && (
                <VersionHistory title={policy.title} versions={LegalPolicyEngine.getVersionHistory(type)} />
              )}
            </PolicyReader>
          ) : (
            <EmptyText>Select a legal policy from the sidebar to view its published terms.</EmptyText>
          )}
          {policy && type === "DATA_DELETION" && (
            <DeletionForm
              businessId={businessId}
              form={form}
              isSubmitted={isSubmitted}
              onSubmitted={() => setSubmitted(true)}
            />
          )}
          <p className={styles.note}>
            Requests are kept in this window only, for its Legal Management screen. They are gone when the page is
            loaded again, and no e-mail is sent.
          </p>
        </main>
      </div>
    </div>
  );
}

/**
 * Lists the versions in the order the engine gives them, without sorting. Only PUBLISHED gets the
 * green badge; every other status is gray. Empty change notes are replaced by a standard phrase,
 * so no entry stands without a text.
 */
const VersionHistory = ({ title, versions }: { title: string; versions: readonly PolicyVersionSummary[] }) => (
  <section className={styles.history}>
    <h3>Revision History for {title}</h3>
    <ol>
      {versions.map(({ policyId, version, status, changeNotes, effectiveDate }) => (
        <li key={policyId}>
          <b>v{version}</b>{" "}
          <StateBadge tone={status === "PUBLISHED" ? "green" : "gray"}>{badgeWord(status)}</StateBadge>
          <span>{changeNotes || "Standard statutory revision"}</span>
          <small>Effective: {policyDay(effectiveDate)}</small>
        </li>
      ))}
    </ol>
  </section>
);

interface DeletionFormProps {
  businessId: string;
  /**
   * Typed from useForm applied to `empty`, so field names such as "email" are checked by the
   * compiler without a second list of them.
   */
  form: ReturnType<typeof useForm<typeof empty>>;
  isSubmitted: boolean;
  /**
   * Called only after the engine has taken the request without throwing.
   */
  onSubmitted(): void;
}

/**
 * Shows either the form or the receipt, depending on `isSubmitted` from the parent. Only the
 * refusal text is its own state, so it disappears when another document is read, while the typed
 * values stay with the parent.
 */
function DeletionForm({ businessId, form, isSubmitted, onSubmitted }: DeletionFormProps) {
  const [error, setError] = useState("");
  // Expects values that have passed `form.check`; it tests nothing itself and leaves further
  // refusals to the engine.
  const submit = () => {
    // Takes away the refusal of an earlier attempt, which would otherwise remain if this one
    // succeeds and the form is shown again.
    setError("");
    const { email, phone, reason } = form.values;
    try {
      // The user id is made up from the clock: at 1700000000000 ms it reads
      // usr_guest_1700000000000. It therefore names this request's sender and no account, and the
      // email is what ties the request to a person.
      DataDeletionEngine.submitDeletionRequest({
        userId: `usr_guest_${nowMs()}`,
        customerEmail: email,
        customerPhone: phone,
        businessId,
        tenantId: undefined,
        reason,
      });
      // Stands after the engine call on purpose: a throw skips both lines, so a refused request
      // keeps what was typed and shows no receipt.
      form.set(empty);
      onSubmitted();
    } catch (failure) {
      // The second argument is the sentence to fall back on when the failure brings none that can
      // be shown.
      setError(sentenceOf(failure, "Failed to submit data deletion request."));
    }
  };
  return (
    <section className={styles.deletion}>
      <h2>Submit Account & Data Deletion Request</h2>
      <p>
        Please note: While your personal identifiers will be erased/anonymized, statutory financial invoices, GST tax
        audit records, and accounting ledgers must be retained for the statutory 8-year duration under Indian law.
      </p>
      {isSubmitted ? (
        <div className={styles.received} role="status">
          <CircleCheck size={24} aria-hidden />
          <div>
            <strong>Deletion Request Received</strong>
            <p>Your request has been logged and assigned to the Compliance Officer for review.</p>
          </div>
        </div>
      ) : (
        <form
          noValidate
          onSubmit={(event) => {
            // Without this the browser would send the form itself and load the page again, which
            // loses the requests kept in this window.
            event.preventDefault();
            // The form carries noValidate, so the browser does not enforce `required` or the email
            // type. This check is the only gate in front of `submit`.
            if (form.check()) submit();
          }}
        >
          <Refusal band>{error}</Refusal>
          <TextInput
            type="email"
            label="Registered Email *"
            placeholder="name@example.in"
            autoComplete="email"
            required
            withAsterisk={false}
            {...form.field("email")}
          />
          <TextInput
            type="tel"
            label="Phone Number (Optional)"
            placeholder="+91 98XXXXXXXX"
            autoComplete="tel"
            {...form.field("phone")}
          />
          <Textarea
            label="Reason for Deletion *"
            placeholder="Please let us know why you wish to delete your account..."
            rows={3}
            required
            withAsterisk={false}
            {...form.field("reason")}
          />
          <Button type="submit">Submit Formal Deletion Request</Button>
        </form>
      )}
    </section>
  );
}
