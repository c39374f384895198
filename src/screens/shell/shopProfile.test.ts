import { afterEach, expect, test, vi } from "vitest";
import { type AuthSession, storeStaffSession } from "../../utils/apiBase.ts";
import { buildFallbackProfile, getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { refreshSession } from "./refreshSession.ts";
import { shopOf } from "./shopProfile.ts";

const sessionOf = (role: string): AuthSession => ({
  token: role,
  user: { id: "u1", role, fullName: "Ravi Kumar", email: "ravi@mail.example", phoneNumber: "+919826041200" },
  tenant: { id: `shop-of-${role}`, tradeName: "Balaji Kirana" },
});

afterEach(() => vi.unstubAllGlobals());

test.each([
  ["OWNER", ["Ravi Kumar", "ravi@mail.example", "+919826041200"]],
  ["CO_ADMIN", ["Shop Owner", "", ""]],
  ["STAFF_CASHIER", ["Shop Owner", "", ""]],
])("bills and reports of a device where a %s signs in first know %j as the owner", async (role, owner) => {
  const session = sessionOf(role);
  const shown = () => {
    const { tenant } = session;
    const shop = shopOf(session, getBusinessProfile(tenant.id), () => buildFallbackProfile(tenant.id));
    return [shop.ownerName, shop.ownerEmail, shop.ownerMobile];
  };
  expect(shown()).toEqual(owner);
  vi.stubGlobal("fetch", async () => Response.json({ success: true, ...session }));
  storeStaffSession(session);
  await refreshSession();
  expect(getBusinessProfile(session.tenant.id)?.businessName).toBe("Balaji Kirana");
  expect(shown()).toEqual(owner);
});
