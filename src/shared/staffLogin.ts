/**
 * A staff login without an e-mail address or mobile number gets an address under this domain.
 * Nothing is ever mailed there: ".local" reaches no mail server. Screens show only what stands before the "@".
 */
export const STAFF_LOGIN_EMAIL_DOMAIN = "staff.quenvo.local";

/** "Chotu Bhai" signs in as "chotubhai", however it is typed; "" when nothing of it can stand in an address. */
export function staffLoginEmail(loginId: string): string {
  const name = loginId.toLowerCase().replace(/[^a-z0-9._-]/g, "");
  return name && `${name}@${STAFF_LOGIN_EMAIL_DOMAIN}`;
}
