/** Who acts on legal records and on customers' own data, and how both say no. */
import { Refused } from "../../shared/refused.ts";

export interface TrustActor {
  id: string;
  name: string;
  /** Upper-case role code, such as "CUSTOMER" or "SUPPORT_AGENT". */
  role: string;
}

/** Guests and customers act on what is theirs; every other role is staff and acts for anybody. */
export const isCustomerSide = ({ role }: Pick<TrustActor, "role">): boolean => role === "CUSTOMER" || role === "GUEST";

export const isAdministrator = ({ role }: TrustActor): boolean => role === "SUPER_ADMIN" || role === "CLIENT_ADMIN";

/** Ends the operation. People read the code too: it stands before the sentence. */
export function refuse(code: string, sentence: string): never {
  throw new Refused(code, `${code}: ${sentence}`);
}

/** For what was left out of a form; its sentence stands alone. */
export function assertGiven(isGiven: unknown, sentence: string): asserts isGiven {
  if (!isGiven) throw new Refused("INVALID_INPUT", sentence);
}

/** A customer sees and changes only his own records. */
export function assertOwnRecord(actor: TrustActor, customerId: string, sentence: string): void {
  if (isCustomerSide(actor) && actor.id !== customerId) refuse("UNAUTHORIZED_IDOR", sentence);
}

export function assertStaff(actor: TrustActor, sentence: string): void {
  if (isCustomerSide(actor)) refuse("UNAUTHORIZED_RBAC", sentence);
}
