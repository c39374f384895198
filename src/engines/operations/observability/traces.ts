/*
 * Keeps timed spans of work in memory and reads them back by trace. Each span is one object
 * reachable two ways, through the list of its trace and through a map by its own id, so a change
 * made by one path shows in the other. startTrace puts it in both, finishing looks it up by id,
 * stamps the end and passes the duration on to the metrics, and withTiming wraps the two around a
 * piece of work. The carrier functions turn a trace's ids into headers and back, and the readers
 * at the end answer according to the actor's rights.
 */
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { newId, randomBase36 } from "../../../shared/ids.ts";
import { Refused } from "../../../shared/refused.ts";
import { memory } from "./memory.ts";
import { recordTiming } from "./metrics.ts";
import { type Labels, redactLabels, redactTelemetryString } from "./redaction.ts";
import { assertTenantAccess, isPrivileged, seenBy, type TelemetryActor } from "./rights.ts";
import type { TraceSpan } from "./types.ts";

/**
 * A kept span has these fields too, so what startTrace returns can be handed on as the parent of
 * the next span.
 */
export interface TraceContext {
  traceId: string;
  spanId: string;
  parentSpanId?: string;
  correlationId: string;
}

/** The oldest spans give way, or a page that is open for weeks would fill the machine's memory. */
const mostSpans = 5000;

/** Answers the kept record itself: finishing it and its events change what the caller holds. */
export function startTrace(
  name: string,
  component: string,
  parent?: Pick<TraceContext, "traceId" | "spanId" | "correlationId"> | null,
  tags?: Labels,
  tenantId?: string | null,
  correlationId?: string,
): TraceSpan {
  // The parent's ids are only copied and never looked up, so a context read by extractCarrier
  // serves as well as a span kept here.
  const traceId = parent?.traceId ?? newId("trc", 7);
  const span: TraceSpan = {
    traceId,
    spanId: `spn_${randomBase36(8)}`,
    parentSpanId: parent?.spanId,
    name,
    component,
    startTime: nowIso(),
    status: "OK",
    tenantId: tenantId ?? null,
    correlationId: correlationId ?? parent?.correlationId ?? `corr_${traceId.slice(-8)}`,
    tags: redactLabels(tags),
    events: [],
  };
  const { traces, spans } = memory.now;
  // A child may find no list: its parent can come from another program or may have been dropped
  // already.
  const ofTrace = traces.get(traceId);
  if (ofTrace) ofTrace.push(span);
  else traces.set(traceId, [span]);
  spans.set(span.spanId, span);
  // Each start adds one span and drops at most one, so the 5001st brings the map back to 5000.
  if (spans.size > mostSpans) dropOldest();
  return span;
}

function dropOldest(): void {
  const { traces, spans } = memory.now;
  // A Map yields its values in the order of insertion, so the first one is the oldest.
  const [oldest] = spans.values();
  if (!oldest) return;
  spans.delete(oldest.spanId);
  const ofTrace = traces.get(oldest.traceId);
  // Lists of a trace are in starting order too, so the oldest span stands first in its own. An
  // emptied list is removed with its key, or the map of traces would go on growing.
  if (ofTrace?.[0] === oldest) ofTrace.shift();
  if (!ofTrace?.length) traces.delete(oldest.traceId);
}

type Finish = [spanId: string, status?: string, tags?: Labels, error?: { category: string; message: string }];

/**
 * Turns the undefined of finishTraceIfKept into a refusal, so the caller gets a span or an
 * exception.
 */
export function finishTrace(...finish: Finish): TraceSpan {
  const span = finishTraceIfKept(...finish);
  if (!span) throw new Refused("NOT_FOUND", `Trace span '${finish[0]}' not found in active spans registry`);
  return span;
}

/** For measured work that outlives the telemetry about it: somebody may have cleared it meanwhile. */
export function finishTraceIfKept(...[spanId, status = "OK", tags, error]: Finish): TraceSpan | undefined {
  const span = memory.now.spans.get(spanId);
  if (!span) return undefined;
  // One reading of the clock serves both the end time and the duration, so the two agree.
  const endMs = nowMs();
  span.endTime = new Date(endMs).toISOString();
  // A clock set back during the work would give a negative duration; it counts as 0.
  span.durationMs = Math.max(0, endMs - Date.parse(span.startTime));
  // An error overrides only "OK", the default included; another status that the caller names stays
  // as it is.
  span.status = error && status === "OK" ? "ERROR" : status;
  // The earlier tags were redacted at the start, so only the new ones need it. On the same name
  // the new value wins.
  if (tags) span.tags = { ...span.tags, ...redactLabels(tags) };
  if (error) span.error = { category: error.category, message: redactTelemetryString(error.message) };
  recordTiming(
    "trace_span_duration_ms",
    span.durationMs,
    { spanName: span.name, component: span.component, status: span.status },
    span.tenantId,
  );
  return span;
}

/** Measures a piece of work in a trace of its own. Its result, and its failure, come back as they are. */
export async function withTiming<Result>(
  name: string,
  component: string,
  work: (span: TraceSpan) => Result | Promise<Result>,
  tags?: Labels,
  tenantId?: string | null,
  correlationId?: string,
): Promise<Result> {
  const span = startTrace(name, component, null, tags, tenantId, correlationId);
  try {
    // The await has to stand inside the try: without it a rejected promise would pass the catch by
    // and the span would be finished before the work is.
    const result = await work(span);
    finishTraceIfKept(span.spanId);
    return result;
  } catch (failure) {
    // Anything can be thrown, even undefined or a plain string, and those have no message to show.
    const message = (failure as Error | undefined)?.message || "Error in trace execution";
    finishTraceIfKept(span.spanId, "ERROR", undefined, { category: "INTERNAL_EXCEPTION", message });
    throw failure;
  }
}

/**
 * An event for a span that is no longer kept is dropped silently.
 */
export function addSpanEvent(spanId: string, name: string, attributes?: Labels): void {
  memory.now.spans.get(spanId)?.events.push({ name, timestamp: nowIso(), attributes: redactLabels(attributes) });
}

/** The headers that carry a trace to another program. */
export function injectCarrier(context: Partial<TraceContext>): Record<string, string> {
  const { traceId = "", spanId = "", correlationId = "", parentSpanId } = context;
  // The fields of traceparent have a fixed width, so short ids are filled with zeros on the right
  // and long ones cut: "spn_ab12cd34" has 12 characters and gets four zeros. The unchanged ids
  // travel in the x- headers.
  const fixed = (id: string, length: number) => id.padEnd(length, "0").slice(0, length);
  const headers: Record<string, string> = {
    "x-trace-id": traceId,
    "x-span-id": spanId,
    "x-correlation-id": correlationId,
    traceparent: `00-${fixed(traceId, 32)}-${fixed(spanId, 16)}-01`,
  };
  if (parentSpanId) headers["x-parent-span-id"] = parentSpanId;
  return headers;
}

export function extractCarrier(headers: Record<string, string | undefined> | null | undefined): TraceContext | null {
  if (!headers) return null;
  // Tries the name as given and then with capitals, "x-trace-id" and "X-Trace-Id"; other spellings
  // are not found. An empty header counts as absent.
  const read = (name: string) => headers[name] || headers[name.replace(/(^|-)\w/g, (letter) => letter.toUpperCase())];
  const traceId = read("x-trace-id");
  const spanId = read("x-span-id");
  // The x- headers go first because they hold the ids unpadded. Both are needed, otherwise
  // traceparent decides.
  if (traceId && spanId) {
    return {
      traceId,
      spanId,
      parentSpanId: read("x-parent-span-id"),
      correlationId: read("x-correlation-id") ?? `corr_${traceId.slice(-8)}`,
    };
  }
  const [version, trace, span, flags] = read("traceparent")?.split("-") ?? [];
  if (version !== "00" || trace === undefined || span === undefined || flags === undefined) return null;
  // Takes the first eight characters, unlike the branch above, as the last ones may be zeros that
  // injectCarrier appended.
  return { traceId: trace, spanId: span, correlationId: `corr_${trace.slice(0, 8)}` };
}

/** The spans of one trace, or of all; without a tenant argument those of every tenant that the actor may see. */
export function getTraces(traceId?: string | null, tenantId?: string | null, actor?: TelemetryActor): TraceSpan[] {
  assertTenantAccess(tenantId, actor);
  const isSeen = seenBy(actor);
  const { traces } = memory.now;
  if (traceId) return (traces.get(traceId) ?? []).filter(isSeen);
  // An undefined tenant means no filter by tenant, while null picks the spans that were started
  // without one.
  return [...traces.values()]
    .flat()
    .filter((span) => isSeen(span) && (tenantId === undefined || span.tenantId === tenantId));
}

export interface TraceWaterfall {
  rootSpan: TraceSpan;
  /** All other spans, at any depth, in the order in which they were started. */
  children: TraceSpan[];
  totalDurationMs: number;
}

export function getTraceWaterfall(traceId: string, actor?: TelemetryActor): TraceWaterfall | null {
  const spans = memory.now.traces.get(traceId) ?? [];
  // The true root may have been dropped or may live in another program; then the oldest span kept
  // here stands in for it.
  const rootSpan = spans.find(({ parentSpanId }) => !parentSpanId) ?? spans[0];
  if (!rootSpan) return null;
  // One span of another tenant closes the whole trace, where getTraces would only leave spans out.
  // Spans without a tenant bar nobody.
  if (!isPrivileged(actor) && spans.some(({ tenantId }) => tenantId && tenantId !== actor?.tenantId)) {
    throw new Refused("PERMISSION_DENIED", `IDOR Violation: Actor cannot inspect trace '${traceId}' from other tenant`);
  }
  // The root's own duration is the total if it is finished and above 0, otherwise the longest
  // finished span, and at least 1. With the root still running and children of 40 and 25 ms the
  // total is 40.
  return {
    rootSpan,
    children: spans.filter((span) => span !== rootSpan),
    totalDurationMs: rootSpan.durationMs || Math.max(1, ...spans.map(({ durationMs = 0 }) => durationMs)),
  };
}
