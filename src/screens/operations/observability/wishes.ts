/** Which of the loaded log entries the operator wants to see. */
import type { ObservabilityLogEntry } from "../../../engines/operations/index.ts";

/**
 * All three wishes must hold for an entry to be shown.
 */
export interface LogWishes {
  level: string;
  component: string;
  search: string;
}

/**
 * Stands for no limit, for level and component alike, so no real level or component may bear this
 * name.
 */
export const everything = "ALL";
export const noWishes: LogWishes = { level: everything, component: everything, search: "" };

export const levels = ["DEBUG", "INFO", "WARN", "ERROR", "CRITICAL"];
export const components = [
  "HTTP_API",
  "BACKGROUND_WORKER",
  "SCHEDULER",
  "PAYMENT_GATEWAY",
  "DATABASE",
  "WEBHOOK_DISPATCHER",
  "INTEGRATION_HUB",
  "ALERT_ENGINE",
  "AUTH_SERVICE",
  "RESTAURANT_ENGINE",
  "COMMERCE_ENGINE",
  "SYSTEM",
];

export function logsThat(
  logs: readonly ObservabilityLogEntry[],
  { level, component, search }: LogWishes,
): ObservabilityLogEntry[] {
  // A search of nothing but spaces counts as none. Otherwise the text is lowered once here and
  // compared with lowered fields, spaces included.
  const wanted = search.trim() ? search.toLowerCase() : "";
  // A missing field is passed over by `text?.` and cannot match. Metadata is searched as JSON, so
  // its key names are found as well as its values.
  return logs.filter(
    (entry) =>
      (level === everything || entry.level === level) &&
      (component === everything || entry.component === component) &&
      (!wanted ||
        [entry.eventName, entry.errorMessage, entry.correlationId, JSON.stringify(entry.metadata)].some((text) =>
          text?.toLowerCase().includes(wanted),
        )),
  );
}
