/** How a route is written: one entry in a table, a guard, and a handler that takes a call and gives an answer. */
import type { Request, Response } from "express";
import type { StaffModuleKey } from "../../shared/staffModules.ts";
import type { SignedIn } from "../accounts/records.ts";

/**
 * Who may call. `public`: anyone. `session`: any signed-in person, no shop needed.
 * `tenant`: a member of the shop. `modules`: a member who holds one of them (admins hold all).
 * `payroll`: a member who may know what everybody earns. `managers`: the shop's managers and admins.
 * `admins`: its owner and co-admins. `owner`: its primary owner alone. `platform`: the platform's own console.
 * `operators`: the same people, where whoever is signed in as somebody else is told that he may not.
 * No handler turns a caller away for a role that its guard could have named.
 */
export type Guard =
  | "public"
  | "session"
  | "tenant"
  | "payroll"
  | "managers"
  | "admins"
  | "owner"
  | "platform"
  | "operators"
  | "releases"
  | { modules: readonly StaffModuleKey[] };

export interface TenantContext {
  tenantId: string;
  userId: string;
  userRole: string;
  actorName?: string;
  isPrimaryOwner: boolean;
  staffTitle?: string;
  allowedModules: StaffModuleKey[];
}

/** What a guard found out: the person for `session`, the shop and its member for those that ask for a shop. */
export interface Admission {
  signedIn?: SignedIn;
  tenant?: TenantContext;
}

export interface Call {
  body: Record<string, unknown>;
  params: Record<string, string>;
  /** One text for each query field; lists and objects are refused before the handler runs. */
  query: Record<string, string>;
  request: Request;
  response: Response;
  /** Who calls for which shop; reading it on a route without a tenant guard is a programming error and throws. */
  readonly tenant: TenantContext;
  /** Who is signed in, on a route with the guard `session`; elsewhere reading it throws likewise. */
  readonly signedIn: SignedIn;
}

/** Answered as JSON; `success: true` is added unless the handler set it. Nothing: the handler wrote the response itself. */
export type Answer = Record<string, unknown> | Reply | undefined;

export class Reply {
  constructor(
    readonly status: number,
    readonly body: Record<string, unknown>,
  ) {}
}
export const created = (body: Record<string, unknown>) => new Reply(201, body);

export interface Route {
  method: "GET" | "POST" | "PUT" | "PATCH" | "DELETE";
  /** The whole path, such as `/api/tenants/current/settings`. */
  path: string;
  guard: Guard;
  handle(call: Call): Answer | Promise<Answer>;
  /** The longest body in bytes, where a form without pictures is not all that comes (see `body.ts`). */
  largestBody?: number;
  /** The longest text in it, where one is more than a picture. */
  longestText?: number;
  /** The handler reads the body itself, piece by piece: it may be larger than the memory. */
  isUpload?: boolean;
  /** Answered instead of SERVER_ERROR when the handler fails unexpectedly. */
  failureCode?: string;
  /** What the guard says to those it keeps out, by the code of the refusal, where its own words would puzzle them. */
  sentences?: Readonly<Partial<Record<string, string>>>;
  /** Fields that every refusal of this route carries beside its code and sentence. */
  refusedWith?: Record<string, unknown>;
  /** Refusals are `{success: false, error: <sentence>}`, for callers that show `error` as it is. */
  errorIsSentence?: true;
}

/** For an area whose routes share a guard: `route("POST /contracts", "CREATION_FAILED", createContract)`. */
export const routesOf =
  (area: string, guard: Guard) =>
  (at: `${Route["method"]} /${string}`, failureCode: string, handle: Route["handle"]): Route => {
    const [method, path] = at.split(" ") as [Route["method"], string];
    return { method, path: area + path, guard, failureCode, handle };
  };

/** An expected refusal: thrown anywhere below a route, answered as `{error, message, ...extra}`. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
    readonly extra: Record<string, unknown> = {},
  ) {
    super(message);
  }
}

export function refuse(status: number, code: string, message: string, extra?: Record<string, unknown>): never {
  throw new Refusal(status, code, message, extra);
}
