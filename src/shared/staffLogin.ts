/**
 * A staff login without an e-mail address or mobile number gets an address under this domain.
 * Nothing is ever mailed there: ".local" reaches no mail server. Screens show only what stands before the "@".
 */
export const STAFF_LOGIN_EMAIL_DOMAIN = "staff.quenvo.local";
