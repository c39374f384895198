/** What is known about the people who sign in, and the operations that both places of keeping it offer. */
import type * as schema from "../../db/schema.ts";

export type User = typeof schema.user.$inferSelect;
export type Tenant = typeof schema.tenant.$inferSelect;
export type Session = typeof schema.session.$inferSelect;
export type NewUser = typeof schema.user.$inferInsert;
export type NewTenant = Omit<typeof schema.tenant.$inferInsert, "slug" | "legalName" | "tradeName"> &
  Pick<Tenant, "slug" | "legalName" | "tradeName">;

export type Membership = typeof schema.tenantMember.$inferSelect & {
  tenant: Tenant;
  role: Pick<typeof schema.role.$inferSelect, "code" | "name">;
};

/** Every request reads the places of its caller; a shop's logo would outweigh all the rest of them. */
export type Place = Omit<Membership, "tenant"> & { tenant: Omit<Tenant, "logoUrl"> };

/** A person with the places in shops that count: none in a shop that lies in the recycle bin; the oldest first. */
export interface Account<Held extends Place = Membership> {
  user: User;
  memberships: Held[];
}

export interface SignedIn {
  token: string;
  session: Session;
  account: Account<Place>;
}

/** How a sign-in name is to be looked up, and `key`, under which its one-time codes are kept. */
export type Identifier = { kind: "email" | "phone" | "name"; key: string; text: string };

/** Whether a session reaches this place; without one, whether the person's own sign-in opens it. */
export const isWithin = (place: Place, session?: Reach): boolean =>
  session?.isShopOnly ? place.tenantId === session.tenantId : !place.needsShopPassword;

/** The end of a session whose person the shop has put out: its device hears that, and not that time has run out. */
export const accessEnded = new Date(0);

/** What was proven: a shop's own password or mailbox opens that shop only. */
export type Reach = Pick<Session, "isShopOnly" | "tenantId">;

export interface NewCode {
  /** What the person typed, in its normal form. */
  phoneNumber: string;
  codeHash: string;
  expiresAt: Date;
  /** The one account that this code opens. */
  userId: string;
  /** Set when the code went to a shop's address: it then opens nothing outside this shop. */
  tenantId: string | null;
  /** Who asked for it, and alone may use it. */
  device: string;
}
export interface CodeTry {
  device: string;
  /** Passes over challenges that were made for somebody else. */
  onlyFor?: Door | undefined;
  /** How many tries the code of this person has. */
  triesFor(userId: string): Promise<number>;
}
/** What a secret opens: a person's own account, or one shop's place in it that a shop's secret opens alone. */
export interface Door {
  userId: string;
  tenantId: string | null;
}
export type CodeResult = "missing" | "exhausted" | "wrong" | Door;

export interface AccountStore {
  findSession(tokenHash: string): Promise<{ session: Session; account: Account<Place> } | undefined>;
  addSession(session: typeof schema.session.$inferInsert): Promise<void>;
  changeSession(
    tokenHash: string,
    changes: Partial<Pick<Session, "expiresAt" | "tenantId" | "ipAddress">>,
  ): Promise<void>;
  removeSession(tokenHash: string): Promise<void>;
  /** Ends the sessions of a person, in one shop only if it is named, and forgets their devices; one session may stay. */
  removeSessionsOf(userId: string, but?: { tokenHash?: string; tenantId?: string | null }): Promise<void>;
  /** Whether this door was opened there: what opens another one may have been given by a stranger. */
  isSignedInFrom(door: Door, address: string): Promise<boolean>;
  rememberDevice(door: Door, device: string): Promise<void>;
  isKnownDevice(door: Door, device: string): Promise<boolean>;

  /**
   * The account that a typed sign-in name stands for: whose own phone or login id it is, then the owner of the shop
   * with that phone, then the one person of that name. An e-mail is whose mailbox it was proven to be, else whoever
   * gave it first, for himself or for his shop. A deleted account counts only when no living one matches.
   */
  findAccount(identifier: Identifier): Promise<Account | undefined>;
  findById(userId: string): Promise<Account | undefined>;
  findByGoogle(googleSub: string, email: string): Promise<Account | undefined>;
  /**
   * Whether another living person has this e-mail or phone already; "" is nobody's. A shop that has put somebody on its
   * staff list has not made it theirs: who takes it for an account of his own keeps that place, and its PIN opens it.
   */
  isTaken(contact: { email?: string; phone?: string }, exceptUserId?: string): Promise<boolean>;

  /** A new person with a shop of their own: both or neither. */
  addOwner(user: NewUser, shop: NewTenant): Promise<Account>;
  /** A shop for a person who has none. Of two requests at once one makes it and both get it. */
  openShop(userId: string, shop: NewTenant): Promise<{ membership: Membership; isNewShop: boolean }>;
  changeUser(userId: string, changes: Partial<NewUser>): Promise<User>;
  changeTenant(tenantId: string, changes: Partial<NewTenant>): Promise<Tenant>;
  /** What the shop gave its member to sign in with. */
  changeShopPassword(membershipId: string, passwordHash: string): Promise<void>;

  addCode(code: NewCode): Promise<string>;
  removeCode(id: string): Promise<void>;
  /**
   * Tries a code against the newest open challenge that the device has asked for under a key. Counting the try and
   * accepting the code are one step, so that no number of simultaneous requests gets more tries or uses a code twice.
   */
  useCode(key: string, codeHash: string, code: CodeTry): Promise<CodeResult>;
}
