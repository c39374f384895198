/** Calls every route of the table as everybody who might try, with handlers that only say that the caller got in. */
import { once } from "node:events";
import type { Server } from "node:http";
import type { AddressInfo } from "node:net";
import express from "express";
import { afterAll, beforeAll, expect, test } from "vitest";
import { getDefaultModulesForRoleCode, isAdminRoleCode, type StaffModuleKey } from "../../shared/staffModules.ts";
import { hashStaffPassword } from "../accounts/secrets.ts";
import { accounts } from "../accounts/store.ts";
import type { Guard } from "../http/route.ts";
import { mountRoutes } from "../http/serve.ts";
import { hire, openShop } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";
import { routes } from "./index.ts";

interface Visitor {
  token?: string;
  role?: string;
  /** What every guard that asks for a member answers. */
  refusal?: string;
}

let server: TestServer;
let gate: Server;
let shop: string;
const visitors: Record<string, Visitor> = {};

beforeAll(async () => {
  server = await startTestServer();
  const owner = await openShop(server);
  shop = owner.shop;
  visitors.owner = { token: owner.token, role: "OWNER" };
  const staff = { CO_ADMIN: "CO_ADMIN", CASHIER: "", WAITER: "", CHEF_KITCHEN: "", MANAGER: "", HELPER: "" } as const;
  for (const level of Object.keys(staff) as (keyof typeof staff)[]) {
    const { token } = await hire(server, owner, level);
    visitors[level] = { token, role: staff[level] || `STAFF_${level}` };
  }

  const neighbour = await openShop(server);
  visitors["owner of another shop"] = { token: neighbour.token, refusal: "CROSS_TENANT_ACCESS_DENIED" };
  const identifier = "busy@example.in";
  const paused = await hire(server, owner, "MANAGER", { identifier });
  await hire(server, neighbour, "MANAGER", { identifier });
  await server.call(`PATCH /api/tenants/staff/${paused.memberId}`, { status: "SUSPENDED" }, owner);
  await accounts().changeUser(paused.userId, { passwordHash: await hashStaffPassword("own secret") });
  const own = await server.call("POST /api/auth/password-login", { identifier, password: "own secret" });
  visitors["paused here, working elsewhere"] = { token: own.body.token, refusal: "STAFF_SUSPENDED" };

  visitors.stranger = { refusal: "UNAUTHENTICATED" };
  visitors["whoever knows the shop's id"] = { token: shop, refusal: "UNAUTHENTICATED" };
  const left = await hire(server, owner, "CASHIER");
  await server.call("POST /api/auth/logout", {}, left);
  visitors["signed out"] = { token: left.token, refusal: "UNAUTHENTICATED" };

  const app = express();
  mountRoutes(
    app,
    // All of them answer the guard's code here.
    routes.map(({ errorIsSentence: _, ...route }) => ({ ...route, handle: () => ({ isIn: true }) })),
  );
  gate = app.listen(0, "127.0.0.1");
  // A kept connection that closes at the moment of the next call would fail it.
  gate.keepAliveTimeout = 65_000;
  await once(gate, "listening");
});
afterAll(async () => {
  gate.close();
  await server.stop();
});

function expected(guard: Guard, { token, role, refusal }: Visitor): string {
  if (guard === "public") return "in";
  if (guard === "platform" || guard === "releases") return "kept out";
  if (guard === "operators") return refusal === "UNAUTHENTICATED" ? "ADMIN_UNAUTHORIZED" : "OPERATORS_ONLY";
  if (guard === "session" && refusal !== "UNAUTHENTICATED") return "in";
  if (guard === "session") return token ? "SESSION_EXPIRED" : refusal!;
  if (refusal) return refusal;
  if (guard === "owner") return role === "OWNER" ? "in" : "OWNER_ONLY";
  if (guard === "tenant" || isAdminRoleCode(role)) return "in";
  if (guard === "admins") return "OWNER_ONLY";
  if (guard === "managers") return role === "STAFF_MANAGER" ? "in" : "OWNER_OR_MANAGER_ONLY";
  const holds = (modules: readonly StaffModuleKey[]) =>
    modules.some((key) => getDefaultModulesForRoleCode(role).includes(key));
  if (guard === "payroll") return holds(["REPORTS_CLOSING"]) ? "in" : "PAYROLL_ACCESS_DENIED";
  return holds(guard.modules) ? "in" : "MODULE_ACCESS_DENIED";
}

test("every route lets in whom its guard names, and nobody else", async () => {
  const { port } = gate.address() as AddressInfo;
  expect(Object.keys(visitors)).toHaveLength(12);
  for (const { method, path, guard } of routes) {
    const answers = await Promise.all(
      Object.entries(visitors).map(async ([name, visitor]) => {
        const answer = await fetch(`http://127.0.0.1:${port}${path.replace(/[:*]/g, "")}`, {
          method,
          headers: { "x-tenant-id": shop, ...(visitor.token && { Authorization: `Bearer ${visitor.token}` }) },
        });
        const { isIn, error } = (await answer.json()) as { isIn?: boolean; error?: string };
        const isKeptOut = (guard === "platform" || guard === "releases") && [401, 403].includes(answer.status);
        return [name, isIn ? "in" : isKeptOut ? "kept out" : error];
      }),
    );
    const rights = Object.entries(visitors).map(([name, visitor]) => [name, expected(guard, visitor)]);
    expect({ [`${method} ${path}`]: Object.fromEntries(answers) }).toEqual({
      [`${method} ${path}`]: Object.fromEntries(rights),
    });
  }
});
