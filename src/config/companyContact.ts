/** Whom a shop calls for help. The numbers and addresses are set when the page is built; what is not set is not shown. */
import { last10, whatsAppChatLink } from "../shared/phones.ts";
import { legalNameOr } from "./legalEntity.ts";

export interface CompanyContact {
  /** Who made the program. */
  companyName: string;
  /** Who answers for it. */
  legalName: string;
  address: string;
  primaryEmail: string;
  secondaryEmail: string;
  primaryPhoneDisplay: string;
  primaryPhoneDigits: string;
  primaryTelHref: string;
  secondaryPhoneDisplay: string;
  secondaryPhoneDigits: string;
  secondaryTelHref: string;
}

const env: Partial<Record<string, string>> = import.meta.env ?? {};

const companyName = env.VITE_COMPANY_NAME || "Vornaxa Solutions";

export const COMPANY_CONTACT: CompanyContact = {
  companyName,
  legalName: legalNameOr(companyName),
  address: env.VITE_COMPANY_ADDRESS ?? "",
  primaryEmail: env.VITE_SUPPORT_EMAIL ?? "",
  secondaryEmail: env.VITE_SUPPORT_EMAIL_2 ?? "",
  ...phone("primary", env.VITE_SUPPORT_PHONE),
  ...phone("secondary", env.VITE_SUPPORT_PHONE_2),
};

/** A chat with the support desk, its first sentence already typed. */
export const buildSupportWhatsAppLink = (phoneDigits: string): string =>
  whatsAppChatLink(phoneDigits, "Hi Vornaxa, I need support with Quenvo POS.");

type PhoneFields<Which extends "primary" | "secondary"> = Pick<
  CompanyContact,
  `${Which}PhoneDisplay` | `${Which}PhoneDigits` | `${Which}TelHref`
>;

function phone<Which extends "primary" | "secondary">(which: Which, setting = ""): PhoneFields<Which> {
  const ten = last10(setting);
  return {
    [`${which}PhoneDisplay`]: ten && `+91 ${ten}`,
    [`${which}PhoneDigits`]: ten && `91${ten}`,
    [`${which}TelHref`]: ten && `tel:+91${ten}`,
  } as PhoneFields<Which>;
}
