/** The restaurant's books between its devices: each pushes what it booked and pulls what the others did. */

import type { Response } from "express";
import { reportOf } from "../../db/failures.ts";
import { letOthersIn, mapInPieces } from "../../db/longWork.ts";
import { nowIso } from "../../shared/clock.ts";
import { listOf } from "../../shared/lists.ts";
import { sumOf } from "../../shared/money.ts";
import { isAdminRoleCode, type StaffModuleKey } from "../../shared/staffModules.ts";
import { isMap } from "../../utils/documents/records.ts";
import { createInitialState } from "../../utils/restaurantOmniEngine/floor.ts";
import { listRules, recordLists } from "../../utils/restaurantOmniEngine/merge/listRules.ts";
import { mirrors } from "../../utils/restaurantOmniEngine/merge/mirrors.ts";
import { allKeysOf } from "../../utils/restaurantOmniEngine/merge/wire.ts";
import { type Deed, recordStaffActivityLog } from "../activity/staffActivity.ts";
import { wholeBooks } from "../http/body.ts";
import { isOfLanguage } from "../http/failures.ts";
import { type Call, type Route, refuse, routesOf } from "../http/route.ts";
import { lookThrough } from "../restaurant/arrivals.ts";
import { numberApart } from "../restaurant/bookingNumbers.ts";
import { firstOlder, olderPortion, recentDocument, wholeDocument } from "../restaurant/books/documentText.ts";
import type { OpenBooks } from "../restaurant/books/openBooks.ts";
import type { Books } from "../restaurant/books/pieces.ts";
import { keysFor } from "../restaurant/books/touched.ts";
import type { Head } from "../restaurant/books/types.ts";
import { clearedField, settleDrawer } from "../restaurant/drawer.ts";
import { keysToJudge, makesBills, permittedFor, viewOf, visibleTo } from "../restaurant/roles.ts";
import { lessOnTables } from "../restaurant/signatures.ts";
import { changeServerCopy, compareAnew, lookIntoBooks } from "../restaurant/snapshots.ts";

const modules: StaffModuleKey[] = [
  "DASHBOARD",
  "POS_BILLING",
  "KDS_KITCHEN",
  "TABLES",
  "MENU_CATEGORIES",
  "INVENTORY_STOCK",
  "RAW_MATERIALS",
  "CUSTOMERS_KHATA",
  "PAYMENTS_EXPENSES",
  "REPORTS_CLOSING",
];

const route = routesOf("/api/tenants", { modules });

export const omniSyncRoutes: Route[] = [
  route("GET /omni-sync", "SYNC_READ_FAILED", pull),
  { ...route("POST /omni-sync", "SYNC_WRITE_FAILED", push), largestBody: wholeBooks },
];

/**
 * The whole document, with `?since=<cursor>` what changed after it, and for a device that starts empty with `?recent=1`
 * what it needs to work; `?older=<name>` brings the rest in portions while it does.
 */
async function pull({ tenant, query, request, response }: Call) {
  const { tenantId } = tenant;
  const cursor = readCursor(query.since);
  const books = await lookIntoBooks(tenantId, { since: cursor?.revision });
  const { head } = books;
  if (!head) return { updatedAt: null, updatedBy: null, state: null, serverNow: nowIso() };

  const view = (state: Books) => visibleTo(tenant, state);
  const news = newsFor(books, cursor);
  if (news) {
    // Running numbers travel with every message, also when nothing else is new.
    const changes = head.revision > cursor!.revision ? await books.messageOf(news) : {};
    return { ...standOf(head), state: view(changes), isPartial: true };
  }
  if (cursor && cursor.revision > head.revision) await compareAnew(tenantId);
  if (query.older) {
    const { text, next } = await olderPortion(tenantId, head, query.older);
    return sendBooks(response, { isPartial: true, older: next ?? null }, text);
  }
  if (query.recent) {
    return sendBooks(response, { ...standOf(head), older: firstOlder }, recentDocument(tenantId, head, view));
  }
  // Callers that always ask for the whole get it only when it is not the one they have.
  const tag = `"${head.storeId}.${head.revision}.${viewOf(tenant)}"`;
  response.set({ ETag: tag, "Cache-Control": "private, no-cache" });
  if (request.get("If-None-Match")?.replace(/^W\//, "") === tag) {
    response.status(304).end();
    return undefined;
  }
  return sendBooks(response, standOf(head), wholeDocument(tenantId, head, view));
}

const standOf = ({ storeId: serverId, revision, updatedAt, updatedBy }: Head) => ({
  updatedAt,
  updatedBy,
  serverId,
  revision,
  serverNow: nowIso(),
});

interface Cursor {
  storeId: string;
  revision: number;
}

/** "<store>.<revision>": how far a device has heard. */
function readCursor(text: unknown): Cursor | undefined {
  const [storeId = "", revision] = typeof text === "string" ? text.split(".") : [];
  return storeId && Number.isSafeInteger(Number(revision)) ? { storeId, revision: Number(revision) } : undefined;
}

/** Nothing when the device has heard another store, or what this one has lost: then everything is compared. */
const newsFor = (books: OpenBooks, cursor: Cursor | undefined): string[] | undefined =>
  cursor?.storeId === books.head?.storeId ? books.news : undefined;

/** What the embedded database stores at once while others wait no longer than for a heavy page. */
const portion = 250;
/** A till sends up to a thousand at once, and what belongs to them. */
const mostChanges = 1_300;
/** More than the counters that send their whole book can hold. */
const mostRecords = 20_000;
/** Of tables, dishes and accounts, which can't be taken in portions. */
const mostAtOnce = 3_000;
/** Lines and payments inside one record, and inside all of them. */
const mostParts = 1_000;
const mostPartsAtOnce = 20_000;
/** Each deletion is looked for in every list. */
const costOfDeletion = 10;

const sizeOf = (value: unknown): number =>
  Array.isArray(value) ? value.length : isMap(value) ? Object.keys(value).length : 0;

/** Of a record with more than there may be, no more is looked at than it takes to say so. */
function partsIn(record: unknown): number {
  let count = 0;
  const look = (value: unknown): void => {
    if (Array.isArray(value)) count += value.length;
    if (count > mostParts || typeof value !== "object" || value === null) return;
    for (const inner of Object.values(value)) look(inner);
  };
  look(record);
  return count;
}

/** No till has ever made such books. An honest one that comes close sends half as much after this answer. */
async function refuseFlood(state: Books, isWhole: boolean): Promise<void> {
  const mirrored = mirrors.flatMap((name) => Object.values(state[name] ?? {}));
  const sent = sumOf([...Object.values(state), ...mirrored], sizeOf) + costOfDeletion * sizeOf(state.deletedIds);
  // What lay in the drawer is named in a long list, and only looked up.
  const { gallaClearances, ...others } = state;
  const clearances = listOf<{ counted?: unknown; otherCash?: unknown } | null>(gallaClearances);
  if (sent > (isWhole ? mostRecords : mostChanges)) refuseAsTooMany();
  const named = sumOf(clearances, (clearance) => sizeOf(clearance?.counted) + sizeOf(clearance?.otherCash));
  const records = Object.values(others).flatMap((list) => (Array.isArray(list) ? (list as unknown[]) : []));
  const parts = await mapInPieces(records, partsIn);
  const short = sumOf([state.tables, state.menu, state.khataCustomers], sizeOf);
  if (
    named > mostRecords ||
    short > mostAtOnce ||
    parts.some((count) => count > mostParts) ||
    (!isWhole && sumOf(parts, Number) > mostPartsAtOnce)
  ) {
    refuseAsTooMany();
  }
}

const refuseAsTooMany = () =>
  refuse(413, "TOO_MANY_CHANGES", "These are too many changes at once. Send them in smaller portions.");

/** The long lists of a whole document go ahead in portions, and other shops have their turn in between. */
async function* portionsOf(document: Books): AsyncGenerator<Books> {
  const rest: Books = { ...document };
  for (const list of recordLists.filter((each) => listRules[each].size !== "short")) {
    const records = listOf<unknown>(document[list]);
    if (records.length <= portion) continue;
    delete rest[list];
    for (let from = 0; from < records.length; from += portion) {
      yield { [list]: records.slice(from, from + portion) } as Books;
      await letOthersIn();
    }
  }
  yield rest;
}

async function push(call: Call) {
  const { tenant, body, response } = call;
  if (!body.state || typeof body.state !== "object" || Array.isArray(body.state)) {
    return refuse(400, "VALIDATION_ERROR", "Valid restaurant state object is required.");
  }
  await refuseFlood(body.state, !body.changesOnly);
  let pushed!: Awaited<ReturnType<typeof take>>;
  if (body.changesOnly) pushed = await take(call, body.state).catch(refuseWhatBreaksIt);
  else for await (const state of portionsOf(body.state)) pushed = await take(call, state);
  // As this push left them: a revision named later would hold changes that this answer lacks.
  const head = pushed.books.saved!;
  const view = (state: Books) => visibleTo(tenant, state);
  const { billNumbers, notTaken } = pushed;
  const frame = {
    ...standOf(head),
    ...(billNumbers?.length && { billNumbers }),
    ...(notTaken?.length && { notTaken }),
  };
  if (pushed.answer) return { ...frame, isPartial: true, state: view(pushed.answer) };
  if (pushed.whole) return { ...frame, state: view(pushed.whole) };
  return sendBooks(response, frame, wholeDocument(tenant.tenantId, head, view));
}

/** A till that hears this finds out which record it is, and sends the others. */
function refuseWhatBreaksIt(error: Error): never {
  if (!isOfLanguage(error)) throw error;
  console.error("[Sync] A message can't be joined with the books:", error.stack);
  return refuse(400, "VALIDATION_ERROR", "One of these records cannot be used.");
}

async function take(call: Call, arrived: Books) {
  const { tenant, body } = call;
  const { tenantId } = tenant;
  const { state: sent, unusable, putRight } = lookThrough(arrived);
  if (unusable.length > 0) {
    const named = JSON.stringify(unusable.slice(0, 10));
    console.error(`[Sync] ${tenantId} has sent ${unusable.length} records that can't be used: ${named}`);
  }
  let deeds: Deed[] = [];
  const updatedBy = String(body.updatedBy || tenant.userRole || "staff").slice(0, 80);
  const cursor = body.changesOnly ? readCursor(body.since) : undefined;
  const ask = { keys: keysFor(sent), since: cursor?.revision };
  const taken = await changeServerCopy(
    tenantId,
    updatedBy,
    async (books) => {
      const news = newsFor(books, cursor);
      if (!isAdminRoleCode(tenant.userRole)) books.member = tenant.userId;
      if (books.head) await books.load({ keys: keysToJudge(tenant, sent, books.head, books) });
      const permitted = permittedFor(tenant, books.head && books.state, sent, { isWholeDocument: !body.changesOnly });
      const { changes, refused } = permitted;
      const notTaken = [...permitted.notTaken, ...unusable];
      deeds = permitted.deeds;
      if (!body.changesOnly) {
        // What a whole document lacks of the menu was deleted; a dish that can't be used was not.
        if (books.head && unusable.some((key) => key.startsWith("menu/"))) delete changes.menu;
        if (books.head) await books.joinDocument(changes);
        else books.begin(changes);
        return { books, whole: books.head ? undefined : changes };
      }
      if (!books.head) books.begin({ ...createInitialState(tenantId), tables: [] });
      const before = books.state;
      const known = new Set(allKeysOf(before));
      const clearances = listOf<{ id?: unknown } | null>(changes.gallaClearances);
      const isClearedNow = clearances.some((clearance) => !known.has(`gallaClearances/${clearance?.id}`));
      // Sent again, a clearance from a day to come would take what came since out of the drawer, and into none.
      if (putRight.includes(clearedField) && !isClearedNow) {
        changes.restaurantMeta = { ...changes.restaurantMeta, gallaClearedAtIso: undefined };
      }
      const joined = await books.join(changes);
      // Push by push, a table could grow until every look at it takes seconds.
      if (books.state.tables.some(({ orderParts }) => sizeOf(orderParts) > mostParts)) refuseAsTooMany();
      const recounted = await settleDrawer(books, before, changes, known);
      const renumbered = await numberApart(books, changes);
      const numbers = makesBills(tenant) ? Math.min(5, Math.floor(Number(body.billNumbers) || 0)) : 0;
      const billNumbers = books.takeNumbers("nextBillNumber", numbers);
      if (!news) return { books, notTaken, billNumbers };
      // The sender knows what he sent, unless it was joined with something else or not taken as it came.
      const corrected = [...joined.corrected, ...recounted, ...renumbered, ...refused, ...putRight];
      const isKnown = new Set(allKeysOf(changes));
      const others = [...news, ...joined.changed].filter((key) => !isKnown.has(key));
      return { books, notTaken, billNumbers, answer: await books.messageOf([...new Set([...others, ...corrected])]) };
    },
    ask,
  );
  const { books: stored } = taken;
  if (!makesBills(tenant)) deeds.push(...lessOnTables(stored.before("tables"), stored.state.tables));
  // The books are stored: a log that can't be written does not undo that.
  for (const deed of deeds) {
    await recordStaffActivityLog(call, deed).catch((error) => {
      console.error(`[Activity] The log of ${tenantId} lacks "${deed.actionSummary}":`, reportOf(error).message);
    });
  }
  return taken;
}

/** In a stream that waits for a slow line, and for nobody else. */
async function sendBooks(response: Response, frame: object, text: AsyncIterable<string>): Promise<undefined> {
  response.type("json");
  let goOn: (() => void) | undefined;
  // One listener for the whole answer: a packed one never gives a listener for room back.
  for (const event of ["drain", "close"]) response.on(event, () => goOn?.());
  const write = async (part: string) => {
    if (response.write(part) || response.destroyed) return;
    await new Promise<void>((resolve) => {
      goOn = resolve;
    });
  };
  try {
    await write(`${JSON.stringify({ success: true, ...frame }).slice(0, -1)},"state":`);
    for await (const part of text) {
      if (response.destroyed) return undefined;
      await write(part);
    }
    response.end("}");
  } catch (error) {
    if (!response.headersSent) throw error;
    // Half an answer must not pass for a whole one.
    response.destroy(error as Error);
  }
  return undefined;
}
