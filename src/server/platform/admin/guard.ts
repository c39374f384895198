/** Who may enter the platform's console: its operator, and the machines that publish releases. */
import type { Request } from "express";
import { countingGuesses, operator } from "../../accounts/guessing.ts";
import { extractBearerToken } from "../../accounts/secrets.ts";
import { loadSession } from "../../accounts/sessions.ts";
import { Refusal, refuse } from "../../http/route.ts";
import { settings } from "../../settings.ts";
import { isSameSecret, verifySubmittedAdminPin } from "./passwords.ts";
import { isAuthorizedEmail } from "./security.ts";
import { verifySuperAdminToken } from "./tokens.ts";

const headerOf = (request: Request, name: string): string => request.get(name)?.trim() ?? "";

/** For releases alone: a build machine's secret lies in more places than the operator's password. */
export async function requireReleaser(request: Request): Promise<void> {
  const secrets = [
    headerOf(request, "x-deploy-secret") || headerOf(request, "x-admin-deploy-secret"),
    headerOf(request, "x-admin-secret"),
    extractBearerToken(request),
  ];
  if (secrets.some((secret) => isSameSecret(secret, settings.deploySecret))) return;
  await requireSuperAdmin(request);
}

export async function requireSuperAdmin(request: Request): Promise<void> {
  const header = (name: string) => headerOf(request, name);
  const bearer = extractBearerToken(request);
  if (isSameSecret(header("x-admin-secret"), settings.masterSecret)) return;
  if (await verifySuperAdminToken(header("x-admin-token"))) return;
  if (header("x-admin-pin") && (await isAdminPassword(request, header("x-admin-pin")))) return;
  if ((await verifySuperAdminToken(bearer)) || (await isOperator(bearer))) return;
  refuse(401, "ADMIN_UNAUTHORIZED", `Super Admin authentication required (${settings.superAdminEmail}).`);
}

/** Wrong passwords are counted for each address, by whatever way they come. */
export async function isAdminPassword(request: Request, password: string): Promise<boolean> {
  try {
    await countingGuesses(request, async (guess) => {
      const isRight = await guess({ userId: operator, tenantId: null }, () => verifySubmittedAdminPin(password));
      if (!isRight) refuse(401, "INVALID_ADMIN_PASSWORD", "Wrong password.");
    });
    return true;
  } catch (error) {
    if (error instanceof Refusal && error.status === 401) return false;
    throw error;
  }
}

async function isOperator(token: string): Promise<boolean> {
  const signedIn = await loadSession(token);
  const user = signedIn?.account.user;
  return Boolean(user?.isPlatformAdmin && user.email && isAuthorizedEmail(user.email));
}
