/**
 * Notices of the operator to shops, by e-mail. Each recipient has a row of his own before the first mail goes out, so
 * that a notice to thousands is answered at once, goes on after a restart, and says truthfully whom it reached.
 */
import { and, asc, count, desc, eq, gt, inArray, isNull, lt, sql } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { directCustomerMessage, role, tenant, tenantMember, user } from "../../db/schema.ts";
import { nowMs } from "../../shared/clock.ts";
import { markup } from "../../shared/markup.ts";
import { whatsAppChatLink } from "../../shared/phones.ts";
import { countOf } from "../../shared/words.ts";
import { type Call, created, refuse } from "../http/route.ts";
import { isEmailDeliveryConfigured, sendTransactionalEmail } from "../mail/emailMailer.ts";
import { settings } from "../settings.ts";
import { cutText } from "./forms.ts";
import { isOfCategory } from "./shops/list.ts";

type Message = typeof directCustomerMessage.$inferSelect;
type NewMessage = typeof directCustomerMessage.$inferInsert;

const messageLength = 10_000;
const listedMessages = 100;
/** Whoever waits for the answer sees what went out until then; the rest follows. */
const answeredAfterMs = 800;
/** A mail that takes longer was being sent by a server that died, and nobody knows whether it left. */
const longestSendMs = 5 * 60_000;

export async function listNotices() {
  if (!isDatabaseConfigured) return { messages: [] };
  const messages = await db.query.directCustomerMessage.findMany({
    orderBy: desc(directCustomerMessage.createdAt),
    limit: listedMessages,
  });
  return { messages };
}

export async function sendNotice({ body }: Call) {
  const message = cutText(body.message, messageLength);
  if (message.length < 3) refuse(400, "VALIDATION_ERROR", "Message cannot be empty.");
  const channel = ["EMAIL", "WHATSAPP", "BOTH"].find((each) => each === body.channel) ?? "BOTH";
  const subject = body.subject === undefined ? "Update from Quenvo Support" : cutText(body.subject);
  const isMailed = channel !== "WHATSAPP" && isEmailDeliveryConfigured();
  const notice = {
    channel,
    subject,
    message,
    sentBy: "Super Admin",
    targetCategory: cutText(body.targetCategory) || null,
  };

  const single = readRecipient(body);
  if (!isDatabaseConfigured) return answerWithoutDatabase(notice, single, isMailed);
  const earlier = single || !isMailed ? undefined : await sameNoticeJustNow(notice);
  const noticedAt = earlier?.createdAt ?? new Date(nowMs());
  const total = single
    ? await logOne({ ...notice, ...single, createdAt: noticedAt }, isMailed)
    : (earlier?.shops ?? (await logShops(notice, isMailed, noticedAt)));
  const isThis = and(eq(directCustomerMessage.createdAt, noticedAt), eq(directCustomerMessage.subject, subject));
  if (isMailed)
    await Promise.race([sendWaitingNotices(), new Promise((resolve) => setTimeout(resolve, answeredAfterMs))]);

  const messages = await db.query.directCustomerMessage.findMany({ where: isThis, limit: listedMessages });
  const states = await db
    .select({ state: directCustomerMessage.deliveryStatus, messages: count() })
    .from(directCustomerMessage)
    .where(isThis)
    .groupBy(directCustomerMessage.deliveryStatus);
  const numberOf = (...wanted: string[]) =>
    states.filter(({ state }) => wanted.includes(state)).reduce((sum, each) => sum + each.messages, 0);
  const notSent = { waiting: numberOf("QUEUED", "SENDING"), failed: numberOf("FAILED") };
  return created({
    ...answer(total, numberOf("SENT"), channel, notSent),
    waUrl: linkTo(single?.recipientPhone ?? messages[0]?.recipientPhone, notice),
    messages,
  });
}

interface Recipient {
  tenantId: string | null;
  recipientName: string;
  recipientPhone: string | null;
  recipientEmail: string | null;
}

/** One shop or one person; nobody when the notice is for a category or for all. */
function readRecipient(body: Call["body"]): Recipient | undefined {
  const tenantId = cutText(body.tenantId) || null;
  if (!tenantId && (cutText(body.targetCategory) || body.recipientEmail === "BROADCAST")) return undefined;
  return {
    tenantId,
    recipientName: cutText(body.recipientName) || (tenantId ? "Shopkeeper" : "Customer"),
    recipientPhone: cutText(body.recipientPhone) || null,
    recipientEmail: cutText(body.recipientEmail) || null,
  };
}

type Notice = Omit<NewMessage, keyof Recipient | "deliveryStatus" | "createdAt">;

const stateOf = (email: string | null | undefined, isMailed: boolean) => (email && isMailed ? "QUEUED" : "LOGGED");

async function logOne(message: Omit<NewMessage, "deliveryStatus">, isMailed: boolean): Promise<number> {
  const deliveryStatus = stateOf(message.recipientEmail, isMailed);
  await db.insert(directCustomerMessage).values({ ...message, deliveryStatus });
  return 1;
}

const sameWithinMs = 10 * 60_000;

/**
 * To many shops, and on its way: whoever lost the answer presses again, and is told how that one fares. A trial to one
 * shop, sent before with the same words, is no such notice.
 */
async function sameNoticeJustNow({ subject, message, targetCategory }: Notice) {
  const row = directCustomerMessage;
  const [earlier] = await db
    .select({ createdAt: row.createdAt, shops: count() })
    .from(row)
    .where(
      and(
        gt(row.createdAt, new Date(nowMs() - sameWithinMs)),
        eq(row.subject, subject),
        eq(row.message, message),
        targetCategory ? eq(row.targetCategory, targetCategory) : isNull(row.targetCategory),
      ),
    )
    .groupBy(row.createdAt)
    .having(sql`count(*) > 1 and bool_or(${row.deliveryStatus} in ('QUEUED', 'SENDING', 'SENT'))`)
    .orderBy(desc(row.createdAt))
    .limit(1);
  return earlier;
}

/** All of them in one step: a hundred thousand shops need no more than a second. */
async function logShops(notice: Notice, isMailed: boolean, noticedAt: Date): Promise<number> {
  const { targetCategory } = notice;
  const isMeant = targetCategory && targetCategory !== "ALL" ? await isOfCategory(targetCategory) : undefined;
  // Of the members who count as the owner, the oldest OWNER goes before whoever else came first.
  const owner = db
    .selectDistinctOn([tenantMember.tenantId], {
      tenantId: tenantMember.tenantId,
      fullName: user.fullName,
      phoneNumber: user.phoneNumber,
      email: sql<string | null>`${user.email}`.as("owner_email"),
    })
    .from(tenantMember)
    .innerJoin(user, eq(user.id, tenantMember.userId))
    .innerJoin(role, eq(role.id, tenantMember.roleId))
    .orderBy(tenantMember.tenantId, sql`${role.code} <> 'OWNER'`, asc(tenantMember.createdAt))
    .as("owner");
  const email = sql`coalesce(nullif(${owner.email}, ''), nullif(${tenant.email}, ''))`;
  const name = sql`coalesce(nullif(${tenant.tradeName}, ''), ${tenant.legalName})`;
  const shops = db
    .select({
      tenantId: tenant.id,
      recipientName: sql`${name} || ' (' || coalesce(nullif(${owner.fullName}, ''), 'Owner') || ')'`.as("name"),
      recipientPhone: sql`coalesce(nullif(${owner.phoneNumber}, ''), nullif(${tenant.phone}, ''))`.as("phone"),
      recipientEmail: email.as("email"),
      deliveryStatus: sql`case when ${email} is null or ${!isMailed} then 'LOGGED' else 'QUEUED' end`.as("state"),
    })
    .from(tenant)
    .leftJoin(owner, eq(owner.tenantId, tenant.id))
    .where(and(isNull(tenant.deletedAt), isMeant))
    .orderBy(asc(tenant.createdAt));
  const { channel, subject, message, sentBy } = notice;
  const logged = await db.execute(sql`
    with logged as (
      insert into ${directCustomerMessage}
        (tenant_id, recipient_name, recipient_phone, recipient_email, delivery_status,
         channel, subject, message, sent_by, target_category, created_at)
      select shops.*, ${channel}, ${subject}, ${message}, ${sentBy}, ${targetCategory ?? null}, ${noticedAt.toISOString()}::timestamptz
      from (${shops}) shops
      returning 1)
    select count(*)::int as total from logged`);
  return Number((logged.rows[0] as { total: number }).total);
}

async function answerWithoutDatabase(notice: Notice, recipient: Recipient | undefined, isMailed: boolean) {
  const isSent = Boolean(recipient?.recipientEmail && isMailed && (await mail({ ...notice, ...recipient })));
  const waUrl = linkTo(recipient?.recipientPhone, notice);
  const count = recipient ? 1 : 0;
  const notSent = { waiting: 0, failed: recipient?.recipientEmail && isMailed && !isSent ? 1 : 0 };
  return created({ ...answer(count, Number(isSent), notice.channel, notSent), waUrl, messages: [] });
}

/** `note` says what did not happen, or not yet. */
function answer(sentCount: number, emailsSent: number, channel: string, notSent: { waiting: number; failed: number }) {
  const sent = emailsSent > 0 ? ` (${emailsSent} email sent)` : "";
  const notes = [
    notSent.waiting > 0 && `${countOf(notSent.waiting, "email")} still to be sent.`,
    notSent.failed > 0 && `${countOf(notSent.failed, "email")} could not be delivered.`,
    channel !== "WHATSAPP" && !isEmailDeliveryConfigured() && "No email was sent: this server has no mail set up.",
  ];
  const note = notes.filter(Boolean).join(" ");
  const message = `Dispatched to ${sentCount} recipient(s)${sent}.`;
  return { sentCount, emailsSent, emailsWaiting: notSent.waiting, message, ...(note && { note }) };
}

/** Opens the operator's own WhatsApp with the text; the server sends none. */
const linkTo = (phone: string | null | undefined, { subject, message }: Pick<Notice, "subject" | "message">) =>
  phone && /\d/.test(phone) ? whatsAppChatLink(phone, `*${subject}*\n\n${message}\n\n_Vornaxa Support_`) : null;

const lookAgainMs = 60_000;
let isStopping = false;

/** What waits goes out also after the database was away, or when another server ended while it was sending. */
export function keepSendingNotices(): (() => Promise<void>) | undefined {
  // One of several servers may have no mail set up, and leaves them to the others.
  if (!isDatabaseConfigured || !isEmailDeliveryConfigured()) return undefined;
  isStopping = false;
  const timer = setInterval(sendWaitingNotices, lookAgainMs).unref();
  void sendWaitingNotices();
  return async () => {
    clearInterval(timer);
    isStopping = true;
    await sending;
  };
}

let sending: Promise<void> = Promise.resolve();
/** How the last mail fared, for as long as the database has not heard it: it may go away just then. */
let outcome: { id: string; deliveryStatus: "SENT" | "FAILED" } | undefined;

/**
 * Sends what waits, one mail after the other, until nothing is left. Several servers share the work. Each call looks once
 * more, as a notice may come just when the one before has found nothing.
 */
export function sendWaitingNotices(): Promise<void> {
  sending = sending.then(sendAll).catch((error) => console.error("[Console] Notices could not be sent:", error));
  return sending;
}

async function sendAll(): Promise<void> {
  await writeOutcome();
  const { deliveryStatus, claimedAt } = directCustomerMessage;
  const isLost = and(eq(deliveryStatus, "SENDING"), lt(claimedAt, new Date(nowMs() - longestSendMs)));
  await db.update(directCustomerMessage).set({ deliveryStatus: "FAILED" }).where(isLost);
  while (!isStopping) {
    const message = await claimNext();
    if (!message) return;
    outcome = { id: message.id, deliveryStatus: (await mail(message)) ? "SENT" : "FAILED" };
    await writeOutcome();
  }
}

async function writeOutcome(): Promise<void> {
  if (!outcome) return;
  const { id, deliveryStatus } = outcome;
  await db.update(directCustomerMessage).set({ deliveryStatus }).where(eq(directCustomerMessage.id, id));
  outcome = undefined;
}

async function claimNext(): Promise<Message | undefined> {
  const { id, deliveryStatus, createdAt } = directCustomerMessage;
  const next = db
    .select({ id })
    .from(directCustomerMessage)
    .where(eq(deliveryStatus, "QUEUED"))
    .orderBy(asc(createdAt))
    .limit(1)
    .for("update", { skipLocked: true });
  const [message] = await db
    .update(directCustomerMessage)
    .set({ deliveryStatus: "SENDING", claimedAt: new Date(nowMs()) })
    .where(inArray(id, next))
    .returning();
  return message;
}

async function mail({
  recipientEmail,
  subject,
  message,
}: Pick<Message, "subject" | "message"> & Pick<Recipient, "recipientEmail">) {
  const phone = settings.supportPhone;
  const signature = `— Quenvo Support (Vornaxa Solutions${phone && ` | ${phone}`})`;
  const html =
    markup`<div style="max-width:560px;margin:0 auto;padding:24px;border:1px solid #e2e8f0;border-radius:8px;font-family:Arial,sans-serif;color:#0f172a">
  <h1 style="font-size:18px">${subject}</h1>
  <p style="white-space:pre-line;font-size:14px;line-height:1.5">${message}</p>
  <hr style="border:0;border-top:1px solid #e2e8f0">
  <p style="font-size:12px;color:#64748b">Quenvo · Vornaxa Solutions${phone && ` (${phone})`}</p>
</div>`.html;
  const { delivered } = await sendTransactionalEmail({
    to: recipientEmail!,
    subject,
    html,
    text: `${message}\n\n${signature}`,
  });
  return delivered;
}
