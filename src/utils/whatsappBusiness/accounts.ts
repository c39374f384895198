import { nowIso } from "../../shared/clock.ts";
import { append, replaced } from "../../shared/lists.ts";
import { normalizePhoneNumber } from "../../shared/phones.ts";
import { declined } from "../../shared/refused.ts";
import { webhookUrlOf } from "./addresses.ts";
import { keepRecords, numberedId, recordsOf, recordWhatsAppAudit } from "./records.ts";
import type { WhatsAppAccount, WhatsAppActor, WhatsAppProvider } from "./types.ts";
import { storeSecureCredentials } from "./vault.ts";

export interface NewAccount {
  displayName: string;
  phoneNumber: string;
  phoneNumberId: string;
  businessAccountId: string;
  provider?: WhatsAppProvider;
  /** Goes into the vault and stands nowhere else. */
  rawAccessToken?: string;
  branchId?: string | undefined;
  isDefault?: boolean;
}

export type AccountOutcome = { success: true; account: WhatsAppAccount } | { success: false; error: string };

const needed = [
  ["displayName", "Display Name is required."],
  ["phoneNumber", "Phone Number is required."],
  ["phoneNumberId", "Phone Number ID is required."],
  ["businessAccountId", "Business Account ID is required."],
] as const;

export function connectWhatsAppAccount(businessId: string, actor: WhatsAppActor, input: NewAccount): AccountOutcome {
  const missing = needed.find(([field]) => !input[field]?.trim());
  if (missing) return declined(missing[1]);

  const now = nowIso();
  const { branchId, isDefault = true } = input;
  // Of two accounts that are connected in one moment each keeps its own token.
  const accessTokenReference = numberedId(`vault_ref_${businessId}`);
  storeSecureCredentials(accessTokenReference, input.rawAccessToken);
  const account: WhatsAppAccount = {
    whatsappAccountId: numberedId("wa_acc"),
    businessId,
    ...(branchId && { branchId }),
    provider: input.provider ?? "META_CLOUD_API",
    displayName: input.displayName.trim(),
    phoneNumber: normalizePhoneNumber(input.phoneNumber),
    phoneNumberId: input.phoneNumberId.trim(),
    businessAccountId: input.businessAccountId.trim(),
    status: "CONNECTED",
    verificationStatus: "VERIFIED",
    webhookStatus: "ACTIVE",
    qualityRating: "GREEN",
    country: "IN",
    accessTokenReference,
    webhookUrl: webhookUrlOf(businessId),
    isDefault,
    dailyMessageLimit: 1000,
    createdAt: now,
    updatedAt: now,
  };
  const others = recordsOf(businessId).accounts.map((known) =>
    isDefault && known.isDefault && (known.branchId ?? "") === (branchId ?? "")
      ? { ...known, isDefault: false, updatedAt: now }
      : known,
  );
  keepRecords(businessId, { accounts: append(others, [account]) });
  const details = `Connected WhatsApp account "${account.displayName}" (${account.phoneNumber}).`;
  recordWhatsAppAudit(businessId, "WHATSAPP_CONNECTED", details, actor, branchId);
  return { success: true, account: { ...account } };
}

export function updateWhatsAppAccountStatus(
  businessId: string,
  accountId: string,
  status: string,
  actor: WhatsAppActor,
): AccountOutcome {
  const { accounts } = recordsOf(businessId);
  const known = accounts.find(({ whatsappAccountId }) => whatsappAccountId === accountId);
  if (!known) return declined("WhatsApp account not found or unauthorized.");
  const account = { ...known, status, updatedAt: nowIso() };
  keepRecords(businessId, { accounts: replaced(accounts, known, account) });
  recordWhatsAppAudit(
    businessId,
    status === "DISCONNECTED" ? "WHATSAPP_DISCONNECTED" : "WHATSAPP_ACCOUNT_UPDATED",
    `Updated WhatsApp account "${known.displayName}" status from ${known.status} to ${status}.`,
    actor,
    known.branchId,
  );
  return { success: true, account: { ...account } };
}

export const getWhatsAppAccounts = (businessId: string, branchId?: string): WhatsAppAccount[] =>
  recordsOf(businessId)
    .accounts.filter((account) => !branchId || account.branchId === branchId)
    .map((account) => ({ ...account }));

export const getWhatsAppAccountById = (businessId: string, accountId: string): WhatsAppAccount | null =>
  getWhatsAppAccounts(businessId).find(({ whatsappAccountId }) => whatsappAccountId === accountId) ?? null;

/** The branch's own account before the business's, and one that can send before one that cannot. */
export function getDefaultWhatsAppAccount(businessId: string, branchId?: string): WhatsAppAccount | null {
  const accounts = getWhatsAppAccounts(businessId);
  const isReady = ({ status }: WhatsAppAccount) => status === "CONNECTED";
  const ofBranch = branchId ? accounts.filter((account) => account.branchId === branchId) : [];
  return (
    ofBranch.find((account) => account.isDefault && isReady(account)) ??
    ofBranch.find(isReady) ??
    accounts.find((account) => account.isDefault && isReady(account)) ??
    accounts.find(isReady) ??
    accounts[0] ??
    null
  );
}
