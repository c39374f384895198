/** The enquiries as the console works them. */
import { and, desc, eq, or } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { contains, containsPhone } from "../../db/contains.ts";
import { crmLead } from "../../db/schema.ts";
import { type Call, refuse } from "../http/route.ts";
import { cutText, notesLength } from "./forms.ts";

/**
 * Lists enquiries for the console and changes a single one. Both methods work on the crmLead
 * table: listing turns the query's filters into one search and sums up what it found, while
 * changing writes status and notes to the row whose id is in the path. Without a database the list
 * is empty and a change is refused.
 */
const statuses = ["NEW", "IN_PROGRESS", "CONVERTED", "CLOSED"];
const mostLeads = 300;

export async function listLeads({ query }: Call) {
  const source = (query.source ?? "").trim();
  const status = (query.status ?? "").trim().toUpperCase();
  const typed = (query.q ?? "").trim();
  const { sourceTag, ownerName, businessName, phone, city, utmCampaign, createdAt } = crmLead;
  const isAll = (choice: string) => !choice || choice === "ALL";
  const leads = isDatabaseConfigured
    ? await db.query.crmLead.findMany({
        where: and(
          isAll(source) ? undefined : eq(sourceTag, source),
          isAll(status) ? undefined : eq(crmLead.status, status),
          typed
            ? or(
                ...[ownerName, businessName, phone, city, utmCampaign].map((column) => contains(column, typed)),
                containsPhone(phone, typed),
              )
            : undefined,
        ),
        orderBy: desc(createdAt),
        limit: mostLeads,
      })
    : [];
  // Counts run over the loaded rows, so the summary follows the filters and its total stops at
  // 300.
  const having = (isCounted: (lead: (typeof leads)[number]) => boolean) => leads.filter(isCounted).length;
  const summary = {
    total: leads.length,
    metaAds: having((lead) => lead.sourceTag === "Meta Ads"),
    website: having((lead) => lead.sourceTag === "Website"),
    fresh: having((lead) => lead.status === "NEW"),
    converted: having((lead) => lead.status === "CONVERTED"),
  };
  return { summary, leads };
}

export async function changeLead({ params, body }: Call) {
  if (!isDatabaseConfigured) refuse(503, "DB_UNCONFIGURED", "PostgreSQL required.");
  // An unknown or missing status becomes undefined, which the update leaves out, so the stored one
  // stays: "closed" gives CLOSED, "LOST" changes nothing.
  const status = statuses.find((each) => each === cutText(body.status).toUpperCase());
  // Left out, notes stay as they are; sent empty, they are cleared to null.
  const notes = body.notes === undefined ? undefined : cutText(body.notes, notesLength) || null;
  const isThis = eq(crmLead.id, params.id!);
  // Drizzle throws on an update without values, so a call that changes nothing reads the row
  // instead.
  const [lead] =
    status === undefined && notes === undefined
      ? await db.select().from(crmLead).where(isThis)
      : await db.update(crmLead).set({ status, notes }).where(isThis).returning();
  if (!lead) refuse(400, "CRM_LEAD_UPDATE_FAILED", "This lead no longer exists.");
  return { lead, message: `Lead status updated to ${lead.status}.` };
}
