/** What a person is sent about his login: where it is, the shop's code, his id. Never a password. */
import { nameKey, phoneKey, whatsAppChatLink } from "../../shared/phones.ts";
import { STAFF_LOGIN_EMAIL_DOMAIN } from "../../shared/staffLogin.ts";
import { getCachedAuthSession } from "../../utils/apiBase.ts";
import type { StaffAccountRecord } from "../../utils/counterStaffEngine/index.ts";
import type { PayrollStaffProfile } from "../../utils/payroll/index.ts";

export interface StaffLoginShare {
  name: string;
  loginId: string;
  shopCode: string;
  portalUrl: string;
  message: string;
  waUrl: string;
}

interface SharedLogin {
  name: string;
  /** As typed when it was made. */
  loginId?: string | undefined;
  email?: string | null | undefined;
  phone?: string | null | undefined;
  /** He signs in where the owner does. */
  isCoAdmin?: boolean;
  businessId: string;
  businessName: string;
  /** Where phones open the shop. */
  origin: string;
}

const passwordLine = "🔑 *Password / PIN:* Admin dwara set Password/PIN use karein";

/** `lastLines` tells what the login is good for; the payroll names attendance and accounts. */
export function buildStaffLoginShare(login: SharedLogin, lastLines: "PAYROLL" | "WORKSPACE"): StaffLoginShare {
  const { name, businessId, businessName, isCoAdmin = false, origin } = login;
  const { tenant } = getCachedAuthSession() ?? {};
  const loginId = login.loginId?.trim() || withoutOwnDomain(login.email) || login.phone?.trim() || name;
  const shopCode = (tenant?.phone || tenant?.slug || businessId).trim();
  const portalUrl = `${origin}${isCoAdmin ? "/app" : "/staff-login"}`;
  const [password, last] =
    lastLines === "WORKSPACE"
      ? [passwordLine, "Is link par click karke aap apna staff workspace khol sakte hain."]
      : [
          `${passwordLine} (ya Mobile OTP se login karein)`,
          isCoAdmin
            ? "Aap apni *Partner Admin ID* se same live shop ke Bills, KOTs, Tables, Galla Cash, Kharcha aur Reports manage kar sakte hain — aur har entry aapke naam se audit hogi."
            : "Is link par click karke aap apni *Meri Haziri (Attendance)*, *Advance/Kharcha Hisab* aur approved duty screens mobile par khol sakte hain.",
        ];
  const message = [
    `Namaste ${name}! 🙏`,
    `*${businessName}* par aapka *Quenvo ${isCoAdmin ? "Co-Admin (Partner Admin)" : "Staff Login"}* ready hai.`,
    "",
    "🔗 *Direct Login Link:*",
    portalUrl,
    "",
    `🏪 *Shop Code / Owner Mobile:* ${shopCode}`,
    `👤 *${isCoAdmin ? "Co-Admin" : "Staff"} Username / Login ID:* ${loginId}`,
    password,
    "",
    last,
  ].join("\n");
  return { name, loginId, shopCode, portalUrl, message, waUrl: whatsAppChatLink(login.phone, message) };
}

/** Who has no address of his own signs in with the name before the "@". */
function withoutOwnDomain(email: string | null | undefined): string {
  const address = email?.trim() ?? "";
  const domain = `@${STAFF_LOGIN_EMAIL_DOMAIN}`;
  return address.endsWith(domain) ? address.slice(0, -domain.length) : address;
}

/**
 * The login of somebody on the payroll: the one it is linked to, else the only free one with his mobile or e-mail.
 * An equal name is shown as a hint and never enough to change a login: there may be two of them.
 */
export function findLinkedStaffLogin(
  profile: PayrollStaffProfile,
  logins: readonly StaffAccountRecord[],
  staffList: readonly PayrollStaffProfile[],
): { login: StaffAccountRecord; isByNameOnly: boolean } | undefined {
  const linked = logins.find(({ id }) => id === profile.linkedStaffAccountId);
  if (linked) return { login: linked, isByNameOnly: false };
  if (profile.linkedStaffAccountId) return undefined;
  const free = logins.filter(({ id }) => !staffList.some(({ linkedStaffAccountId }) => linkedStaffAccountId === id));
  const onlyOne = (key: string, keyOf: (login: StaffAccountRecord) => string) => {
    const fitting = key ? free.filter((login) => keyOf(login) === key) : [];
    return fitting.length === 1 ? fitting[0] : undefined;
  };
  const sure =
    onlyOne(phoneKey(profile.phone), ({ phoneNumber }) => phoneKey(phoneNumber)) ??
    onlyOne(nameKey(profile.email), ({ email }) => nameKey(email));
  if (sure) return { login: sure, isByNameOnly: false };
  const guess = onlyOne(nameKey(profile.name), ({ name }) => nameKey(name));
  return guess && { login: guess, isByNameOnly: true };
}
