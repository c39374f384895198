import { useCallback, useEffect, useMemo, useRef } from "react";
import {
  type PayrollStaffProfile,
  type SalaryPayment,
  STAFF_PAYROLL_UPDATED_EVENT,
  StaffPayrollEngine,
} from "../../../engines/staff/staffPayrollEngine.ts";
import { isWhatsAppNumber, phoneDigits, whatsAppChatLink } from "../../../shared/phones.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import type { Toasts } from "../../../ui/kit/hooks/useToast.ts";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { useSavedToasts } from "../../../ui/page/useSavedToast.ts";
import { originForPhones } from "../../../ui/tables/qrOrderAddress.ts";
import { usePhoneAddress } from "../../../ui/tables/usePhoneAddress.ts";
import { callServer } from "../../../utils/callServer.ts";
import {
  CounterStaffEngine,
  STAFF_SESSION_UPDATED_EVENT,
  type StaffAccountRecord,
} from "../../../utils/counterStaffEngine/index.ts";
import { buildStaffLoginShare, findLinkedStaffLogin, type StaffLoginShare } from "../loginShare.ts";
import { isWorking, salarySlipText } from "./payrollRules.ts";

/** Another device's marks may be a minute old; asking with every tap on another day would help nobody. */
const freshForMs = 60_000;

export interface Payroll {
  businessId: string;
  businessName: string;
  staffList: readonly PayrollStaffProfile[];
  say: Toasts;
  loginOf(profile: PayrollStaffProfile): ReturnType<typeof findLinkedStaffLogin>;
  shareOf(profile: PayrollStaffProfile, typedLoginId?: string, made?: StaffAccountRecord): StaffLoginShare;
  /** Leaves, or comes back; his login goes with him, and the message says when it did not. */
  toggleActive(profile: PayrollStaffProfile): Promise<void>;
  /** Over the shop's WhatsApp, else by a chat that opens with the text. Answers what became of it. */
  sendSlip(payment: SalaryPayment): Promise<string>;
}

/** The register and the logins of a shop as they stand, and what several parts of the screen do with them. */
export function usePayroll(businessId: string, businessName: string, shown: string) {
  const say = useSavedToasts(4000, "payroll");
  const register = useStore(() => StaffPayrollEngine.getState(businessId), STAFF_PAYROLL_UPDATED_EVENT);
  const sync = useStore(() => StaffPayrollEngine.getSyncStatus(businessId), STAFF_PAYROLL_UPDATED_EVENT);
  const logins = useStore(() => CounterStaffEngine.getCachedVerifiedStaff(businessId), STAFF_SESSION_UPDATED_EVENT);
  useFreshCopies(businessId, shown);

  const { staffList } = register;
  const origin = originForPhones(usePhoneAddress().publicOrigin);
  const payroll = useMemo((): Payroll => {
    const loginOf = (profile: PayrollStaffProfile) => findLinkedStaffLogin(profile, logins, staffList);
    return {
      businessId,
      businessName,
      staffList,
      say,
      loginOf,
      shareOf: (profile, loginId, made) => {
        const login = made ?? loginOf(profile)?.login;
        const isCoAdmin = login?.roleCode === "CO_ADMIN" || profile.roleType === "CO_ADMIN";
        const email = login?.email || profile.email;
        const phone = profile.phone || login?.phoneNumber;
        return buildStaffLoginShare(
          { name: profile.name, loginId, email, phone, isCoAdmin, businessId, businessName, origin },
          "PAYROLL",
        );
      },
      toggleActive: (profile) => toggleActive(businessId, profile, loginOf(profile), say),
      sendSlip: (payment) => sendSlip(businessId, businessName, payment, staffList),
    };
  }, [businessId, businessName, origin, staffList, logins, say]);
  return { payroll, register, sync };
}

function useFreshCopies(businessId: string, shown: string): void {
  const last = useRef({ businessId: "", at: 0 });
  const refresh = useCallback(() => {
    const now = Date.now();
    if (last.current.businessId === businessId && now - last.current.at < freshForMs) return;
    last.current = { businessId, at: now };
    // Both leave the last copy in place when the server cannot be asked.
    void CounterStaffEngine.fetchVerifiedStaff(businessId).catch(() => undefined);
    void StaffPayrollEngine.hydrateFromServer(businessId).catch(() => undefined);
  }, [businessId]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a look at other days is a reason to ask again
  useEffect(refresh, [refresh, shown]);
}

async function toggleActive(
  businessId: string,
  profile: PayrollStaffProfile,
  linked: ReturnType<typeof findLinkedStaffLogin>,
  say: Toasts,
): Promise<void> {
  // The second tap would undo the first.
  restSpot();
  const { id, name } = profile;
  const isLeaving = isWorking(profile);
  const done = isLeaving
    ? `${name} deactivated (past attendance & salary history preserved). Use "Rejoin" anytime.`
    : `${name} rejoined with full historical attendance & ledger restored!`;
  if (isLeaving) StaffPayrollEngine.deactivateStaffMember(businessId, id);
  else StaffPayrollEngine.rejoinStaffMember(businessId, id);

  const login = linked?.login;
  const status = isLeaving ? "SUSPENDED" : "ACTIVE";
  if (!login || login.status === status) return say.success(done);
  const still = isLeaving ? "the login is still active" : "the login is still suspended";
  if (linked.isByNameOnly) {
    say.warning(`${done} A login with the same name exists and ${still}: check it under Logins.`);
    return;
  }
  try {
    await CounterStaffEngine.updateVerifiedStaff(businessId, login.id, { status });
    say.success(done);
  } catch (error) {
    say.warning(`${done} But ${still}: ${sentenceOf(error)}`);
  }
}

async function sendSlip(
  businessId: string,
  businessName: string,
  payment: SalaryPayment,
  staffList: readonly PayrollStaffProfile[],
): Promise<string> {
  const phone = payment.staffPhone || staffList.find(({ id }) => id === payment.staffId)?.phone || "";
  const message = salarySlipText(payment, businessName);
  const canReceive = isWhatsAppNumber(phone);
  if (canReceive) {
    const body = { phone: phoneDigits(phone), message };
    const answer = await callServer<{ sent: boolean }>("/api/tenants/whatsapp/send-message", { businessId, body });
    if (answer.success && answer.sent) return `✓ Salary slip sent via Shop WhatsApp to ${payment.staffName}`;
  }
  window.open(whatsAppChatLink(phone, message), "_blank", "noopener");
  return canReceive ? "Opened WhatsApp web link." : "Add staff mobile number for direct WhatsApp.";
}
