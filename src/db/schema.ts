/**
 * Every table of the server. A model's export name is its accessor (`db.query.tenantMember`), columns are the
 * snake-case form of the field names. After a change run `npm run migration` and commit what it writes.
 */
import { relations, sql } from "drizzle-orm";
import {
  bigint,
  boolean,
  doublePrecision,
  index,
  integer,
  json,
  jsonb,
  numeric,
  type PgColumn,
  pgEnum,
  pgTable,
  primaryKey,
  text,
  timestamp,
  uniqueIndex,
} from "drizzle-orm/pg-core";
import type { StaffModuleKey } from "../shared/staffModules.ts";

const time = () => timestamp({ withTimezone: true });
const flag = (standard = false) => boolean().notNull().default(standard);
/** An exact decimal, read and answered as a number. */
const exactNumber = () => numeric({ mode: "number" });
const amount = () => exactNumber().notNull().default(0);
const textList = () => text().array().notNull().default([]);

/** The clock's own time and not the transaction's: rows made together keep the order in which they were made. */
const createdAt = () => time().notNull().default(sql`clock_timestamp()`);
const id = () => text().primaryKey().default(sql`gen_random_uuid()::text`);
const base = () => ({ id: id(), createdAt: createdAt() });

/** A row that belongs to one shop and goes with it. */
const ofTenant = () => ({
  ...base(),
  tenantId: text()
    .notNull()
    .references(() => tenant.id, { onDelete: "cascade" }),
});
const byTenant = (row: { tenantId: PgColumn; createdAt: PgColumn }) => [index().on(row.tenantId, row.createdAt)];

// Accounts

export const tenantIndustryType = pgEnum("tenant_industry_type", [
  "STANDARD_RETAIL",
  "RESTAURANT",
  "MOBILE_ELECTRONICS",
  "USED_CAR_DEALER_AUTO",
  "SERVICES",
  "CUSTOM",
]);

/** The last part of the address that is no PIN code, as `extractCityFromAddress` finds it. */
const cityOfAddress = sql`btrim(regexp_replace(regexp_replace(coalesce("address", ''), '(\\s*,\\s*([0-9]{6})?)+\\s*$', ''), '^.*,', ''))`;

export const tenant = pgTable(
  "tenant",
  {
    ...base(),
    slug: text().notNull().unique(),
    legalName: text().notNull(),
    tradeName: text().notNull(),
    industryType: tenantIndustryType().notNull().default("STANDARD_RETAIL"),
    businessCategory: text(),
    phone: text(),
    email: text(),
    /** Since when it has this e-mail, unless from the start. */
    emailSince: time(),
    address: text(),
    city: text().generatedAlwaysAs(cityOfAddress),
    logoUrl: text(),
    taxIdentifier: text(),
    status: text().notNull().default("ACTIVE"),
    currencyCode: text().notNull().default("INR"),
    signupSource: text().notNull().default("WEB"),
    onboardingCompleted: flag(),
    deletedAt: time(),
    deletedBy: text(),
  },
  (row) => [
    index("tenant_live").on(row.createdAt).where(sql`"deleted_at" is null`),
    index("tenant_deleted").on(row.deletedAt).where(sql`"deleted_at" is not null`),
  ],
);

/** E-mail, phone and Google account are unique among live people only: a deleted account never blocks a new one. */
export const user = pgTable(
  "user",
  {
    ...base(),
    email: text(),
    /** Since when they have this e-mail, unless from the start. */
    emailSince: time(),
    phoneNumber: text(),
    username: text(),
    /** Chosen by the person alone; it opens every shop of theirs. */
    passwordHash: text(),
    authProvider: text().notNull().default("PASSWORD"),
    fullName: text().notNull().default(""),
    avatarUrl: text(),
    googleSub: text(),
    status: text().notNull().default("ACTIVE"),
    onboardingCompleted: flag(),
    signupSource: text().notNull().default("WEB"),
    emailVerifiedAt: time(),
    isPlatformAdmin: flag(),
    deletedAt: time(),
    deletedBy: text(),
  },
  (row) => [
    uniqueIndex("user_live_email").on(sql`lower("email")`).where(sql`"deleted_at" is null`),
    uniqueIndex("user_live_phone").on(row.phoneNumber).where(sql`"deleted_at" is null`),
    uniqueIndex("user_live_google").on(row.googleSub).where(sql`"deleted_at" is null`),
    index("user_username").on(sql`lower("username")`),
  ],
);

export const role = pgTable(
  "role",
  {
    ...base(),
    tenantId: text(),
    name: text().notNull(),
    code: text().notNull(),
    description: text().notNull().default(""),
    isSystemRole: flag(),
  },
  (row) => [uniqueIndex("role_system_code").on(row.code).where(sql`"tenant_id" is null`)],
);

export const tenantMember = pgTable(
  "tenant_member",
  {
    ...ofTenant(),
    userId: text()
      .notNull()
      .references(() => user.id, { onDelete: "cascade" }),
    roleId: text()
      .notNull()
      .references(() => role.id, { onDelete: "restrict" }),
    staffTitle: text(),
    /** What the shop wrote on its staff list: there the person is known by this, whatever they call themselves. */
    fullName: text(),
    phoneNumber: text(),
    email: text(),
    /** Given by the shop; it opens this shop only. */
    passwordHash: text(),
    /** Joined by a phone number that nobody has proven: nothing but the shop's own password opens this place. */
    needsShopPassword: flag(),
    allowedModules: textList().$type<StaffModuleKey[]>(),
    status: text().notNull().default("ACTIVE"),
  },
  (row) => [uniqueIndex("tenant_member_once").on(row.tenantId, row.userId), index().on(row.userId)],
);

export const session = pgTable(
  "session",
  {
    ...base(),
    userId: text()
      .notNull()
      .references(() => user.id, { onDelete: "cascade" }),
    tenantId: text().references(() => tenant.id, { onDelete: "cascade" }),
    /** Opened with what the shop gave or received: worth nothing in the person's other shops. */
    isShopOnly: flag(),
    tokenHash: text().notNull().unique(),
    ipAddress: text(),
    userAgent: text(),
    expiresAt: time().notNull(),
  },
  (row) => [index().on(row.userId), index().on(row.tenantId)],
);

/** A code belongs to one person (and one shop), found when it was asked for; `phoneNumber` holds what was typed. */
export const otpChallenge = pgTable(
  "otp_challenge",
  {
    ...base(),
    phoneNumber: text().notNull(),
    codeHash: text().notNull(),
    expiresAt: time().notNull(),
    attempts: integer().notNull().default(0),
    verifiedAt: time(),
    userId: text(),
    tenantId: text(),
    /** Who asked for it, and alone may use it. */
    device: text().notNull().default(""),
  },
  (row) => [index().on(row.phoneNumber, row.createdAt)],
);

/** Where a person has signed in before: what strangers try elsewhere never keeps them out there. */
export const knownDevice = pgTable(
  "known_device",
  {
    userId: text()
      .notNull()
      .references(() => user.id, { onDelete: "cascade" }),
    device: text().notNull(),
    createdAt: createdAt(),
  },
  (row) => [primaryKey({ columns: [row.userId, row.device] })],
);

/** Tries at secrets, counted by all servers together: when those that failed were made, and which are still open. */
export const secretTry = pgTable(
  "secret_try",
  {
    key: text().primaryKey(),
    failed: doublePrecision().array().notNull(),
    open: doublePrecision().array().notNull(),
    until: time().notNull(),
  },
  (row) => [index().on(row.until)],
);

// Catalog and stock. Ids of products, customers and orders are texts without a foreign key:
// a counter that was offline sends rows whose neighbours the server has never seen.

export const productCategory = pgTable(
  "product_category",
  { ...ofTenant(), name: text().notNull(), slug: text().notNull(), description: text(), isActive: flag(true) },
  byTenant,
);

export const product = pgTable(
  "product",
  {
    ...ofTenant(),
    categoryId: text(),
    name: text().notNull(),
    sku: text().notNull(),
    barcode: text(),
    sellingPrice: amount(),
    costPrice: amount(),
    mrp: amount(),
    taxRate: amount(),
    hsnCode: text(),
    currentStock: amount(),
    minStockAlert: amount(),
    unit: text().notNull().default("PCS"),
    isActive: flag(true),
  },
  byTenant,
);

export const stockBatch = pgTable(
  "stock_batch",
  {
    ...ofTenant(),
    productId: text().notNull(),
    batchNumber: text().notNull(),
    quantity: amount(),
    costPrice: amount(),
    sellingPrice: exactNumber(),
    expiryDate: time(),
  },
  (row) => [...byTenant(row), index().on(row.productId)],
);

export const stockMovement = pgTable(
  "stock_movement",
  {
    ...ofTenant(),
    productId: text().notNull(),
    batchId: text(),
    movementType: text().notNull(),
    quantity: amount(),
    unitCost: amount(),
    referenceType: text(),
    referenceId: text(),
  },
  (row) => [...byTenant(row), index().on(row.productId)],
);

// Khata

const account = () => ({
  ...ofTenant(),
  name: text().notNull(),
  phoneNumber: text(),
  email: text(),
  gstin: text(),
  address: text(),
  currentBalance: amount(),
  isActive: flag(true),
});
const khataEntry = () => ({
  ...ofTenant(),
  entryType: text().notNull(),
  amount: amount(),
  balanceAfter: amount(),
  referenceType: text().notNull(),
  referenceId: text(),
  notes: text(),
});

export const customer = pgTable("customer", { ...account(), creditLimit: amount() }, byTenant);
export const supplier = pgTable("supplier", { ...account(), companyName: text() }, byTenant);

export const customerKhataEntry = pgTable(
  "customer_khata_entry",
  { ...khataEntry(), customerId: text().notNull() },
  (row) => [...byTenant(row), index().on(row.customerId, row.createdAt)],
);
export const supplierKhataEntry = pgTable(
  "supplier_khata_entry",
  { ...khataEntry(), supplierId: text().notNull() },
  (row) => [...byTenant(row), index().on(row.supplierId, row.createdAt)],
);

// Sales

export const order = pgTable(
  "order",
  {
    ...ofTenant(),
    orderNumber: text().notNull(),
    customerId: text(),
    status: text().notNull(),
    orderType: text(),
    subtotalAmount: exactNumber(),
    discountAmount: exactNumber(),
    taxAmount: exactNumber(),
    totalAmount: amount(),
    paymentMode: text().notNull(),
    items: jsonb().notNull().default([]),
  },
  byTenant,
);

export const invoice = pgTable(
  "invoice",
  {
    ...ofTenant(),
    orderId: text(),
    invoiceNumber: text().notNull(),
    customerId: text(),
    status: text().notNull(),
    subtotal: exactNumber(),
    cgstAmount: exactNumber(),
    sgstAmount: exactNumber(),
    igstAmount: exactNumber(),
    cessAmount: exactNumber(),
    totalTax: exactNumber(),
    roundOff: exactNumber(),
    grandTotal: amount(),
    paidAmount: amount(),
    customerGstin: text(),
    placeOfSupply: text(),
    forensicSealHash: text(),
    items: jsonb(),
  },
  byTenant,
);

export const payment = pgTable("payment", ofTenant(), byTenant);

// Instalment contracts

export const customerEmiContract = pgTable(
  "customer_emi_contract",
  {
    ...ofTenant(),
    customerId: text().notNull(),
    customerName: text().notNull(),
    customerPhone: text(),
    invoiceId: text(),
    assetName: text().notNull(),
    assetTotalAmount: amount(),
    downPayment: amount(),
    principalFinanced: amount(),
    interestRatePercentage: amount(),
    interestAmountTotal: amount(),
    processingFee: amount(),
    totalPayable: amount(),
    tenureMonths: integer().notNull(),
    monthlyInstallmentEmi: amount(),
    startDate: time().notNull(),
    nextDueDate: time(),
    status: text().notNull(),
    lateFinePerDay: amount(),
    graceDays: integer().notNull().default(0),
    notes: text(),
  },
  byTenant,
);

export const customerEmiInstallment = pgTable(
  "customer_emi_installment",
  {
    ...ofTenant(),
    emiContractId: text()
      .notNull()
      .references(() => customerEmiContract.id, { onDelete: "cascade" }),
    installmentNumber: integer().notNull(),
    dueDate: time().notNull(),
    baseEmiAmount: amount(),
    lateFineApplied: amount(),
    paidAmount: amount(),
    status: text().notNull(),
    paymentDate: time(),
    paymentMethod: text(),
    receiptNumber: text(),
  },
  (row) => [...byTenant(row), index().on(row.emiContractId)],
);

// Governance

export const retentionPolicy = pgTable(
  "retention_policy",
  {
    ...ofTenant(),
    policyId: text().notNull(),
    version: integer().notNull().default(1),
    dataCategory: text().notNull(),
    jurisdiction: text().notNull(),
    retentionDurationYears: amount(),
    retentionTrigger: text().notNull(),
    deletionEligibility: text().notNull(),
    owner: text().notNull(),
    auditRef: text().notNull(),
    effectiveDate: time().notNull(),
  },
  byTenant,
);

export const legalHold = pgTable(
  "legal_hold",
  {
    ...ofTenant(),
    targetDomain: text().notNull(),
    recordId: text().notNull(),
    reason: text().notNull(),
    appliedBy: text().notNull(),
    appliedAt: time().notNull(),
    status: text().notNull(),
    releasedBy: text(),
    releasedAt: time(),
  },
  byTenant,
);

export const erasureCertificateRecord = pgTable(
  "erasure_certificate_record",
  {
    ...ofTenant(),
    certificateId: text().notNull(),
    requestId: text().notNull(),
    status: text().notNull(),
    erasureType: text().notNull(),
    policyVersion: text().notNull(),
    recordReferences: textList(),
    anonymizedFields: textList(),
    financialRetentionPreserved: flag(),
    legalHoldVerified: flag(),
    executedBy: text().notNull(),
    executedAt: time().notNull(),
    auditCorrelationId: text().notNull(),
    immutableHashSeal: text().notNull(),
  },
  byTenant,
);

export const auditLog = pgTable(
  "audit_log",
  {
    ...ofTenant(),
    userId: text(),
    action: text().notNull(),
    targetType: text(),
    targetId: text(),
    details: text(),
    ipAddress: text(),
    userAgent: text(),
  },
  byTenant,
);

// The platform's own console

export const platformAdminConfig = pgTable("platform_admin_config", {
  id: text().primaryKey().default("default"),
  pinHash: text(),
  adminEmail: text().notNull().default(""),
  adminPhone: text(),
  updatedAt: time().notNull().default(sql`clock_timestamp()`),
  themeConfigJson: jsonb(),
});

export const softwareRelease = pgTable("software_release", {
  ...base(),
  version: text().notNull().unique(),
  title: text().notNull(),
  featuresJson: jsonb().notNull().default([]),
  downloadUrl: text().notNull(),
  releasedAt: time().notNull(),
  isMandatory: flag(),
});

export const shopFeedbackRequest = pgTable(
  "shop_feedback_request",
  {
    ...base(),
    tenantId: text(),
    userId: text(),
    shopName: text().notNull(),
    ownerName: text().notNull(),
    mobile: text().notNull(),
    email: text(),
    city: text(),
    requestType: text().notNull(),
    category: text().notNull(),
    priority: text().notNull(),
    subject: text(),
    message: text().notNull(),
    screenshotDataUrl: text(),
    status: text().notNull(),
    adminReply: text(),
    reviewedBy: text(),
    reviewedAt: time(),
    updatedAt: time().notNull().default(sql`clock_timestamp()`),
  },
  byTenant,
);

export const crmLead = pgTable(
  "crm_lead",
  {
    ...base(),
    ownerName: text().notNull(),
    businessName: text().notNull(),
    businessCategory: text().notNull(),
    industryType: text().notNull(),
    phone: text().notNull(),
    email: text(),
    city: text(),
    planRequested: text().notNull(),
    sourceTag: text().notNull(),
    utmSource: text(),
    utmMedium: text(),
    utmCampaign: text(),
    utmContent: text(),
    utmTerm: text(),
    status: text().notNull(),
    notes: text(),
    rawPayloadJson: jsonb().notNull().default({}),
    metaLeadId: text().unique(),
    metaFormId: text(),
    metaAdId: text(),
  },
  (row) => [index().on(row.createdAt)],
);

export const directCustomerMessage = pgTable(
  "direct_customer_message",
  {
    ...base(),
    tenantId: text(),
    recipientName: text().notNull(),
    recipientPhone: text(),
    recipientEmail: text(),
    targetCategory: text(),
    channel: text().notNull(),
    subject: text().notNull(),
    message: text().notNull(),
    deliveryStatus: text().notNull(),
    sentBy: text().notNull(),
    /** Since when a server has been sending it. */
    claimedAt: time(),
  },
  (row) => [
    ...byTenant(row),
    index().on(row.createdAt),
    index("direct_customer_message_waiting").on(row.createdAt).where(sql`"delivery_status" in ('QUEUED', 'SENDING')`),
  ],
);

// The shops' books and settings. Their keys begin with the shop, so that a shop's rows can live together on one of many
// machines, and nothing refers to a row elsewhere.

/** Milliseconds and numbers made from them: JavaScript counts them exactly. */
const bigNumber = () => bigint({ mode: "number" }).notNull();

/** What every exchange with a restaurant's books needs: how they stand, and what is too small for records. */
export const restaurantBooks = pgTable("restaurant_books", {
  shop: text().primaryKey(),
  storeId: text().notNull(),
  revision: bigNumber(),
  updatedAt: text().notNull(),
  updatedBy: text().notNull(),
  head: json().notNull(),
});

/** One bill, ticket, dish, table, mark or field of the header, with the revision of its last change. */
export const restaurantRecord = pgTable(
  "restaurant_record",
  {
    shop: text().notNull(),
    list: text().notNull(),
    id: text().notNull(),
    revision: bigNumber(),
    /** Orders the list: the record's time, or its turn. */
    place: bigNumber(),
    doc: json(),
  },
  (row) => [
    primaryKey({ columns: [row.shop, row.list, row.id] }),
    index().on(row.shop, row.revision),
    index().on(row.shop, row.list, row.place),
  ],
);

/** The revisions that were given out in two months, so that a device which has heard more than a restored database is noticed. */
export const restaurantRevision = pgTable(
  "restaurant_revision",
  { shop: text().notNull(), revision: bigNumber() },
  (row) => [primaryKey({ columns: [row.shop, row.revision] })],
);

/** The name under which guests find a restaurant on the web; the first holder keeps it. */
export const restaurantSlug = pgTable(
  "restaurant_slug",
  { slug: text().primaryKey(), shop: text().notNull() },
  (row) => [index().on(row.shop)],
);

/** Small documents of a shop: its payroll, its WhatsApp settings. `version` counts the changes. */
export const shopDocument = pgTable(
  "shop_document",
  { shop: text().notNull(), area: text().notNull(), version: integer().notNull().default(1), doc: json() },
  (row) => [primaryKey({ columns: [row.shop, row.area] })],
);

/** Who did what in a shop: the newest lines, which its owner reads. */
export const staffDeed = pgTable(
  "staff_deed",
  { shop: text().notNull(), id: text().notNull(), at: text().notNull(), doc: json() },
  (row) => [primaryKey({ columns: [row.shop, row.id] }), index().on(row.shop, row.at)],
);

/** What pages noted offline and handed in; each entry is acknowledged once. */
export const syncReceipt = pgTable(
  "sync_receipt",
  { shop: text().notNull(), queueId: text().notNull(), syncedAt: time().notNull(), receipt: json().notNull() },
  (row) => [primaryKey({ columns: [row.shop, row.queueId] })],
);

/** Which server does what only one may do; its place is free again when it stops saying that it is there. */
export const dutyLease = pgTable("duty_lease", {
  name: text().primaryKey(),
  owner: text().notNull(),
  until: time().notNull(),
});

/** What a server asks of the one that holds a duty; gone as soon as the answer was read. */
export const serverErrand = pgTable("server_errand", {
  id: text().primaryKey(),
  request: json().notNull(),
  answer: json(),
  askedAt: createdAt(),
});

/** Whose closing report of which day went out, or is going out now. */
export const closingReport = pgTable(
  "closing_report",
  {
    day: text().notNull(),
    shop: text().notNull(),
    startedAt: time().notNull(),
    tries: integer().notNull().default(1),
    /** Nobody received anything: it may be tried again. */
    isOpen: flag(),
  },
  (row) => [primaryKey({ columns: [row.shop, row.day] }), index().on(row.day)],
);

// What a read can bring along: `db.query.session.findFirst({ with: { user: { with: { memberships: … } } } })`

export const tenantRelations = relations(tenant, ({ many }) => ({ members: many(tenantMember) }));
export const userRelations = relations(user, ({ many }) => ({ memberships: many(tenantMember) }));
export const tenantMemberRelations = relations(tenantMember, ({ one }) => ({
  tenant: one(tenant, { fields: [tenantMember.tenantId], references: [tenant.id] }),
  user: one(user, { fields: [tenantMember.userId], references: [user.id] }),
  role: one(role, { fields: [tenantMember.roleId], references: [role.id] }),
}));
export const sessionRelations = relations(session, ({ one }) => ({
  user: one(user, { fields: [session.userId], references: [user.id] }),
  tenant: one(tenant, { fields: [session.tenantId], references: [tenant.id] }),
}));
export const customerEmiContractRelations = relations(customerEmiContract, ({ many }) => ({
  installments: many(customerEmiInstallment),
}));
export const customerEmiInstallmentRelations = relations(customerEmiInstallment, ({ one }) => ({
  contract: one(customerEmiContract, {
    fields: [customerEmiInstallment.emiContractId],
    references: [customerEmiContract.id],
  }),
}));
