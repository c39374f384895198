/**
 * The page's way to the server: one question, one answer. A refusal and a lost network are answers too, with a sentence
 * for the person at the till, so nothing here throws. `useServer` brings an answer into a screen.
 */
import { apiFetch } from "./apiBase.ts";

export interface ServerCall {
  /** POST with a body and GET without one, unless named. */
  method?: string;
  body?: object | undefined;
  /** The shop in question, where it may be another one than the session's. */
  businessId?: string | undefined;
  headers?: Record<string, string>;
  /** Ends the waiting: `AbortSignal.timeout(8000)`. */
  signal?: AbortSignal;
  /** Said when the server refuses without words of its own ... */
  refused?: string;
  /** ... and when no answer came, or none that can be read. */
  lost?: string;
}

export interface Refusal {
  success: false;
  message: string;
  /** The server's code for the reason, such as "SHOP_NOT_FOUND". */
  error?: string;
  /** 0 when no answer came at all: then nobody knows what became of the call. */
  httpStatus: number;
}

/** A refusal may bring a part of the answer, such as the link of a message that was not sent. */
export type ServerAnswer<Answer> = ({ success: true; httpStatus: number } & Answer) | (Refusal & Partial<Answer>);

const refusedWithoutWords = "Server ne yeh nahi kiya. Dobara try karein.";
const notReached = "Server tak baat nahi pahunchi. Internet check karke dobara try karein.";
const noInternet = "Internet nahi hai. Connection check karke dobara try karein.";

export async function callServer<Answer extends object = Record<never, never>>(
  path: string,
  call: ServerCall = {},
): Promise<ServerAnswer<Answer>> {
  const { method = call.body ? "POST" : "GET", refused = refusedWithoutWords } = call;
  let httpStatus = 0;
  try {
    const response = await ask(path, { ...call, method });
    httpStatus = response.status;
    const answer = await response.json();
    if (typeof answer !== "object" || !answer) throw new TypeError("Not an answer");
    if (response.ok && answer.success !== false) return { ...answer, success: true, httpStatus };
    return { ...answer, success: false, httpStatus, message: answer.message || refused };
  } catch {
    return lostAnswer(httpStatus, refused, call.lost) as Refusal & Partial<Answer>;
  }
}

/** The same for a file, such as a PDF; of a refusal only the caller's own words are told. */
export async function fetchServerFile(
  path: string,
  call: ServerCall = {},
): Promise<{ success: true; file: ArrayBuffer } | Refusal> {
  const { refused = refusedWithoutWords } = call;
  let httpStatus = 0;
  try {
    const response = await ask(path, { ...call, method: "GET" });
    httpStatus = response.status;
    if (response.ok) return { success: true, file: await response.arrayBuffer() };
    return { success: false, httpStatus, message: refused };
  } catch {
    return lostAnswer(httpStatus, refused, call.lost);
  }
}

const ask = (path: string, { method = "GET", body, businessId, headers, signal }: ServerCall): Promise<Response> =>
  apiFetch(path, {
    method,
    headers: { ...headers, ...(businessId && { "x-tenant-id": businessId }) },
    ...(body && { body: JSON.stringify(body) }),
    ...(signal && { signal }),
  });

function lostAnswer(httpStatus: number, refused: string, lost = notReached): Refusal {
  // A browser's own words for this, or a parser's, help nobody at a counter.
  const isOffline = httpStatus === 0 && typeof navigator !== "undefined" && navigator.onLine === false;
  return { success: false, httpStatus, message: isOffline ? noInternet : httpStatus >= 400 ? refused : lost };
}
