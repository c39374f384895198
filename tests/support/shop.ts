/** Shops to work in: each journey signs up its own, so that journeys never meet in one shop's books. */
import type { BrowserContextOptions, Page } from "playwright-core";
import { inject } from "vitest";
import { AUTH_SESSION_CACHE_KEY, AUTH_TOKEN_STORAGE_KEY, type AuthSession } from "../../src/utils/authSession.ts";
import { counterPc, fromOwnAddress, openPage } from "./browser.ts";

export interface Answer {
  status: number;
  // biome-ignore lint/suspicious/noExplicitAny: journeys look into answers of every shape.
  body: any;
}

export interface Shop {
  id: string;
  session: AuthSession;
  /** As this shop's owner: `shop.call("GET /api/tenants/current")`. */
  call(methodAndPath: string, body?: unknown): Promise<Answer>;
  /** The merchant app with the owner signed in. */
  open(path?: string, size?: { width: number; height: number }, options?: BrowserContextOptions): Promise<Page>;
}

/** How a counter remembers that its shop charges GST; a new shop charges none. */
export const registeredForGst = (shopId: string) => ({
  name: `zr_${shopId}_gst_billing_config_v1`,
  value: JSON.stringify({ gstEnabledDefault: true, gstin: "23ABCDE1234F1Z5" }),
});

export const shopPassword = "secret123";

let mobiles = 0;
/** Journeys run in several processes at once against one server; no two of them give a person the same number. */
export const newMobile = (): string =>
  `9${String(process.pid % 100_000).padStart(5, "0")}${String(mobiles++).padStart(4, "0")}`;

/** At the server of all journeys, unless one brings its own. */
export async function signUpShop(
  businessCategory = "Kirana Store",
  shopName = "Sharma Stores",
  origin = inject("serverUrl"),
): Promise<Shop> {
  const phone = newMobile();
  const owner = {
    shopName,
    ownerName: "Asha Sharma",
    phone,
    email: `owner${phone}@example.in`,
    city: "Indore",
    businessCategory,
    password: shopPassword,
  };
  const { status, body } = await call("POST /api/auth/signup", owner, undefined, origin);
  if (status !== 201) throw new Error(`Sign-up failed: ${JSON.stringify(body)}`);
  const session = body as AuthSession;
  return {
    id: session.tenant.id,
    session,
    call: (methodAndPath, payload) => call(methodAndPath, payload, session, origin),
    open: async (path = "/app", size = counterPc, options = {}) => {
      // Each device has a login of its own. With one for all, two busy tills would ask more often than one may.
      const login = await call(
        "POST /api/auth/password-login",
        { identifier: phone, password: owner.password },
        undefined,
        origin,
      );
      const device = login.body as AuthSession;
      const localStorage = [
        { name: AUTH_TOKEN_STORAGE_KEY, value: device.token },
        { name: AUTH_SESSION_CACHE_KEY, value: JSON.stringify(device) },
        registeredForGst(session.tenant.id),
      ];
      const storageState = { cookies: [], origins: [{ origin, localStorage }] };
      return openPage(path, size, { baseURL: origin, ...options, storageState });
    },
  };
}

export async function call(
  methodAndPath: string,
  body?: unknown,
  session?: AuthSession,
  origin = inject("serverUrl"),
): Promise<Answer> {
  const [method = "GET", path = "/"] = methodAndPath.split(" ");
  const answer = await fetch(origin + path, {
    method,
    headers: {
      "Content-Type": "application/json",
      ...fromOwnAddress,
      ...(session && { Authorization: `Bearer ${session.token}`, "x-tenant-id": session.tenant.id }),
    },
    body: method === "GET" ? undefined : JSON.stringify(body ?? {}),
  });
  const text = await answer.text();
  return { status: answer.status, body: text.startsWith("{") ? JSON.parse(text) : text };
}
