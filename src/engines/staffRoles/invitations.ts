/** Who was asked to join. An invitation is a record: nothing is sent, and nobody is hired by it. */

import { nowIso } from "../../shared/clock.ts";
import { Refused } from "../../shared/refused.ts";
import { directoryOf, logDeed, momentId } from "./directoryBook.ts";
import type { StaffActor, StaffInvitation } from "./types.ts";

/**
 * Seven days, which is 604,800,000 milliseconds, the unit in which Date.parse counts.
 */
const lastsMs = 7 * 24 * 60 * 60 * 1000;

/**
 * The caller gives only these fields; id, status, inviter and both dates are set by
 * inviteStaffMember.
 */
export type NewInvitation = Pick<StaffInvitation, "fullName" | "email" | "roleIds"> &
  Partial<Pick<StaffInvitation, "phone" | "departmentId" | "branchId" | "counterId">>;

export function inviteStaffMember(businessId: string, input: NewInvitation, actor: StaffActor): StaffInvitation {
  const { invitations } = directoryOf(businessId);
  const email = input.email.trim().toLowerCase();
  // Only a pending invitation blocks the address; once it is cancelled, the same person can be
  // invited again.
  if (invitations.some((invitation) => invitation.status === "PENDING" && invitation.email === email)) {
    throw new Refused("ALREADY_EXISTS", `A pending invitation already exists for ${input.email}`);
  }
  const { phone, departmentId, branchId, counterId } = input;
  const taken = invitations.map(({ invitationId }) => invitationId);
  // Read once, so that expiresAt lies exactly seven days after invitedAt: 1 March 10:00 UTC gives
  // 8 March 10:00 UTC.
  const invitedAt = nowIso();
  const invitation: StaffInvitation = {
    invitationId: momentId(`inv_${businessId}`, taken),
    businessId,
    email,
    phone,
    fullName: input.fullName.trim(),
    roleIds: [...input.roleIds],
    departmentId,
    branchId,
    counterId,
    status: "PENDING",
    invitedBy: actor.id,
    invitedAt,
    expiresAt: new Date(Date.parse(invitedAt) + lastsMs).toISOString(),
  };
  // The stored object is also the one returned, while roleIds was copied from the input.
  invitations.push(invitation);
  logDeed(businessId, actor, {
    eventType: "INVITATION_SENT",
    details: `Sent staff invitation to ${email} (${invitation.fullName}) with roles: ${input.roleIds.join(", ")}`,
  });
  return invitation;
}

/**
 * The array is a copy, but its invitations are the directory's own objects.
 */
export const getInvitations = (businessId: string): StaffInvitation[] => [...directoryOf(businessId).invitations];

export function cancelInvitation(businessId: string, invitationId: string, actor: StaffActor): boolean {
  const invitation = directoryOf(businessId).invitations.find((known) => known.invitationId === invitationId);
  if (!invitation) return false;
  // The record stays in the list and only its status changes; an unknown id returned false above,
  // with nothing logged.
  invitation.status = "CANCELLED";
  const details = `Cancelled pending invitation for ${invitation.email}`;
  logDeed(businessId, actor, { eventType: "INVITATION_CANCELLED", details });
  return true;
}
