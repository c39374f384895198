/** On which devices an employee works. A session that has ended never comes back. */

import { nowIso, nowMs } from "../../shared/clock.ts";
import { newId, randomBase36 } from "../../shared/ids.ts";
import { Refused } from "../../shared/refused.ts";
import { SecurityHardeningEngine } from "../../utils/securityHardeningEngine.ts";
import { directoryOf, logDeed, saveDirectory } from "./directoryBook.ts";
import type { EmployeeProfile, EmployeeSession, StaffActor } from "./types.ts";

/**
 * 86,400,000 milliseconds, counted from login; activity does not prolong it.
 */
export const STAFF_SESSION_MAX_AGE_MS = 24 * 60 * 60 * 1000;
/**
 * 7,200,000 milliseconds, counted from lastActiveAt, which each successful check moves forward
 * unless told not to.
 */
export const STAFF_SESSION_IDLE_TIMEOUT_MS = 2 * 60 * 60 * 1000;

export interface SessionOptions extends Pick<EmployeeSession, "deviceName" | "browser" | "ipAddress" | "location"> {
  /**
   * Absent or 0 means the default of a day. A negative value is used as it is and gives a session
   * that has already expired.
   */
  maxAgeMs?: number;
}

export interface SessionValidationResult {
  isValid: boolean;
  /**
   * SESSION_NOT_FOUND comes without a session; the other reasons carry it.
   */
  reason:
    | "SESSION_NOT_FOUND"
    | "SESSION_INACTIVE"
    | "SESSION_EXPIRED"
    | "SESSION_IDLE_TIMEOUT"
    | "EMPLOYEE_BLOCKED"
    | "VALID";
  session?: EmployeeSession;
  /**
   * Set when the session is valid, and with EMPLOYEE_BLOCKED if the employee still has a record.
   */
  employee?: EmployeeProfile;
}

const employeeOf = (businessId: string, id: string): EmployeeProfile | undefined =>
  directoryOf(businessId).employees.find(({ employeeId }) => employeeId === id);

export function createStaffSession(
  businessId: string,
  employeeId: string,
  userId: string,
  { deviceName, browser, ipAddress, location, maxAgeMs }: SessionOptions,
): EmployeeSession {
  // One reading serves for login, last activity and the employee's own times, and expiresAt is
  // counted from it.
  const at = nowIso();
  const session: EmployeeSession = {
    sessionId: newId(`sess_${businessId}`, 4),
    userId,
    employeeId,
    businessId,
    deviceName,
    browser,
    ipAddress,
    location,
    loginAt: at,
    lastActiveAt: at,
    isActive: true,
    expiresAt: new Date(Date.parse(at) + (maxAgeMs || STAFF_SESSION_MAX_AGE_MS)).toISOString(),
    tokenHash: `tok_${randomBase36(8)}`,
  };
  // The stored object itself is returned, so a change made to it by the caller changes the
  // directory.
  directoryOf(businessId).sessions.push(session);
  const employee = employeeOf(businessId, employeeId);
  if (employee) Object.assign(employee, { lastLoginAt: at, lastActiveAt: at });
  saveDirectory(businessId);
  return session;
}

/** Takes a session's id or its token. */
export function validateStaffSession(
  businessId: string,
  sessionIdOrToken: string,
  options: { expectedTokenHash?: string; idleTimeoutMs?: number; touchActive?: boolean } = {},
): SessionValidationResult {
  // With touchActive false the check does not count as activity, so the idle time runs on.
  const { expectedTokenHash, idleTimeoutMs, touchActive = true } = options;
  const session = directoryOf(businessId).sessions.find(
    ({ sessionId, tokenHash }) => sessionId === sessionIdOrToken || tokenHash === sessionIdOrToken,
  );
  const isOther =
    expectedTokenHash &&
    session?.tokenHash &&
    !SecurityHardeningEngine.timingSafeEqual(session.tokenHash, expectedTokenHash);
  // A token hash other than the expected one gets the same answer as an unknown id, and the
  // session is left running.
  if (!session || isOther) return { isValid: false, reason: "SESSION_NOT_FOUND" };
  // Comes before the time checks, so a session that ended earlier keeps its first revokedAt.
  if (!session.isActive) return { isValid: false, reason: "SESSION_INACTIVE", session };

  // A failed check also writes: it closes the session and saves, so the next check answers
  // SESSION_INACTIVE.
  const end = (reason: SessionValidationResult["reason"], employee?: EmployeeProfile): SessionValidationResult => {
    endSession(session, nowIso());
    saveDirectory(businessId);
    return { isValid: false, reason, session, ...(employee && { employee }) };
  };
  // The moment of expiry itself already counts as expired.
  if (Date.parse(session.expiresAt) <= nowMs()) return end("SESSION_EXPIRED");
  const idleMs = nowMs() - Date.parse(session.lastActiveAt);
  // Exactly two hours of idleness still pass; one millisecond more does not. An idleTimeoutMs of 0
  // means the default.
  if (idleMs > (idleTimeoutMs || STAFF_SESSION_IDLE_TIMEOUT_MS)) return end("SESSION_IDLE_TIMEOUT");
  const employee = employeeOf(businessId, session.employeeId);
  // A missing employee has no status and so is blocked as well.
  if (employee?.status !== "ACTIVE") return end("EMPLOYEE_BLOCKED", employee);

  if (touchActive) {
    // Reached only after all checks have passed, so a refused session is never prolonged.
    session.lastActiveAt = nowIso();
    saveDirectory(businessId);
  }
  return { isValid: true, reason: "VALID", session, employee };
}

/**
 * Changes the session in place and leaves saving to the caller. revokedBy is set only when a
 * person ended it, not when time did.
 */
function endSession(session: EmployeeSession, at: string, by?: StaffActor): void {
  Object.assign(session, { isActive: false, revokedAt: at, ...(by && { revokedBy: by.id }) });
}

const findSession = (businessId: string, id: string): EmployeeSession | undefined =>
  directoryOf(businessId).sessions.find(({ sessionId }) => sessionId === id);

/** A new session in place of the old one, so that a stolen id is worth nothing any more. */
export function rotateStaffSession(businessId: string, sessionId: string, actor: StaffActor): EmployeeSession {
  const old = findSession(businessId, sessionId);
  if (!old) throw new Refused("NOT_FOUND", `Session '${sessionId}' not found.`);
  endSession(old, nowIso(), actor);
  const { employeeId, userId, deviceName, browser, ipAddress, location } = old;
  // No maxAgeMs is passed, so the new session gets a full default day from now, with a new id and
  // token.
  const session = createStaffSession(businessId, employeeId, userId, { deviceName, browser, ipAddress, location });
  logDeed(businessId, actor, {
    eventType: "SESSION_REVOKED",
    targetEmployeeId: employeeId,
    details: `Rotated session from '${sessionId}' to new session '${session.sessionId}' (Session fixation defense)`,
  });
  return session;
}

export function revokeStaffSession(businessId: string, sessionId: string, actor: StaffActor): boolean {
  const session = findSession(businessId, sessionId);
  if (!session) return false;
  endSession(session, nowIso(), actor);
  logDeed(businessId, actor, {
    eventType: "SESSION_REVOKED",
    targetEmployeeId: session.employeeId,
    details: `Revoked active session '${sessionId}' on ${session.deviceName} (${session.browser})`,
  });
  return true;
}

export function revokeAllEmployeeSessions(businessId: string, employeeId: string, actor: StaffActor): number {
  // Sessions that have already ended are left out, so their times stay and the count covers only
  // those ended now.
  const active = getStaffSessions(businessId, employeeId).filter(({ isActive }) => isActive);
  const at = nowIso();
  for (const session of active) endSession(session, at, actor);
  if (active.length > 0) {
    logDeed(businessId, actor, {
      eventType: "SESSION_REVOKED",
      targetEmployeeId: employeeId,
      details: `Revoked all ${active.length} active sessions for employee ${employeeId}`,
    });
  }
  return active.length;
}

/**
 * Without an employeeId it returns the sessions of the whole business, ended ones included.
 */
export const getStaffSessions = (businessId: string, employeeId?: string): EmployeeSession[] =>
  directoryOf(businessId).sessions.filter((session) => !employeeId || session.employeeId === employeeId);

export function expireStaleStaffSessions(businessId: string): number {
  // Goes by age alone; idleness is judged in validateStaffSession.
  const stale = getStaffSessions(businessId).filter(
    ({ isActive, expiresAt }) => isActive && Date.parse(expiresAt) <= nowMs(),
  );
  const at = nowIso();
  for (const session of stale) endSession(session, at);
  // Nothing is written when no session was stale.
  if (stale.length > 0) saveDirectory(businessId);
  return stale.length;
}
