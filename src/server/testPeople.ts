/** For tests: shops with their owners and staff, made through the routes that real people use. */
import type { StaffAccessLevel } from "../shared/staffModules.ts";
import type { TestServer } from "./testServer.ts";

export interface SignedInPerson {
  token: string;
  /** The shop that the session was opened for. */
  shop: string;
  userId: string;
}

let people = 0;
const newPhone = () => `98260${String(41_000 + ++people)}`;

export async function openShop(server: TestServer, details: Record<string, unknown> = {}): Promise<SignedInPerson> {
  const phone = newPhone();
  const { status, body } = await server.call("POST /api/auth/signup", {
    shopName: `Dukan ${people}`,
    ownerName: `Owner ${people}`,
    phone,
    email: `owner${people}@example.in`,
    city: "Indore",
    businessCategory: "Kirana / Retail",
    password: "secret1",
    ...details,
  });
  if (status !== 201) throw new Error(`No shop was made: ${body.message}`);
  return toPerson(body);
}

/** A new member of the owner's shop, signed in with a PIN; `memberId` names the place in the team. */
export async function hire(
  server: TestServer,
  owner: SignedInPerson,
  accessLevel: StaffAccessLevel,
  details: Record<string, unknown> = {},
): Promise<SignedInPerson & { memberId: string }> {
  const identifier = String(details.identifier ?? newPhone());
  const added = await server.call(
    "POST /api/tenants/staff",
    { name: `${accessLevel} ${people}`, identifier, accessLevel, password: "4711", ...details },
    owner,
  );
  if (added.status !== 201) throw new Error(`Nobody was hired: ${added.body.message}`);
  const { body } = await server.call("POST /api/auth/staff-login", {
    identifier,
    pin: "4711",
    shopIdentifier: owner.shop,
  });
  return { ...toPerson(body), memberId: added.body.staff.id };
}

const toPerson = (session: { token: string; tenant: { id: string }; user: { id: string } }): SignedInPerson => ({
  token: session.token,
  shop: session.tenant.id,
  userId: session.user.id,
});
