/*
 * Makes a business's message templates and looks them up. A new one is checked, brought into its
 * stored form, added to the business's records and then noted in the audit log. The lookups read
 * those same records, so they find a new template at once. Everything is kept per business, and an
 * id is found only under the business that owns it.
 */
import { nowIso } from "../../shared/clock.ts";
import { append } from "../../shared/lists.ts";
import { keepRecords, numberedId, recordsOf, recordWhatsAppAudit } from "./records.ts";
import { extractTemplateVariables } from "./rendering.ts";
import type { MessageCategory, WhatsAppActor, WhatsAppTemplate } from "./types.ts";

export interface NewTemplate {
  name: string;
  body: string;
  category?: MessageCategory;
  language?: string;
  headerText?: string;
  footerText?: string;
}

/**
 * Check success first; only then does the type give access to the template or the error.
 */
export type TemplateOutcome = { success: true; template: WhatsAppTemplate } | { success: false; error: string };

export function createWhatsAppTemplate(businessId: string, actor: WhatsAppActor, input: NewTemplate): TemplateOutcome {
  if (!input.name?.trim()) return { success: false, error: "Template name is required." };
  if (!input.body?.trim()) return { success: false, error: "Template body is required." };
  const now = nowIso();
  // Every character outside a-z, 0-9 and the underscore becomes one underscore: " Diwali Offer
  // 20%! " ends as "diwali_offer_20__". Different inputs can thus meet in one name and one
  // providerTemplateId; the templateId still tells them apart.
  const name = input.name
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9_]/g, "_");
  const body = input.body.trim();
  const headerText = input.headerText?.trim();
  const footerText = input.footerText?.trim();
  const template: WhatsAppTemplate = {
    templateId: numberedId("tmpl"),
    businessId,
    name,
    category: input.category ?? "TRANSACTIONAL",
    language: input.language || "en_US",
    body,
    variables: extractTemplateVariables(body),
    ...(headerText && { headerText }),
    ...(footerText && { footerText }),
    providerTemplateId: `meta_tmpl_${name}`,
    status: "APPROVED",
    createdAt: now,
    updatedAt: now,
  };
  // Saved before the audit entry, so the log never names a template that is not on record.
  keepRecords(businessId, { templates: append(recordsOf(businessId).templates, [template]) });
  const details = `Created template "${name}" with variables [${template.variables.join(", ")}].`;
  recordWhatsAppAudit(businessId, "TEMPLATE_CREATED", details, actor);
  return { success: true, template };
}

/**
 * A missing filter, an empty one and "ALL" let everything through; otherwise the match is exact.
 */
const lets = (filter: string | undefined, value: string): boolean => !filter || filter === "ALL" || filter === value;

export const getWhatsAppTemplates = (businessId: string, category?: string, status?: string): WhatsAppTemplate[] =>
  recordsOf(businessId).templates.filter(
    (template) => lets(category, template.category) && lets(status, template.status),
  );

/**
 * Answers null, not undefined, for an unknown id.
 */
export const getWhatsAppTemplateById = (businessId: string, templateId: string): WhatsAppTemplate | null =>
  recordsOf(businessId).templates.find((template) => template.templateId === templateId) ?? null;
