/** Enquiries of people who want to open a shop here: from the website's form and from lead forms in adverts. */
import { createHmac, timingSafeEqual } from "node:crypto";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { crmLead } from "../../db/schema.ts";
import { nowMs } from "../../shared/clock.ts";
import { type Call, created, refuse } from "../http/route.ts";
import { settings } from "../settings.ts";
import { cutText, firstCut, keptPayload, limitForms, notesLength } from "./forms.ts";

/**
 * Turns enquiries from two sources into crmLead rows. The website's form is checked, limited per
 * address and inserted directly. A webhook delivery must first carry a valid signature; then it is
 * read, either as nested entries or as one flat record, brought into a common shape by leadFrom
 * and stored lead by lead. Without a database both ways still answer, but nothing is kept.
 */
type NewLead = typeof crmLead.$inferInsert;
type Fields = Record<string, unknown>;

const usualCategory = "Kirana / Retail";
const usualIndustry = "KIRANA_GENERAL_RETAIL";

export async function takeEnquiry({ body, request }: Call) {
  const ownerName = firstCut(body, "ownerName", "name");
  const phone = firstCut(body, "phone", "phoneNumber", "mobile");
  if (!ownerName || !phone) refuse(400, "VALIDATION_ERROR", "Name and Mobile Number are required.");
  // Comes after the check for name and phone, so an incomplete form does not use up the sender's
  // hourly allowance.
  await limitForms("enquiry", request);
  const utmSource = firstCut(body, "utmSource", "utm_source") || null;
  const sourceTag = cutText(body.sourceTag);
  // Either sign is enough, and it overrides the tag that was sent: utm_source "fb_spring" with
  // sourceTag "Landing" is stored as "Meta Ads". The source must begin with one of the words,
  // while the tag may hold "meta" anywhere.
  const isFromAdvert = /^(meta|fb|facebook|ig|instagram)/i.test(utmSource ?? "") || /meta/i.test(sourceTag);
  const lead: NewLead = {
    ownerName,
    businessName: firstCut(body, "businessName", "shopName") || ownerName,
    businessCategory: firstCut(body, "businessCategory", "category") || usualCategory,
    industryType: firstCut(body, "industryType", "industry") || usualIndustry,
    phone,
    email: cutText(body.email).toLowerCase() || null,
    city: cutText(body.city) || null,
    planRequested: cutText(body.planRequested) || "DEMO_BOOKING",
    sourceTag: isFromAdvert ? "Meta Ads" : sourceTag || "Website",
    utmSource,
    utmMedium: firstCut(body, "utmMedium", "utm_medium") || null,
    utmCampaign: firstCut(body, "utmCampaign", "utm_campaign") || null,
    utmContent: firstCut(body, "utmContent", "utm_content") || null,
    utmTerm: firstCut(body, "utmTerm", "utm_term") || null,
    status: "NEW",
    notes: cutText(body.notes, notesLength) || null,
    rawPayloadJson: keptPayload(body),
  };
  // Nothing is stored here; the id is made from the clock only so that the answer has the same
  // outline as a stored lead.
  if (!isDatabaseConfigured) {
    const { businessName, city, status } = lead;
    const kept = { id: `lead_${nowMs()}`, ownerName, businessName, phone, city, sourceTag: lead.sourceTag, status };
    return created({ lead: kept, message: "Enquiry received cleanly." });
  }
  const [kept] = await db.insert(crmLead).values(lead).returning();
  const message = "Thank you! Our team has received your enquiry and will connect shortly.";
  return created({ lead: kept, message });
}

/** The advertiser's network asks once whether this address is ours. */
export function answerMetaHandshake({ query, response }: Call): undefined {
  const expected = settings.metaWebhookVerifyToken;
  // Without a configured token every handshake is refused, so a missing setting can't match a
  // missing parameter.
  if (query["hub.mode"] !== "subscribe" || !expected || query["hub.verify_token"] !== expected) {
    refuse(403, "META_VERIFY_FAILED", "Invalid Meta webhook verify token.");
  }
  // The challenge goes back as bare text, sent here directly, which is why the method returns
  // nothing.
  response.type("text/plain").send(query["hub.challenge"] ?? "");
}

export async function takeMetaLeads({ body, request }: Call) {
  if (!isSignedByMeta(request)) refuse(401, "INVALID_META_SIGNATURE", "Signature verification failed.");
  const leads = readMetaLeads(body);
  const stored = isDatabaseConfigured ? await storeAll(leads) : [];
  // Without a database nothing is stored, and the count falls back to the leads that were read.
  return { capturedCount: stored.length || leads.length, sourceTag: "Meta Ads", leads: stored };
}

/**
 * The HMAC covers the raw bytes as they arrived, since JSON parsed and written again may differ in
 * spacing or escapes. A missing secret or raw body counts as unsigned. Lengths are compared first
 * because timingSafeEqual throws when they differ.
 */
function isSignedByMeta(request: Call["request"]): boolean {
  if (!settings.metaAppSecret || request.rawBody === undefined) return false;
  const expected = `sha256=${createHmac("sha256", settings.metaAppSecret).update(request.rawBody).digest("hex")}`;
  const given = Buffer.from(request.get("x-hub-signature-256") ?? "");
  return given.length === expected.length && timingSafeEqual(given, Buffer.from(expected));
}

interface MetaLead {
  /** What the delivery really says; a repeated one may carry the ids alone. */
  said: Partial<Pick<NewLead, "ownerName" | "phone" | "email" | "city">>;
  lead: NewLead;
}

const asFields = (value: unknown): Fields =>
  typeof value === "object" && value !== null && !Array.isArray(value) ? (value as Fields) : {};
/**
 * Entries that are no objects become empty records instead of being dropped; anything but an array
 * gives an empty list.
 */
const recordsOf = (value: unknown): Fields[] => (Array.isArray(value) ? value.map(asFields) : []);

function readMetaLeads(body: Fields): MetaLead[] {
  // A body without an entry list is one flat lead, even when its fields are blank; an empty entry
  // list gives no leads.
  if (!Array.isArray(body.entry)) return [readFlatLead(body)];
  return recordsOf(body.entry)
    .flatMap(({ changes }) => recordsOf(changes))
    .map(({ value }) => readChange(asFields(value), body));
}

function readChange(value: Fields, body: Fields): MetaLead {
  // Makes a lookup from the list of answers: { name: "Full_Name", values: ["Asha"] } becomes
  // full_name: "Asha". Only the first of several values counts, blank answers are left out, and a
  // repeated name keeps its last answer.
  const answers = Object.fromEntries(
    recordsOf(value.field_data).flatMap(({ name, value: single, values }) => {
      const key = cutText(name).toLowerCase();
      const text = cutText(Array.isArray(values) ? values[0] : single);
      return key && text ? [[key, text]] : [];
    }),
  );
  // Form answers go before fields of the same meaning on the change itself, which serve as the
  // fallback.
  const answer = (...names: string[]) => firstCut(answers, ...names);
  return leadFrom(value, {
    metaLeadId: firstCut(value, "leadgen_id"),
    metaFormId: firstCut(value, "form_id"),
    metaAdId: firstCut(value, "ad_id"),
    ownerName: answer("full_name", "name") || firstCut(value, "full_name", "name"),
    businessName:
      answer("company_name", "business_name", "shop_name") || cutText(value.business_name) || "Meta Ad Business Lead",
    businessCategory: answer("business_category", "category"),
    phone: answer("phone_number", "phone", "mobile") || firstCut(value, "phone_number", "phone"),
    email: answer("email") || cutText(value.email),
    city: answer("city") || cutText(value.city),
    utmCampaign: firstCut(value, "campaign_name", "adgroup_name") || cutText(body.utm_campaign) || "Meta Lead Form",
    unnamed: "Meta Lead",
  });
}

const readFlatLead = (body: Fields): MetaLead =>
  leadFrom(body, {
    metaLeadId: firstCut(body, "leadgen_id", "metaLeadId"),
    metaFormId: firstCut(body, "form_id", "metaFormId"),
    metaAdId: firstCut(body, "ad_id", "metaAdId"),
    ownerName: firstCut(body, "full_name", "name", "ownerName"),
    businessName: firstCut(body, "businessName", "shopName", "company_name") || "Meta Ads Business",
    businessCategory: firstCut(body, "businessCategory", "category"),
    phone: firstCut(body, "phone", "phoneNumber", "phone_number", "mobile"),
    email: cutText(body.email).toLowerCase(),
    city: cutText(body.city),
    utmCampaign: firstCut(body, "utm_campaign", "campaign_name") || "Meta Ads Campaign",
    unnamed: "Meta Ads Prospect",
  });

/**
 * Splits one reading into two. Placeholders go into lead alone, never into said, so that a later
 * update can't overwrite a real name with one. A delivery with just a leadgen_id gives an empty
 * said, and a lead named by unnamed with the phone "Not Provided".
 */
function leadFrom(payload: Fields, read: Record<string, string>): MetaLead {
  const { metaLeadId, metaFormId, metaAdId, ownerName, phone, email, city, unnamed } = read;
  // The advert is mentioned in the notes only when both the lead's id and the advert's id came.
  const source = metaLeadId && metaAdId ? ` (Ad: ${metaAdId})` : "";
  return {
    said: {
      ...(ownerName && { ownerName }),
      ...(phone && { phone }),
      ...(email && { email }),
      ...(city && { city }),
    },
    lead: {
      ownerName: ownerName || unnamed!,
      businessName: read.businessName!,
      businessCategory: read.businessCategory || usualCategory,
      industryType: usualIndustry,
      phone: phone || "Not Provided",
      email: email || null,
      city: city || null,
      planRequested: "META_ADS_LEAD",
      sourceTag: "Meta Ads",
      utmSource: "meta",
      utmMedium: "paid_social",
      utmCampaign: read.utmCampaign,
      status: "NEW",
      notes: `Auto-captured from Meta Ads Leadgen Webhook${source}`,
      rawPayloadJson: keptPayload(payload),
      metaLeadId: metaLeadId || null,
      metaFormId: metaFormId || null,
      metaAdId: metaAdId || null,
    },
  };
}

/** One after the other: a delivery that breaks off comes again, and known leads keep what the operator made of them. */
async function storeAll(leads: MetaLead[]) {
  const stored: (typeof crmLead.$inferSelect)[] = [];
  for (const { lead, said } of leads) {
    // Writing metaLeadId onto itself changes nothing but keeps the set from being empty, so the
    // conflict still updates and returns the row. Status and notes are not in it and stay as they
    // were.
    const set = { metaLeadId: lead.metaLeadId, ...said };
    const insertion = db.insert(crmLead).values(lead);
    // A lead without an id can't be recognised again, so each delivery of it adds a new row. With
    // an id, a second delivery that brings only a city changes only the city.
    const known = lead.metaLeadId ? insertion.onConflictDoUpdate({ target: crmLead.metaLeadId, set }) : insertion;
    stored.push(...(await known.returning()));
  }
  return stored;
}
