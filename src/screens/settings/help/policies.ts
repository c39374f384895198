/** What a shopkeeper wants to know of the legal pages, in a few sentences each; the pages themselves say the rest. */

export interface PolicySummary {
  title: string;
  /** The full page. */
  route: string;
  sections: readonly { heading: string; text: string }[];
}

export const HELP_POLICY_SUMMARIES = {
  TERMS: {
    title: "Terms & Conditions",
    route: "/terms",
    sections: [
      {
        heading: "1. Your Shop, Your Responsibility",
        text: "Prices, tax rates and bills are the shop's own. Check the GST settings before the first bill, and keep your PIN and password to yourself.",
      },
      {
        heading: "2. Fair Use",
        text: "One account is for one business and its staff. Messages go only to customers who gave their number to the shop.",
      },
    ],
  },
  PRIVACY: {
    title: "Privacy Policy (DPDP Act 2023 Compliant)",
    route: "/privacy",
    sections: [
      {
        heading: "1. Complete Ownership of Shopkeeper Bills & Khata",
        text: "Every invoice, customer udhaari ledger, vendor hisab and inventory record belongs to your shop. Merchant data is never sold to or shared with lenders or competitors.",
      },
      {
        heading: "2. Local + Cloud Backup & Data Export",
        text: "A restaurant's bills are kept on the server, too. Those of other shops stay on their device until you back them up. You can export your complete ledger at any time as a multi-sheet spreadsheet (.xlsx) or as JSON, or ask for your account to be closed through the support e-mail address.",
      },
    ],
  },
  REFUND: {
    title: "Refund & Cancellation Policy",
    route: "/refund-policy",
    sections: [
      {
        heading: "1. Cancel Any Time",
        text: "A plan ends with the period that is paid for. Your books stay readable, and you can export them before you leave.",
      },
      {
        heading: "2. Refunds",
        text: "Write to the support desk with the payment's number. The full policy says when money comes back, and how long it takes.",
      },
    ],
  },
} as const satisfies Record<string, PolicySummary>;

export type PolicyKey = keyof typeof HELP_POLICY_SUMMARIES;
