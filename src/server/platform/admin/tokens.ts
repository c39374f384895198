/** Signed proofs of having entered the console. They live twelve hours and stand in no database. */
import { createHmac } from "node:crypto";
import { nowMs } from "../../../shared/clock.ts";
import { refuse } from "../../http/route.ts";
import { settings } from "../../settings.ts";
import { isSameSecret } from "./passwords.ts";
import { isAuthorizedEmail } from "./security.ts";

const prefix = "zra_";
const lifeMs = 12 * 60 * 60 * 1000;

const signingKey = (): string => settings.masterSecret || settings.otpSecret;
const sign = (payload: string): string => createHmac("sha256", signingKey()).update(payload).digest("base64url");

/** Without a key anybody could sign. */
export function issueSuperAdminToken(email: string): string {
  if (!signingKey()) {
    const message = "The console is not set up on this server. Set VORNAXA_MASTER_SECRET.";
    refuse(503, "ADMIN_UNAVAILABLE", message);
  }
  const payload = Buffer.from(JSON.stringify({ email: email.toLowerCase(), exp: nowMs() + lifeMs })).toString(
    "base64url",
  );
  return `${prefix}${payload}.${sign(payload)}`;
}

export function verifySuperAdminToken(token: string): boolean {
  if (!signingKey() || !token.startsWith(prefix)) return false;
  const text = token.slice(prefix.length);
  const dot = text.indexOf(".");
  if (dot < 1 || !isSameSecret(text.slice(dot + 1), sign(text.slice(0, dot)))) return false;
  try {
    const { email, exp } = JSON.parse(Buffer.from(text.slice(0, dot), "base64url").toString("utf8"));
    return typeof email === "string" && isAuthorizedEmail(email) && Number(exp) > nowMs();
  } catch {
    return false;
  }
}
