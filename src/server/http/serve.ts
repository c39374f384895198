/** The way every request to a route goes: guard, input, handler, answer; whatever is thrown is answered here. */
import { createHash } from "node:crypto";
import { gzipSync } from "node:zlib";
import type { Express, Request, RequestHandler, Response } from "express";
import { isLong, stringifyInPieces } from "../../db/longJson.ts";
import { admit } from "./admit.ts";
import { readBody } from "./body.ts";
import { answerFailure } from "./failures.ts";
import { type Admission, type Answer, type Call, type Guard, Reply, type Route, refuse } from "./route.ts";

/** Mounts a table of routes. A fixed path wins over one with a parameter, whatever their order in the table. */
export function mountRoutes(app: Express, routes: readonly Route[]): void {
  // Express tries routes in the order they were added and the first match answers, so the sorting
  // has to happen before mounting.
  for (const route of inMatchingOrder(routes)) {
    const method = route.method.toLowerCase() as "get" | "post" | "put" | "patch" | "delete";
    app[method](route.path, serve(route));
  }
}

export function inMatchingOrder(routes: readonly Route[]): Route[] {
  // One digit for each segment, 1 for a parameter: `/shops/current` gives 000 and `/shops/:id`
  // gives 001. Compared as text, the path whose first parameter comes later goes first; equal
  // ranks keep their order in the table.
  const rank = (path: string) =>
    path
      .split("/")
      .map((segment) => (segment.startsWith(":") ? "1" : "0"))
      .join("");
  return routes
    .map((route, place) => ({ route, place, rank: rank(route.path) }))
    .sort((a, b) => (a.rank === b.rank ? a.place - b.place : a.rank < b.rank ? -1 : 1))
    .map(({ route }) => route);
}

/** Keeps everybody else from whatever comes after it. */
export function onlyFor(guard: Guard): RequestHandler {
  return async (request, response, next) => {
    try {
      // What the guard found out is dropped here; handlers further on learn only that the caller
      // was let through.
      await admit(request, { guard });
      next();
    } catch (error) {
      answerFailure(error, request, response);
    }
  };
}

function serve(route: Route): RequestHandler {
  return async (request, response) => {
    try {
      // The guard comes before the body, so whoever is turned away does not get a body read and
      // parsed for him.
      const admission = await admit(request, route);
      // A request's stream can be read only once, so an upload's body has to be left untouched for
      // its handler.
      const body = route.method === "GET" || route.isUpload ? {} : await readBody(request, response, route);
      // The handler is awaited inside the `try`; otherwise a rejected promise would pass by
      // `answerFailure`.
      await send(request, response, await route.handle(readCall(request, response, admission, body)));
    } catch (error) {
      answerFailure(error, request, response, route);
    }
  };
}

function readCall(request: Request, response: Response, admission: Admission, body: Call["body"]): Call {
  return {
    body,
    params: request.params as Record<string, string>,
    query: oneTextEach(request.query),
    request,
    response,
    // A getter, so a route without a shop fails only if its handler really reads this. Taking
    // `tenant` apart in the parameter list counts as reading.
    get tenant() {
      return admission.tenant ?? missing("tenant");
    },
    get signedIn() {
      return admission.signedIn ?? missing("session");
    },
  };
}

function missing(what: string): never {
  throw new Error(`This route's guard provides no ${what}.`);
}

/** `?a=1&a=2` reaches a filter as a list, which it may take for an operator. */
function oneTextEach(query: Request["query"]): Record<string, string> {
  for (const [field, value] of Object.entries(query)) {
    if (typeof value !== "string") refuse(400, "VALIDATION_ERROR", `The query field ${field} must be given once.`);
  }
  return query as Record<string, string>;
}

async function send(request: Request, response: Response, answer: Answer): Promise<void> {
  if (answer === undefined || response.headersSent) return;
  const { status, body } = answer instanceof Reply ? answer : new Reply(200, answer);
  // A handler's own `success`, even `false`, is left as it is.
  const told = "success" in body ? body : { success: true, ...body };
  response.status(status).type("json");
  if (isLong(told)) return sendInPieces(request, response, told);
  const text = JSON.stringify(told);
  // Counted in characters, not bytes. Up to 1,000, and from 64,000 on, the text goes out as it is.
  const isPackedHere = text.length > 1_000 && text.length < 64_000 && request.acceptsEncodings("gzip");
  if (isPackedHere) response.set("Content-Encoding", "gzip").send(gzipSync(text, smallWindow));
  else response.send(text);
}

/** A till's answer is packed in the time that only setting up a stream for it would take. */
const smallWindow = { windowBits: 13, memLevel: 6 };

/**
 * All portions are held until the last is hashed, because the ETag is a header and must be set
 * before the first write.
 */
async function sendInPieces(request: Request, response: Response, body: object): Promise<void> {
  const portions: Buffer[] = [];
  const hash = createHash("sha1");
  for await (const text of stringifyInPieces(body)) {
    const portion = Buffer.from(text);
    hash.update(portion);
    portions.push(portion);
  }
  response.set("ETag", `W/"${hash.digest("base64url")}"`);
  // `fresh` compares the caller's `If-None-Match` with the ETag just set, and looks at the status
  // that `send` set earlier; before either it could not be true.
  if (request.fresh) {
    response.status(304).end();
    return;
  }
  for (const portion of portions) response.write(portion);
  response.end();
}
