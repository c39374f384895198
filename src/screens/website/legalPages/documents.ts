/** What merchants are told by law about the software. Says what the program does, and not what it might. */

export interface LegalDocument {
  title: string;
  subtitle: string;
  /** As it is shown. */
  effectiveDate: string;
  sections: readonly { heading: string; body: readonly string[] }[];
}

export type LegalPath = "/terms" | "/privacy" | "/refund-policy";

export const LEGAL_REGISTRY_NAV_LINKS: readonly { path: LegalPath; label: string; mobileLabel: string }[] = [
  { path: "/terms", label: "Terms & Conditions", mobileLabel: "Terms" },
  { path: "/privacy", label: "Privacy Policy", mobileLabel: "Privacy" },
  { path: "/refund-policy", label: "Refund Policy", mobileLabel: "Refund Policy" },
];

export const LEGAL_REGISTRY_DOCUMENTS: Readonly<Record<LegalPath, LegalDocument>> = {
  "/terms": {
    title: "Terms & Conditions",
    subtitle: "For the users of Quenvo, the billing, accounting and POS suite for many industries",
    effectiveDate: "Effective: November 2026",
    sections: [
      {
        heading: "01. What is not allowed, and whose software it is",
        body: [
          "Quenvo belongs to its operator. You get the right to use it in your shop; the software itself, its name and its design stay ours. Your bills, khatas and lists stay yours.",
          "Do not take the software apart, rebuild it from its program files or copy its code by hand or by machine, in whole or in part, and let nobody else do so through your account.",
        ],
      },
      {
        heading: "02. Which law applies, and which court decides",
        body: [
          "The laws of India apply, among them the Information Technology Act, 2000.",
          "Only the competent courts at the operator's registered seat decide a dispute. Please call or write first: most things can be settled on the phone.",
        ],
      },
    ],
  },
  "/privacy": {
    title: "Privacy Policy",
    subtitle: "How merchants' data is protected, and what the device lock can and cannot do",
    effectiveDate: "Updated: November 2026",
    sections: [
      {
        heading: "01. Your records stay yours",
        body: [
          "GST and non-GST invoices, customers' udhaar khata balances, supplier payables, daily cash day books and margin reports remain the property of the merchant who wrote them.",
          "A counter keeps them on its own device. What reaches our server, such as a restaurant's shared books, is kept apart from every other merchant's. We never sell, rent or show customer lists, prices or khata ledgers to competitors, credit brokers or advertisers.",
        ],
      },
      {
        heading: "02. What the EMI device lock does",
        body: [
          "The lock only restricts the screen of a financed device while a payment is overdue, and shows reminders to pay.",
          "It never reads, copies or uploads the customer's photos, contacts, call recordings, SMS messages or continuous location.",
        ],
      },
      {
        heading: "03. What we collect, how it is kept, and for how long",
        body: [
          "We collect only what a registration needs: shop name, owner name, phone number, e-mail address, city and industry. It is used for cloud backup and for sending invoices over WhatsApp. Passwords are kept only in a form that nobody can read back.",
          "You may ask our data protection officer, from “Help & Support” in your shop, for an export of your data, or for the deletion of your account once the law no longer requires the accounts to be kept.",
        ],
      },
    ],
  },
  "/refund-policy": {
    title: "Refund Policy",
    subtitle: "When a payment comes back to you",
    effectiveDate: "Updated: November 2026",
    sections: [
      {
        heading: "01. Paid twice by mistake",
        body: [
          "If the same payment reached us twice, such as a double UPI debit, send us the bank's transaction reference (UTR) of both.",
          "Once we find both with the bank, the second one goes back to the account it came from within 5 to 7 business days.",
        ],
      },
    ],
  },
};
