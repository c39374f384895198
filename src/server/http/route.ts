/** How a route is written: one entry in a table, a guard, and a handler that takes a call and gives an answer. */
import type { Request, Response } from "express";
import type { StaffModuleKey } from "../../shared/staffModules.ts";

/**
 * Who may call. `public`: anyone. `session`: any signed-in person, no shop needed.
 * `tenant`: a member of the shop. `modules`: a member who holds one of them (admins hold all).
 * `owner`: the shop's primary owner. `platform`: the platform's own console.
 */
export type Guard = "public" | "session" | "tenant" | "owner" | "platform" | { modules: readonly StaffModuleKey[] };

export interface TenantContext {
  tenantId: string;
  userId: string;
  userRole: string;
  actorName?: string;
  isPrimaryOwner: boolean;
  staffTitle?: string;
  allowedModules: StaffModuleKey[];
}

/** The signed-in person; texts that the account lacks are empty. */
export interface Person {
  userId: string;
  fullName: string;
  email: string;
  phoneNumber: string;
}

/** What a guard found out: the person for `session`, the shop and its member for those that ask for a shop. */
export interface Admission {
  person?: Person;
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
  readonly person: Person;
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
  /** Answered instead of SERVER_ERROR when the handler fails unexpectedly. */
  failureCode?: string;
}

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
