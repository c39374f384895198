/** What each guard of the route table asks for. */
import type { Request } from "express";
import { requireAnyModuleAccess, requireOwner, requireSession, requireTenant } from "../accounts/guards.ts";
import type { User } from "../accounts/store.ts";
import { type Admission, type Guard, type Person, refuse } from "./route.ts";

export async function admit(request: Request, guard: Guard): Promise<Admission> {
  if (guard === "public") return {};
  if (guard === "platform") return refuse(401, "UNAUTHENTICATED", "Sign in to the platform console first.");
  if (guard === "session") return { person: personOf((await requireSession(request)).account.user) };
  const tenant = await requireTenant(request);
  if (guard === "owner") requireOwner(tenant);
  if (typeof guard === "object") requireAnyModuleAccess(tenant, guard.modules);
  return { tenant };
}

const personOf = (user: User): Person => ({
  userId: user.id,
  fullName: user.fullName,
  email: user.email ?? "",
  phoneNumber: user.phoneNumber ?? "",
});
