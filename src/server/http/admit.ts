/** What each guard of the route table asks for. */
import type { Request } from "express";
import {
  requireAdmin,
  requireAnyModuleAccess,
  requireManager,
  requireOwner,
  requirePayrollAccess,
  requireSession,
  requireTenant,
} from "../accounts/guards.ts";
import { sessionOf } from "../accounts/sessions.ts";
import { requireReleaser, requireSuperAdmin } from "../platform/admin/guard.ts";
import { type Admission, type Guard, Refusal, type Route, refuse } from "./route.ts";

export async function admit(
  request: Request,
  { guard, sentences }: Pick<Route, "guard" | "sentences">,
): Promise<Admission> {
  try {
    return await pass(request, guard);
  } catch (error) {
    const sentence = error instanceof Refusal && sentences?.[error.code];
    throw sentence ? new Refusal(error.status, error.code, sentence, error.extra) : error;
  }
}

async function pass(request: Request, guard: Guard): Promise<Admission> {
  if (guard === "public") return {};
  if (guard === "platform") {
    await requireSuperAdmin(request);
    return {};
  }
  if (guard === "releases") {
    await requireReleaser(request);
    return {};
  }
  if (guard === "operators") {
    await requireSuperAdmin(request).catch(async (error) => {
      if (!(await sessionOf(request))) throw error;
      refuse(403, "OPERATORS_ONLY", "Only the platform's operators can do this.");
    });
    return {};
  }
  if (guard === "session") return { signedIn: await requireSession(request) };
  const tenant = await requireTenant(request);
  if (typeof guard === "object") requireAnyModuleAccess(tenant, guard.modules);
  else if (guard !== "tenant") memberGuards[guard](tenant);
  return { tenant };
}

const memberGuards = {
  payroll: requirePayrollAccess,
  managers: requireManager,
  admins: requireAdmin,
  owner: requireOwner,
};
