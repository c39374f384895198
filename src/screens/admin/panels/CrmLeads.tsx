/** People who want to open a shop here, and how far the talks with them are. */
import { Select, Textarea } from "@mantine/core";
import { useState } from "react";
import { normalizeShopCategory } from "../../../config/industryRegistry/shopCategories.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { readablePhone } from "../../../shared/phones.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import type { BadgeTone } from "../../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { badgeColumn, type Column, NameCell, nameColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { type Choices, Directory } from "../../../ui/kit/lists/Directory.tsx";
import { adminRequest } from "../adminRequest.ts";
import { Refused } from "../Refused.tsx";
import { useAdminList } from "../useAdminList.ts";

interface Lead {
  id: string;
  ownerName: string;
  businessName: string;
  businessCategory: string;
  phone: string;
  email: string | null;
  city: string | null;
  planRequested: string;
  sourceTag: string;
  utmCampaign: string | null;
  status: string;
  notes: string | null;
  createdAt: string;
}
/**
 * `summary` carries the figures as the server counted them; they are not worked out from the
 * `leads` beside them.
 */
interface Leads {
  leads: Lead[];
  summary: Record<"total" | "metaAds" | "website" | "fresh" | "converted", number>;
}

/**
 * Serves the filter, the badge texts and the dialog's choices. "ALL" is no status a lead can be
 * given, and the dialog drops it with `slice(1)`, so it has to stay first.
 */
const statuses: Choices = [
  ["ALL", "All Statuses"],
  ["NEW", "New"],
  ["IN_PROGRESS", "In Progress"],
  ["CONVERTED", "Converted"],
  ["CLOSED", "Closed"],
];
/**
 * "CLOSED" is left out on purpose of the lookup below: a status without a tone here gets gray.
 */
const tones: Record<string, BadgeTone> = { NEW: "blue", IN_PROGRESS: "yellow", CONVERTED: "green" };
/**
 * The filters before anybody has chosen. The keys `source` and `status` match those of `filters`
 * in the directory, and the type of this object is also the type of the list's filters.
 */
const start = { search: "", source: "ALL", status: "ALL" };

/**
 * Shows the leads and opens one in a dialog. A refusal appears in one of two places: with no
 * answer yet it is the text of the empty table, and once an answer is there it stands beside the
 * rows with a button to try again. "One moment ..." likewise appears only before the first answer,
 * so a later reading does not replace "No enquiry was found."
 */
export function CrmLeads() {
  const { list, answer, refusal, isLoading, refresh } = useAdminList<typeof start, Leads & { count?: number }>(
    "/crm/leads",
    start,
  );
  // Holds the lead as it was when its row was opened. A refresh changes the rows but not this
  // object, so the dialog goes on comparing with what the operator first saw.
  const [open, setOpen] = useState<Lead>();
  // Until an answer is there, the figures are left out and the table gets an empty list.
  const { summary, leads = [] } = answer ?? {};
  return (
    <Directory
      within
      title="CRM Leads"
      line="Enquiries from the website and from adverts"
      figures={
        summary && (
          <>
            <StatCard label="Leads" value={summary.total} />
            <StatCard label="New" value={summary.fresh} tone={summary.fresh > 0 ? "warn" : "plain"} />
            <StatCard label="Converted" value={summary.converted} tone="paid" />
            <StatCard label="Meta Ads" value={summary.metaAds} />
            <StatCard label="Website" value={summary.website} />
          </>
        )
      }
      list={list}
      search="Search name, shop, phone, city or campaign..."
      filters={{
        source: [
          ["ALL", "All Sources"],
          ["Website", "Website"],
          ["Meta Ads", "Meta Ads"],
        ],
        status: statuses,
      }}
      label="CRM Leads"
      columns={columns}
      rows={leads}
      keyOf={({ id }) => id}
      onOpen={setOpen}
      empty={{
        text: refusal?.message ?? (isLoading && !answer ? "One moment ..." : "No enquiry was found."),
        hint: "Enquiries from the website's form and from Meta's lead forms arrive here.",
      }}
    >
      <Refused refusal={answer && refusal} onRetry={refresh} />
      {open && <LeadDialog lead={open} onSaved={refresh} onClose={() => setOpen(undefined)} />}
    </Directory>
  );
}

/**
 * Declared below the component that uses it, which works because `CrmLeads` reads it only when it
 * renders, after the whole module has run.
 */
const columns: Column<Lead>[] = [
  nameColumn("who", "Name", ({ ownerName, businessName }) => [ownerName, businessName]),
  { key: "phone", label: "Mobile", tight: true, cell: ({ phone }) => readablePhone(phone) },
  { key: "city", label: "City", cell: ({ city }) => city || "—" },
  {
    key: "source",
    label: "Source",
    // The campaign stands under the source as its second line and may be null.
    cell: ({ sourceTag, utmCampaign }) => <NameCell name={sourceTag}>{utmCampaign}</NameCell>,
  },
  { key: "time", label: "Received", tight: true, phone: "time", cell: ({ createdAt }) => dateTimeText(createdAt) },
  badgeColumn("status", "Status", ({ status }) => [
    statuses.find(([value]) => value === status)?.[1] ?? status,
    tones[status] ?? "gray",
  ]),
];

/**
 * Changes the status and notes of one lead; the other details are only shown. The requested plan
 * is made readable from its code, so "YEARLY_PLAN" would read "yearly plan".
 */
function LeadDialog({ lead, onSaved, onClose }: { lead: Lead; onSaved(): void; onClose(): void }) {
  // Null notes become "", because a text field needs a string. The comparison in `onSave` does the
  // same, so the two must change together.
  const form = useForm({ status: lead.status, notes: lead.notes ?? "" });
  return (
    <FormDialog
      title={lead.ownerName}
      subtitle={lead.businessName}
      form={form}
      saveLabel="Save"
      onSave={async ({ status, notes }) => {
        // The status is always sent, the notes only if they differ from the opened lead's. Null
        // notes left alone compare as "" with "" and stay out, so a colleague's newer notes are
        // not overwritten; notes cleared from "Call later" to "" do differ and are sent as "".
        const answer = await adminRequest<{ message: string }>(`/crm/leads/${lead.id}`, {
          method: "PATCH",
          body: { status, ...(notes !== (lead.notes ?? "") && { notes }) },
          refused: "Failed to update lead",
        });
        // A refused answer is handed back to the form dialog, and `undefined` means that it was
        // saved. Returning early also keeps the toast and the refresh for saves that went through.
        if (!answer.success) return answer;
        showToast(`✓ ${answer.message}`, "success");
        // Reads the list again, so that the row, the counts and the active filter follow the new
        // status.
        onSaved();
        return undefined;
      }}
      onClose={onClose}
    >
      <Details
        items={[
          [
            "Mobile",
            <a key="phone" href={`tel:${lead.phone}`}>
              {lead.phone}
            </a>,
          ],
          ["Email", lead.email || "—"],
          ["City", lead.city || "—"],
          ["Category", normalizeShopCategory(lead.businessCategory)],
          ["Asked for", lead.planRequested.replaceAll("_", " ").toLowerCase()],
          ["Received", dateTimeText(lead.createdAt)],
        ]}
      />
      <Select
        label="Status"
        allowDeselect={false}
        data={statuses.slice(1).map(([value, label]) => ({ value, label }))}
        {...form.field("status")}
      />
      <Textarea label="Notes" autosize minRows={3} maxRows={8} data-autofocus {...form.field("notes")} />
    </FormDialog>
  );
}
