/*
 * Shows what the customer has asked about their data, with the answers, and offers a new request
 * or a download of the data as JSON. The requests come in as a prop and are shown in the order
 * given. A new one goes from the dialog to the trust engine, together with the business it was
 * asked of. The download stands apart from the component because the overview tab starts the same
 * one.
 */
import { Button, Select, Textarea, TextInput } from "@mantine/core";
import { Download, Plus } from "lucide-react";
import { useState } from "react";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { downloadJson } from "../../../ui/page/download.ts";
import {
  DATA_REQUEST_TYPES,
  isDeletion,
  type PrivacyDataRequest,
  CustomerTrustEngine as trust,
} from "../../../utils/customerTrust/index.ts";
import { asWords, badgeWord, choicesOf, toneOf } from "../states.ts";
import { useSteps } from "../useSteps.ts";
import styles from "./CustomerPrivacyCenter.module.css";
import { actor, customer } from "./customer.ts";

/**
 * Takes no arguments, so it can be handed to `step` as it is. The export is built before
 * `downloadJson` is called: if building it throws, no download starts. The customer's id in the
 * file name tells the exports of different customers apart.
 */
export function downloadOwnData(): void {
  const { id, email, name } = customer;
  downloadJson(`TolvenuOS_MyDataExport_${id}.json`, trust.generateCustomerDataExport(id, email, name, actor));
}

export function DataRequests({
  requests,
  businessId,
}: {
  requests: readonly PrivacyDataRequest[];
  /**
   * Only passed on to the form; the list is not filtered by it.
   */
  businessId: string;
}) {
  const [isAsking, setAsking] = useState(false);
  const step = useSteps();
  // A request without a subject is headed by its type in words, as the form has no check that asks
  // for one. The answer appears once there is a text for it, and its time is the record's
  // `updatedAt`, while the line under the heading shows when the request was made.
  return (
    <section className={styles.sheet} aria-label="My data">
      <p className={styles.actions}>
        <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setAsking(true)}>
          New request
        </Button>
        <Button
          variant="default"
          leftSection={<Download size={18} aria-hidden />}
          onClick={() => step(downloadOwnData, "Your personal data package has been downloaded.")}
        >
          Download my data
        </Button>
      </p>
      {requests.length === 0 && <EmptyText>You have not asked anything about your data.</EmptyText>}
      {requests.map((request) => (
        <article key={request.requestId} className={styles.record}>
          <header>
            <h2>{request.subject || asWords(request.requestType)}</h2>
            <StateBadge tone={toneOf(request.status)}>{badgeWord(request.status)}</StateBadge>
          </header>
          <small>
            {asWords(request.requestType)} · {rowTime(request.createdAt)}
          </small>
          <p>{request.description}</p>
          {request.customerResponse && (
            <blockquote>
              <small>Answer of {rowTime(request.updatedAt)}</small>
              {request.customerResponse}
            </blockquote>
          )}
        </article>
      ))}
      {isAsking && <RequestForm businessId={businessId} onClose={() => setAsking(false)} />}
    </section>
  );
}

function RequestForm({ businessId, onClose }: { businessId: string; onClose(): void }) {
  const toast = useToast(4000, "legal");
  // Starts with a type chosen, and the Select cannot be cleared, so a request does not leave here
  // without one. No checks are given for subject and details.
  const form = useForm({ requestType: "DATA_ACCESS", subject: "", description: "" });
  // The subtitle is worked out from the current values on each render: it appears when a deletion
  // is chosen and goes when the choice changes, so the customer reads about the kept records
  // before sending.
  return (
    <FormDialog
      title="Ask about your data"
      subtitle={isDeletion(form.values) ? "Bills and account books stay for 8 years, as the law demands." : undefined}
      form={form}
      saveLabel="Send request"
      onSave={(input) => {
        // `businessId` is added to the three fields here because the customer does not fill it in;
        // it comes from the page.
        trust.submitDataRequest(customer.id, customer.email, customer.name, { ...input, businessId }, actor);
        // Not reached when the engine call throws, so the customer is not told of a request that
        // was not taken.
        toast.success("Data request submitted. Our privacy team will review it shortly.");
      }}
      onClose={onClose}
    >
      <Select
        label="What do you want?"
        data={choicesOf(DATA_REQUEST_TYPES)}
        allowDeselect={false}
        {...form.field("requestType")}
      />
      <TextInput label="Subject" data-autofocus {...form.field("subject")} />
      <Textarea label="Details" rows={4} {...form.field("description")} />
    </FormDialog>
  );
}
