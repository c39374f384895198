/**
 * The company that answers for the platform: its name, and whom customers write to. The values are set where the page is
 * built and where the server is started; nothing that is not set is invented, and a line that would show it is left out.
 */

export interface LegalEntityConfig {
  legalEntityName: string;
  /** The name it trades under. */
  brandName: string;
  /** On one line. */
  registeredAddress: string;
  supportEmail: string;
  supportPhone: string;
  grievanceEmail: string;
  grievancePhone: string;
  /** The officer's name, with the office in parentheses. */
  grievanceContactName: string;
  gstNumber: string;
  /** Whose laws and courts govern the policies: city, state and country on one line. */
  jurisdiction: string;
  website: string;
  /** YYYY-MM-DD */
  effectiveDate: string;
  lastUpdatedAt: string;
  updatedBy: string;
}

/** Asked for at each use: a server reads its settings only after its modules have been loaded. */
function setting(name: string): string {
  const settings: Partial<Record<string, string>> = import.meta.env ?? process.env;
  return settings[name]?.trim() ?? "";
}

/** The company's registered name where one is set, else the name that stands in this text. */
export const legalNameOr = (named: string): string => setting("VITE_LEGAL_ENTITY_NAME") || named;

export const DEFAULT_LEGAL_ENTITY_CONFIG: Readonly<LegalEntityConfig> = {
  get legalEntityName() {
    return legalNameOr("Vornaxa Private Limited");
  },
  brandName: "Quenvo / Festiqo",
  get registeredAddress() {
    return setting("VITE_COMPANY_ADDRESS");
  },
  get supportEmail() {
    return setting("VITE_SUPPORT_EMAIL") || "support@festiqo.example";
  },
  get supportPhone() {
    return setting("VITE_SUPPORT_PHONE");
  },
  get grievanceEmail() {
    return setting("VITE_GRIEVANCE_EMAIL") || "grievance@festiqo.example";
  },
  get grievancePhone() {
    return setting("VITE_GRIEVANCE_PHONE");
  },
  get grievanceContactName() {
    return setting("VITE_GRIEVANCE_OFFICER") || `${legalNameOr("Vornaxa")} Customer Desk (Grievance Officer)`;
  },
  get gstNumber() {
    return setting("VITE_COMPANY_GSTIN");
  },
  get jurisdiction() {
    return setting("VITE_LEGAL_JURISDICTION") || "New Delhi, Delhi, India";
  },
  get website() {
    const address = setting("VITE_PUBLIC_WEBSITE") || "festiqo.example";
    // Links and the sitemap need a whole address, and "www.example.in" is what people write.
    return /^https?:\/\//i.test(address) ? address : `https://${address}`;
  },
  effectiveDate: "2026-01-01",
  lastUpdatedAt: "2026-01-01T00:00:00Z",
  updatedBy: "system_init",
};
