/**
 * The first version of every legal document. Each says what this system does: what it keeps, where, for how long and who
 * gets it. Contacts stand on lines of their own, which are left out where none is set.
 */
import type { LegalPolicy, PolicyAudience } from "./policyTypes.ts";

const forEverybody: readonly PolicyAudience[] = ["PUBLIC", "CUSTOMER"];
const review = "[This document is a template and needs a review by legal counsel before commercial use.]";

interface Document extends Pick<LegalPolicy, "policyId" | "policyType" | "slug" | "title" | "summary" | "content"> {
  audience?: readonly PolicyAudience[];
  isRequired?: true;
}

const documents: readonly Document[] = [
  {
    policyId: "pol_public_terms_v1",
    policyType: "PUBLIC_TERMS",
    slug: "terms",
    title: "Terms and Conditions of Service",
    isRequired: true,
    summary: "How you may use the service, buy from its shops, keep an account and behave towards others.",
    content: `## 1. Acceptance of Terms

[LEGAL ENTITY NAME] runs [BRAND NAME] and the website [WEBSITE]. Whoever opens an account or places an order agrees to these terms. If you do not agree, please do not order.

${review}

## 2. Who may order, and your account

You must be 18 years old, or able to enter into a contract by law. Give your real name, phone number and address, and keep your password to yourself: what is ordered from your account counts as ordered by you.

## 3. Orders, prices and delivery

The shop or restaurant that you order from sells to you; we pass the order on. Its price, the taxes and all charges stand on the bill before you confirm. The shop may refuse an order that it cannot fulfil, and you then pay nothing.

## 4. Fair conduct

Do not place false orders, threaten or insult anybody, break into other accounts, or copy the service by machine. We may close an account that does.

## 5. Liability

The shop answers for its goods. We answer for our service as the law demands, and not for losses that neither of us could foresee. Nothing here takes away your rights as a consumer.

## 6. Governing law and disputes

The laws of [JURISDICTION] apply, and its courts decide. Write to us first: most things are settled in a day.

Support contacts:
- E-mail: [SUPPORT EMAIL]
- Telephone: [SUPPORT PHONE]`,
  },
  {
    policyId: "pol_privacy_v1",
    policyType: "PRIVACY_POLICY",
    slug: "privacy",
    title: "Privacy Policy & Data Protection",
    audience: ["PUBLIC", "CUSTOMER", "RESTAURANT_PARTNER", "DELIVERY_PARTNER"],
    isRequired: true,
    summary: "What we collect and why, how it is safeguarded, cookies, your rights, and who hears a grievance.",
    content: `## 1. What we collect

[LEGAL ENTITY NAME] keeps what you give us: your name, phone number, e-mail and delivery addresses, your orders, what you agreed to and when, and what you write to support. Cookies that are not needed are set only when you allow them.
GSTIN: [GST DETAILS]

${review}

## 2. What it is for

- To deliver your order: the shop and its rider get your name, phone number and address, and nobody else's.
- To send bills and news of your order, by the ways that you have chosen.
- To send offers, only after you have said yes, and only until you say no.
- To keep accounts, as the law of [JURISDICTION] demands.
We never sell or rent your data.

## 3. Payment data

You pay on the pages of a payment provider or in your UPI app. We learn whether it worked, and the number of the payment. Card numbers, UPI PINs and bank passwords never reach us.

## 4. How long we keep it, and deletion

Addresses and choices stay until you delete them. Bills and account books stay for 8 years. To have your data deleted, open /data-deletion or write to [SUPPORT EMAIL].

## 5. Grievance officer

- Officer: [GRIEVANCE CONTACT]
- E-mail: [GRIEVANCE EMAIL]
- Phone: [GRIEVANCE PHONE]
- Address: [REGISTERED ADDRESS]`,
  },
  {
    policyId: "pol_refund_v1",
    policyType: "REFUND_CANCELLATION",
    slug: "refund-policy",
    title: "Refund and Cancellation Policy",
    isRequired: true,
    summary: "Until when an order can be cancelled, what is refunded, and when the money is back.",
    content: `## 1. Cancelling an order

You can cancel an order on [BRAND NAME] free of charge until the shop has accepted it. Once food is being prepared or goods are on their way, the shop decides.

${review}

## 2. When you get your money back

1. Something was missing, wrong or spoilt, and you tell us on the day of delivery.
2. The shop cancelled the order, or never delivered it.
3. You were charged twice for the same order.

## 3. How, and how soon

The money goes back the way it came, within 5 to 7 banking days after the refund is approved. Cash is returned by UPI or at the shop.

For a refund write to [SUPPORT EMAIL] with your order number.`,
  },
  {
    policyId: "pol_payment_v1",
    policyType: "PAYMENT_BILLING",
    slug: "payment-policy",
    title: "Payment and Billing Policy",
    isRequired: true,
    summary: "How you can pay, what is on your bill, and what happens when a payment fails or is taken twice.",
    content: `## 1. Ways to pay

Orders on [BRAND NAME] can be paid by UPI, card, net banking or in cash at delivery, as far as the shop offers it.

${review}

## 2. Taxes and bills

Every bill names the shop that sold, the goods, the GST and the total. The shop's own GSTIN stands on its bill.
GSTIN of the platform: [GST DETAILS]

## 3. Failed and double payments

If money left your account and no order was made, the bank returns it by itself. We compare failed and double payments with the payment provider within 48 to 72 banking hours.`,
  },
  {
    policyId: "pol_delivery_v1",
    policyType: "SHIPPING_DELIVERY",
    slug: "delivery-policy",
    title: "Shipping and Delivery Policy",
    summary: "Where shops deliver, how long it takes, and what is checked at your door.",
    content: `## 1. Where we deliver

Each shop says how far it delivers. The checkout refuses an address outside its area before you pay.

${review}

## 2. How long it takes

The time shown is the shop's estimate. Rain, traffic and rush hours can make it longer; you see each step of the order as the shop reports it.

## 3. At your door

The rider may ask for your order number or the code that you received. Please look at the parcel while the rider is there, and refuse one that has been opened.`,
  },
  {
    policyId: "pol_cookie_v1",
    policyType: "COOKIE_POLICY",
    slug: "cookie-policy",
    title: "Cookie and Tracking Policy",
    summary: "Which cookies are needed, which ones you choose, and how to change your mind.",
    content: `## 1. What we use them for

[BRAND NAME] keeps small notes in your browser. The needed ones hold your cart, your sign-in and your choices. Others remember preferences, count visits or measure advertisements, and are only used when you allow them.

${review}

## 2. Changing your mind

Refusing is as easy as accepting. Open the cookie settings at the foot of the site at any time; what you refuse is stopped at once. You can also delete all notes in your browser.`,
  },
  {
    policyId: "pol_contact_v1",
    policyType: "CONTACT",
    slug: "contact",
    title: "Customer Contact & Support Details",
    summary: "The company behind the service, its address, and when and how support can be reached.",
    content: `## Contact and support

- **Entity:** [LEGAL ENTITY NAME]
- **Brand:** [BRAND NAME]
- **Registered address:** [REGISTERED ADDRESS]
- **Support e-mail:** [SUPPORT EMAIL]
- **Support helpline:** [SUPPORT PHONE]
- **Support hours:** Monday to Saturday, 9 am to 7 pm India Standard Time`,
  },
  {
    policyId: "pol_grievance_v1",
    policyType: "GRIEVANCE",
    slug: "grievance",
    title: "Grievance Redressal Mechanism",
    summary: "Who hears a complaint that support has not settled, and how long it may take.",
    content: `## Grievance redressal

Under the consumer-protection and information-technology rules of [JURISDICTION] you may put a complaint before our grievance officer.

- **Officer:** [GRIEVANCE CONTACT]
- **E-mail:** [GRIEVANCE EMAIL]
- **Telephone:** [GRIEVANCE PHONE]
- **Physical address:** [REGISTERED ADDRESS]

The officer acknowledges every complaint within 48 hours and settles it within 15 days.`,
  },
  {
    policyId: "pol_about_v1",
    policyType: "ABOUT",
    slug: "about",
    title: "About Quenvo & Festiqo",
    summary: "Who runs the brand, and what shops and their customers do with it.",
    content: `## About [BRAND NAME]

[BRAND NAME] is run by [LEGAL ENTITY NAME]. Shops and restaurants use it to bill, keep their books and take orders; their customers find them, order from them, and see what became of the order.

${review}`,
  },
  {
    policyId: "pol_disclaimer_v1",
    policyType: "DISCLAIMER",
    slug: "disclaimer",
    title: "Legal Disclaimer",
    summary: "What the website's information can and cannot promise.",
    content: `## Disclaimer

The contents and services of [WEBSITE] are offered as they are, without a warranty that they are complete or always available. Prices, pictures and opening hours come from the shops. Your rights by law remain untouched.

${review}`,
  },
  {
    policyId: "pol_community_v1",
    policyType: "COMMUNITY_GUIDELINES",
    slug: "community-guidelines",
    title: "Community and Content Guidelines",
    audience: ["PUBLIC", "CUSTOMER", "RESTAURANT_PARTNER", "STAFF"],
    summary: "Respect in reviews and messages, what must not be posted, and how offers are sent.",
    content: `## Being fair to each other

Write about what you have seen and tasted yourself, and treat riders, staff and other customers with respect. Insults, threats, invented reviews, private data of others and anything forbidden by law are removed. Offers and news go only to people who have agreed to get them, and stop when they say so.`,
  },
  {
    policyId: "pol_accessibility_v1",
    policyType: "ACCESSIBILITY",
    slug: "accessibility",
    title: "Accessibility Statement",
    summary: "The standard that the service is held to, for everybody who uses it.",
    content: `## Accessibility

[LEGAL ENTITY NAME] wants everybody to be able to order, read and complain, by keyboard, with a screen reader or on a small phone, and works towards level AA of the Web Content Accessibility Guidelines (WCAG) 2.1. Tell support about anything that stands in your way.`,
  },
  {
    policyId: "pol_data_deletion_v1",
    policyType: "DATA_DELETION",
    slug: "data-deletion",
    title: "Data Deletion and Privacy Rights Policy",
    summary: "How to have your account and data deleted, and what the law makes us keep.",
    content: `## 1. How to ask for deletion

Send the form of the legal centre, file a privacy request in your account, or write to [SUPPORT EMAIL]. A person reads each request, and deletes only once it is clear that it is yours.

${review}

## 2. What has to stay

- Tax invoices, ledgers, settlement logs and audit trails are kept for **at least 8 financial years**, as the law of [JURISDICTION] demands.
- Personal identifiers in all other records are anonymised when the request is completed.`,
  },
  {
    policyId: "pol_rest_agreement_v1",
    policyType: "RESTAURANT_PARTNER_AGREEMENT",
    slug: "partner/restaurant-agreement",
    title: "Restaurant Partner Agreement",
    audience: ["RESTAURANT_PARTNER"],
    isRequired: true,
    summary: "What a restaurant promises: its licence, orders on time, and payouts less the commission.",
    content: `## What a restaurant partner promises

1. **Licence:** it holds a valid food-safety licence and shows its number.
2. **Orders:** it prepares accepted orders within the agreed times.
3. **Payouts:** it is paid what its orders brought, less the agreed platform commission.`,
  },
  {
    policyId: "pol_deliv_terms_v1",
    policyType: "DELIVERY_PARTNER_TERMS",
    slug: "partner/delivery-terms",
    title: "Delivery Partner Terms and Conditions",
    audience: ["DELIVERY_PARTNER"],
    isRequired: true,
    summary: "The standing of delivery partners, and the papers that they need.",
    content: `## Delivery partners

Delivery partners are independent contractors. They hold a valid driving licence and the registration of their vehicle, and show both on request.`,
  },
];

export const INITIAL_LEGAL_POLICIES: readonly LegalPolicy[] = documents.map(
  ({ audience = forEverybody, isRequired = false, ...document }) => ({
    ...document,
    audience,
    isRequired,
    version: "1.0",
    versionNumber: 1,
    status: "PUBLISHED",
    effectiveDate: "2026-01-01",
    publishedAt: "2026-01-01T00:00:00Z",
    createdAt: "2026-01-01T00:00:00Z",
    lastUpdatedAt: "2026-01-01T00:00:00Z",
    createdBy: "system_admin",
    updatedBy: "system_admin",
    jurisdiction: "[JURISDICTION]",
  }),
);
