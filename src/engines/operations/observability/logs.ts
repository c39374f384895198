/*
 * Builds, keeps and searches log entries. The helpers for each level all end in `log`, which fills
 * in what the caller left out, masks the free text and puts the entry into the bounded list
 * `memory.now.logs`. That list has its newest entry in front, so `getLogs` needs no sorting and
 * can stop as soon as it has enough. The JSON export is the same search, with the same rights and
 * the same default limit.
 */
import { nowIso } from "../../../shared/clock.ts";
import { newId, randomBase36 } from "../../../shared/ids.ts";
import { keepNewest } from "../trail.ts";
import { memory } from "./memory.ts";
import { type Labels, redactLabels, redactTelemetryString } from "./redaction.ts";
import { assertTenantAccess, seenBy, type TelemetryActor } from "./rights.ts";
import type { LogLevel, ObservabilityLogEntry } from "./types.ts";

/**
 * The id and the time cannot be given by a caller. A raw stack comes in as `stackTrace` and is
 * kept only in its masked form, under the other name.
 */
export type LogInput = Pick<ObservabilityLogEntry, "level" | "eventName" | "component"> &
  Partial<Omit<ObservabilityLogEntry, "id" | "timestamp" | "stackTraceScrubbed">> & { stackTrace?: string };

const mostLogs = 2500;

export function log(entry: LogInput, defaultActor?: TelemetryActor): ObservabilityLogEntry {
  // Only the entry's own tenant decides here, not the actor's. An entry with an actor of tenant
  // "a" but neither tenant nor scope becomes PLATFORM with a null tenant; with scope TENANT given,
  // it takes "a" from the actor.
  const scope = entry.scope ?? (entry.tenantId ? "TENANT" : "PLATFORM");
  const actor = entry.actor ?? defaultActor;
  const isFailure = entry.level === "ERROR" || entry.level === "CRITICAL";
  // Masking covers the error message, the stack and the metadata. Names, ids and the actor are
  // kept as given, so no secret belongs in them. Missing metadata becomes an empty object, which
  // the text search relies on.
  const kept: ObservabilityLogEntry = {
    id: newId("log"),
    timestamp: nowIso(),
    level: entry.level,
    eventName: entry.eventName,
    component: entry.component,
    source: entry.source ?? "ObservabilityEngine",
    correlationId: entry.correlationId ?? `corr_${randomBase36(8)}`,
    requestId: entry.requestId,
    traceId: entry.traceId,
    spanId: entry.spanId,
    tenantId: entry.tenantId ?? (scope === "TENANT" ? (actor?.tenantId ?? null) : null),
    scope,
    actor,
    durationMs: entry.durationMs,
    result: entry.result ?? (isFailure ? "FAILURE" : "SUCCESS"),
    errorCategory: entry.errorCategory,
    errorMessage: redactTelemetryString(entry.errorMessage),
    stackTraceScrubbed: redactTelemetryString(entry.stackTrace),
    metadata: redactLabels(entry.metadata),
  };
  return keepNewest(memory.now.logs, kept, mostLogs);
}

type Say = (
  eventName: string,
  component: string,
  message?: string,
  metadata?: Labels,
  correlationId?: string,
) => ObservabilityLogEntry;

const sayAs =
  (level: LogLevel): Say =>
  (eventName, component, errorMessage, metadata, correlationId) =>
    log({ level, eventName, component, errorMessage, metadata, correlationId });

export const debug = sayAs("DEBUG");
export const warn = sayAs("WARN");

/** Good news is no error message: what an `info` says stands in its metadata. */
export const info: Say = (eventName, component, message, metadata, correlationId) =>
  log({
    level: "INFO",
    eventName,
    component,
    metadata: message === undefined ? metadata : { ...metadata, message },
    correlationId,
  });

/**
 * The category stands before the correlation id here, unlike in `Say`: a correlation id passed
 * fifth would be stored as the category.
 */
const failAs =
  (level: LogLevel) =>
  (
    eventName: string,
    component: string,
    errorMessage?: string,
    metadata?: Labels,
    errorCategory = "SYSTEM_ERROR",
    correlationId?: string,
  ): ObservabilityLogEntry =>
    log({ level, eventName, component, errorMessage, metadata, errorCategory, correlationId, result: "FAILURE" });

export const error = failAs("ERROR");
export const critical = failAs("CRITICAL");

export interface LogFilter {
  /**
   * Null or an empty text sets no filter here, whereas `getMetrics` takes null as "belongs to no
   * tenant".
   */
  tenantId?: string | null;
  level?: string;
  component?: string;
  correlationId?: string;
  traceId?: string;
  /** ISO times; both ends belong to the span. */
  startTime?: string;
  endTime?: string;
  search?: string;
  /** 200 unless given. */
  limit?: number;
}

/** Newest first. */
export function getLogs(filter: LogFilter = {}, actor?: TelemetryActor): ObservabilityLogEntry[] {
  assertTenantAccess(filter.tenantId, actor);
  const isSeen = seenBy(actor);
  const from = filter.startTime ? Date.parse(filter.startTime) : undefined;
  const to = filter.endTime ? Date.parse(filter.endTime) : undefined;
  const wanted = (["tenantId", "level", "component", "correlationId", "traceId"] as const).filter((key) => filter[key]);
  const search = filter.search?.toLowerCase();
  // A limit of 0 also means 200.
  const most = filter.limit || 200;
  const found: ObservabilityLogEntry[] = [];
  for (const entry of memory.now.logs) {
    if (found.length >= most) break;
    if (!isSeen(entry) || wanted.some((key) => entry[key] !== filter[key])) continue;
    // Written as a negated comparison so that an unreadable time, which parses to NaN, matches
    // nothing instead of everything.
    if (from !== undefined && !(Date.parse(entry.timestamp) >= from)) continue;
    if (to !== undefined && !(Date.parse(entry.timestamp) <= to)) continue;
    if (search && !says(entry, search)) continue;
    found.push(entry);
  }
  return found;
}

/**
 * Metadata is searched as JSON text, so member names match as well as values.
 */
const says = ({ eventName, errorMessage, component, correlationId, metadata }: ObservabilityLogEntry, search: string) =>
  [eventName, errorMessage, component, correlationId].some((text) => text?.toLowerCase().includes(search)) ||
  JSON.stringify(metadata).toLowerCase().includes(search);

export const exportLogsAsJson = (filter?: LogFilter, actor?: TelemetryActor): string =>
  JSON.stringify(getLogs(filter, actor), null, 2);
