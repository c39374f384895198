/**
 * A small client for the server's data routes. Reads answer or fail; a write that fails waits in an outbox of the page
 * until somebody replays it.
 */

import { nowIso } from "../shared/clock.ts";
import { newId } from "../shared/ids.ts";
import { Refused } from "../shared/refused.ts";
import { getApiBaseUrl, getStoredAuthToken } from "./apiBase.ts";
import { readJson, writeJson } from "./documents/index.ts";
import { safeStorage } from "./safeStorage.ts";

/**
 * Unsent writes lie under this key between page loads; under another name they would no longer be
 * found.
 */
export const OFFLINE_QUEUE_KEY = "tolvenu_offline_sync_queue_v1";
export const ACTIVE_TENANT_KEY = "tolvenu_active_tenant_id";
export const SESSION_TOKEN_KEY = "tolvenu_session_token";

/**
 * Entries are stored as JSON, so a body has to survive that. It is kept as a value, not as text,
 * because `request` turns it into text again at each replay.
 */
export interface OfflineMutation {
  id: string;
  /**
   * The shop that was active when the write failed; a replay may happen while another one is open.
   */
  tenantId: string;
  method: string;
  endpoint: string;
  body?: unknown;
  timestamp: string;
  /** Failed replays so far. */
  retries: number;
}

/** What a failed write answers in place of the server. */
export interface OutboxReceipt {
  /**
   * A caller that looks at `success` alone takes a queued write for a finished one;
   * `offlineQueued` tells them apart.
   */
  success: true;
  offlineQueued: true;
  message: string;
  /**
   * The body as it was sent, with nothing in it from the server.
   */
  data: unknown;
}

export interface RequestOptions {
  method?: string;
  body?: unknown;
  headers?: Record<string, string>;
  /**
   * Set by the replay: its entry is still in the outbox, and a failure would otherwise queue it a
   * second time.
   */
  skipQueueOnFailure?: boolean;
}

/** An entry that fails this often is given up. */
const mostReplays = 5;

let baseUrl = "";
/**
 * Used when storage holds no shop.
 */
let currentActiveTenantId = "biz_default";

// biome-ignore lint/complexity/noStaticOnlyClass: one client for the whole page; nothing constructs it.
export class ApiClient {
  static setBaseUrl(address: string): void {
    // Endpoints begin with a slash, so the address must not end in one: "srv//" and "/api/x"
    // become "srv/api/x".
    baseUrl = address.replace(/\/+$/, "");
  }

  static getTenantId(): string {
    return safeStorage.getItem(ACTIVE_TENANT_KEY) || currentActiveTenantId;
  }

  static setTenantId(tenantId: string): void {
    currentActiveTenantId = tenantId;
    safeStorage.setItem(ACTIVE_TENANT_KEY, tenantId);
  }

  static isOnline(): boolean {
    // Only a plain `false` means offline; without a navigator the answer is true. `request` does
    // not ask here, it simply tries.
    return globalThis.navigator?.onLine !== false;
  }

  /**
   * The order of the spreads is the rule: a caller's headers replace the content type and the
   * active shop, which is how a replay names its own shop, but a known token replaces the caller's
   * Authorization.
   */
  static getHeaders(extra: Record<string, string> = {}): Record<string, string> {
    const token = safeStorage.getItem(SESSION_TOKEN_KEY) || getStoredAuthToken();
    return {
      "Content-Type": "application/json",
      "x-tenant-id": ApiClient.getTenantId(),
      ...extra,
      ...(token && { Authorization: `Bearer ${token}` }),
    };
  }

  /**
   * A write that fails normally resolves with an `OutboxReceipt` in place of `T`, and the cast
   * hides this from the compiler. Callers of `post`, `put` and `delete` should look for
   * `offlineQueued` before they use fields of the answer.
   */
  static async request<T = unknown>(path: string, options: RequestOptions = {}): Promise<T> {
    const { method = "GET", body, headers, skipQueueOnFailure = false } = options;
    // The outbox keeps this form with its slash, while messages quote the path as it was given.
    const endpoint = path.startsWith("/") ? path : `/${path}`;
    try {
      // An address given to `setBaseUrl` goes first; otherwise `getApiBaseUrl` is asked at each
      // call.
      const response = await fetch(`${baseUrl || getApiBaseUrl()}${endpoint}`, {
        method,
        headers: ApiClient.getHeaders(headers),
        ...(body !== undefined && { body: JSON.stringify(body) }),
      });
      // A body that is not JSON becomes an empty object, so a successful call still answers and a
      // failed one falls through to its status.
      const answer = await response.json().catch(() => ({}));
      if (response.ok) return answer as T;
      // Thrown inside the `try`, so a write the server refuses takes the same way into the outbox
      // as one that never arrived.
      throw new Refused("WRONG_STATE", answer?.message || answer?.error || `HTTP ${response.status} on ${path}`);
    } catch (failure) {
      if (method === "GET" || skipQueueOnFailure) throw failure;
      const reason = failure instanceof Error ? failure.message : String(failure);
      console.warn(`[ApiClient] Network request failed for ${method} ${path}, queueing offline mutation:`, reason);
      const tenantId = ApiClient.getTenantId();
      const id = newId("mut", 5);
      // Starts at 0, because the first attempt is not a replay.
      ApiClient.enqueueMutation({ id, tenantId, method, endpoint, body, timestamp: nowIso(), retries: 0 });
      const message = "Mutation stored in offline outbox. Will synchronize when online.";
      const receipt: OutboxReceipt = { success: true, offlineQueued: true, message, data: body };
      return receipt as T;
    }
  }

  static get<T = unknown>(path: string, headers?: Record<string, string>): Promise<T> {
    return ApiClient.request<T>(path, { method: "GET", headers });
  }

  static post<T = unknown>(path: string, body?: unknown, headers?: Record<string, string>): Promise<T> {
    return ApiClient.request<T>(path, { method: "POST", body, headers });
  }

  static put<T = unknown>(path: string, body?: unknown, headers?: Record<string, string>): Promise<T> {
    return ApiClient.request<T>(path, { method: "PUT", body, headers });
  }

  static delete<T = unknown>(path: string, headers?: Record<string, string>): Promise<T> {
    return ApiClient.request<T>(path, { method: "DELETE", headers });
  }

  static enqueueMutation(mutation: OfflineMutation): void {
    // Reads and writes back the whole list without an `await` between, so no other call on this
    // page can slip in and lose its entry.
    writeJson(OFFLINE_QUEUE_KEY, [...ApiClient.getOfflineQueue(), mutation]);
  }

  static getOfflineQueue(): OfflineMutation[] {
    return readJson<OfflineMutation[]>(OFFLINE_QUEUE_KEY, []);
  }

  static clearOfflineQueue(): void {
    // Drops the unsent writes for good.
    safeStorage.removeItem(OFFLINE_QUEUE_KEY);
  }

  /** Replays the outbox in order, one entry after the other. */
  static async syncOfflineQueue(): Promise<{ processed: number; succeeded: number; failed: number }> {
    // A snapshot: what is queued while the loop waits is left for the next replay.
    const entries = ApiClient.getOfflineQueue();
    const failures = new Map<string, number>();
    for (const { id, endpoint, method, body, tenantId, retries } of entries) {
      const headers = { "x-tenant-id": tenantId };
      // Each request is awaited before the next starts, which keeps the order. A failure is only
      // noted, so the entries after it are still sent.
      await ApiClient.request(endpoint, { method, body, headers, skipQueueOnFailure: true }).catch(() =>
        failures.set(id, retries + 1),
      );
    }
    if (entries.length > 0) keepFailed(new Set(entries.map(({ id }) => id)), failures);
    // Given-up entries count as failed too: of 2 entries with 1 failure, 1 succeeded.
    return { processed: entries.length, succeeded: entries.length - failures.size, failed: failures.size };
  }
}

/** Takes replayed entries out; what was queued meanwhile stays. */
function keepFailed(replayed: ReadonlySet<string>, failures: ReadonlyMap<string, number>): void {
  // Reads the outbox again instead of using the snapshot, or entries added during the replay would
  // be overwritten.
  const left = ApiClient.getOfflineQueue().flatMap((entry) => {
    if (!replayed.has(entry.id)) return [entry];
    const retries = failures.get(entry.id);
    // Replayed and not among the failures means it was sent, so it leaves the outbox.
    if (retries === undefined) return [];
    // With a limit of 5, an entry failing for the fourth time stays with `retries` 4; the fifth
    // failure drops it, leaving only the console message.
    if (retries < mostReplays) return [{ ...entry, retries }];
    console.error(`[ApiClient] Gave up ${entry.method} ${entry.endpoint} (${entry.id}) after ${retries} replays`);
    return [];
  });
  writeJson(OFFLINE_QUEUE_KEY, left);
}
