/** Signed proofs of having entered the console. They live twelve hours, end with a new password, and stand in no database. */
import { createHmac } from "node:crypto";
import { nowMs } from "../../../shared/clock.ts";
import { refuse } from "../../http/route.ts";
import { settings } from "../../settings.ts";
import { isSameSecret } from "./passwords.ts";
import { getAdminSecurityConfig, isAuthorizedEmail } from "./security.ts";

const prefix = "zra_";
const lifeMs = 12 * 60 * 60 * 1000;

const signingKey = (): string => settings.masterSecret || settings.otpSecret;

async function sign(payload: string): Promise<string> {
  const { pinHash } = await getAdminSecurityConfig();
  return createHmac("sha256", signingKey()).update(`${payload} ${pinHash}`).digest("base64url");
}

/** Without a key anybody could sign. */
export function requireSigningKey(): void {
  if (signingKey()) return;
  const message = "The console is not set up on this server. Set VORNAXA_MASTER_SECRET.";
  refuse(503, "ADMIN_UNAVAILABLE", message);
}

export async function issueSuperAdminToken(email: string): Promise<string> {
  requireSigningKey();
  const payload = Buffer.from(JSON.stringify({ email: email.toLowerCase(), exp: nowMs() + lifeMs })).toString(
    "base64url",
  );
  return `${prefix}${payload}.${await sign(payload)}`;
}

export async function verifySuperAdminToken(token: string): Promise<boolean> {
  if (!signingKey() || !token.startsWith(prefix)) return false;
  const text = token.slice(prefix.length);
  const dot = text.indexOf(".");
  if (dot < 1 || !isSameSecret(text.slice(dot + 1), await sign(text.slice(0, dot)))) return false;
  try {
    const { email, exp } = JSON.parse(Buffer.from(text.slice(0, dot), "base64url").toString("utf8"));
    return typeof email === "string" && isAuthorizedEmail(email) && Number(exp) > nowMs();
  } catch {
    return false;
  }
}
