/** What a member of the shop may see of its books and change in them, whatever the page in his hand sends. */
import { findById, listOf } from "../../utils/restaurantOmniEngine/merge/records.ts";
import type {
  MirroredBook,
  MirroredPayment,
  RestaurantBill,
  RestaurantMeta,
  RestaurantOmniState,
} from "../../utils/restaurantOmniEngine/types.ts";
import type { TenantContext } from "../http/route.ts";

type Changes = Partial<RestaurantOmniState>;

const isStaff = ({ userRole }: TenantContext): boolean => userRole.toUpperCase().startsWith("STAFF_");

/** Who may read everybody's pay and phone number. */
export const seesPayroll = (member: TenantContext): boolean =>
  !isStaff(member) || /MANAGER/i.test(member.userRole) || member.allowedModules.includes("REPORTS_CLOSING");

/** The drawer needs the payments of salaries, not whose they are. */
export function visibleTo(member: TenantContext, state: Changes): Changes {
  if (!state.staffPayrollState || seesPayroll(member)) return state;
  const payments = listOf<MirroredPayment>(state.staffPayrollState.payments).map(
    ({ id, amount, mode, paymentDate, createdAt }) => ({ id, amount, mode, paymentDate, createdAt }),
  );
  return { ...state, staffPayrollState: { payments } };
}

const adminsOwn = new Set<string>([
  "requireAdminApprovalForStaffBills",
  "adminSecurityPinHash",
  "adminSecurityPinLength",
  "adminSecurityPinUpdatedAt",
  "adminSecurityPinUpdatedBy",
]);

export interface Permitted {
  changes: Changes;
  /** What was not taken as it came; the sender has to hear how it stands. */
  refused: string[];
}

/** Staff approve no bills, set no PIN and switch no rule, also not through a push. */
export function permittedFor(member: TenantContext, stored: RestaurantOmniState | undefined, sent: Changes): Permitted {
  if (!isStaff(member)) return { changes: sent, refused: [] };
  const changes: Changes = { ...sent };
  const refused: string[] = [];

  if (sent.restaurantMeta) {
    const fields = Object.entries(sent.restaurantMeta).filter(([field]) => !adminsOwn.has(field));
    changes.restaurantMeta = Object.fromEntries(fields) as RestaurantMeta;
    for (const field of Object.keys(sent.restaurantMeta)) {
      if (adminsOwn.has(field)) refused.push(`restaurantMeta/${field}`);
    }
  }
  if (sent.bills) {
    const needsApproval = !!stored?.restaurantMeta?.requireAdminApprovalForStaffBills;
    changes.bills = listOf<RestaurantBill>(sent.bills).map((bill) => {
      const permitted = permittedBill(bill, findById(stored?.bills, String(bill?.id)), needsApproval);
      if (permitted !== bill) refused.push(`bills/${bill.id}`);
      return permitted;
    });
  }
  if (sent.staffPayrollState && !seesPayroll(member)) {
    changes.staffPayrollState = newPaymentsOf(sent.staffPayrollState, stored?.staffPayrollState);
  }
  return { changes, refused };
}

function permittedBill(
  bill: RestaurantBill,
  there: RestaurantBill | undefined,
  needsApproval: boolean,
): RestaurantBill {
  const status = bill.approvalStatus ?? "APPROVED";
  if (!there) {
    if (!needsApproval || status !== "APPROVED") return bill;
    const { approvedBy: _, approvedAt: __, ...pending } = bill;
    return { ...pending, approvalStatus: "PENDING_APPROVAL", udhaarApplied: false };
  }
  const storedStatus = there.approvalStatus ?? "APPROVED";
  if (status === storedStatus || status === "REJECTED") return bill;
  const { approvalStatus, approvedBy, approvedAt, rejectedReason, udhaarApplied } = there;
  return { ...bill, approvalStatus, approvedBy, approvedAt, rejectedReason, udhaarApplied };
}

/** He sees payments without names; what he sends of known ones would take the names away. */
function newPaymentsOf(sent: MirroredBook, stored: MirroredBook | undefined): MirroredBook {
  const payments = listOf<MirroredPayment>(sent.payments);
  return { payments: payments.filter((payment) => !findById(stored?.payments, payment.id)) };
}

/** Whether two members get the same answer; part of the answer's tag. */
export const viewOf = (member: TenantContext): string => (seesPayroll(member) ? "full" : "staff");
