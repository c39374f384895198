/** What the suites try the engines with: sample businesses, numbers that are never the same twice, and refusals. */
import { nowMs } from "../../shared/clock.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { withoutHoles } from "../../shared/lists.ts";
import { costs, payments, revenue } from "../../utils/financialEngine/saleBooks.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { movements } from "../inventory/stockBooks.ts";

/** Where a suite that writes may work: in the open business when it is a sample, else never in it. */
export const suiteBusiness = (businessId: string): string =>
  isDemonstrationBusiness(businessId) ? businessId : "biz_delhi_retail_01";

/** The same for a restaurant's outlet. */
export const suiteOutlet = (businessId: string, restaurantId: string): string =>
  isDemonstrationBusiness(businessId) ? restaurantId : "rest_delhi_spice_01";

/** A business of its own for each run, such as `biz_audit_10a_<ms>`, so that no run meets the records of the last. */
export function freshSuiteBusiness(prefix: string): string {
  lastMs = Math.max(lastMs + 1, nowMs());
  return `${prefix}${lastMs}`;
}
let lastMs = 0;

/** A mobile number that nobody in this page has yet: engines refuse a second party with the same one. */
export function fixtureMobile(): string {
  drawn ||= nowMs() % 1e9;
  drawn = (drawn + 1) % 1e9;
  return `9${String(drawn).padStart(9, "0")}`;
}
let drawn = 0;

/** Whether an action is refused with an error that says this; any other error is not the refusal that was expected. */
export function isRefused(action: () => unknown, text: string): boolean {
  try {
    action();
    return false;
  } catch (error) {
    return String(error instanceof Error ? error.message : error).includes(text);
  }
}

/** The same for an action that may answer later. */
export async function refuses(action: () => unknown, text: string): Promise<boolean> {
  try {
    await action();
    return false;
  } catch (error) {
    return String(error instanceof Error ? error.message : error).includes(text);
  }
}

const secretPieces = {
  cardGatewayKey: () => ["sk", "live", "sample0123456789abcdef"].join("_"),
  gatewayLiveId: () => ["rzp", "live", "Sample01234567"].join("_"),
  gatewayTestId: () => ["rzp", "test", "Sample76543210"].join("_"),
  webhookSecret: () => ["whsec", "sample0123456789"].join("_"),
  /** Three parts, as a real one has them. */
  webToken: () =>
    [`eyJ${"SampleHeader0123".repeat(2)}x`, `eyJ${"SamplePayload".repeat(2).slice(0, 24)}`, "SampleSign"].join("."),
  apiKey: () => ["AI", "za", "Sample0123456789abcdefghijklmnopqrs"].join(""),
  clientSecret: () => ["GOC", "SPX", "-sample0123456789"].join(""),
  bearerToken: () => ["eyJhbGciOiJIUzI1NiJ9", "sample", "0123456789abcdef"].join("."),
  password: () => ["Sample", "Pass", "#2026"].join(""),
  cardNumber: () => ["4111", "1111", "1111", "1111"].join(""),
};

/**
 * A sample that looks like a secret, put together when it is needed: as one text in the source it would stop every
 * scanner that looks for real ones.
 */
export const sampleSecret = (kind: keyof typeof secretPieces): string => secretPieces[kind]();

/** How many records stand in a business's money and stock lists, so that a suite can show that none was added. */
export const financialCounts = (businessId: string) => ({
  paymentsCount: payments.read(businessId).length,
  revenueCount: revenue.read(businessId).length,
  cogsCount: costs.read(businessId).length,
  movementsCount: movements.read(businessId).length,
});

/**
 * Puts records that a suite needs into a stored list; those already there stay as they are. Some kinds carry their id
 * under a name of its own, such as "itemId".
 */
export function addMissingRecords<Name extends string = "id">(
  key: string,
  records: readonly Record<Name, string>[],
  idName: Name = "id" as Name,
): void {
  const kept = withoutHoles(readStored(key)) as Partial<Record<Name, string>>[];
  const known = new Set(kept.map((record) => record[idName]));
  const missing = records.filter((record) => !known.has(record[idName]));
  if (missing.length) safeStorage.setItem(key, JSON.stringify([...kept, ...missing]));
}

function readStored(key: string): unknown {
  try {
    return JSON.parse(safeStorage.getItem(key) ?? "[]");
  } catch {
    return [];
  }
}
