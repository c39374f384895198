import { useCallback, useEffect, useRef, useState } from "react";
import { callServer } from "../../utils/callServer.ts";

export type WhatsAppStatus = "DISCONNECTED" | "CONNECTING" | "QR_READY" | "CONNECTED";

export interface WhatsAppLink {
  status: WhatsAppStatus;
  /** The picture to scan while the link is being made. */
  qrDataUrl: string | null;
  phoneNumber: string | null;
  displayName: string | null;
  lastError: string | null;
}

const notLinked: WhatsAppLink = {
  status: "DISCONNECTED",
  qrDataUrl: null,
  phoneNumber: null,
  displayName: null,
  lastError: null,
};

const readLink = (answer: Partial<WhatsAppLink>, status: WhatsAppStatus): WhatsAppLink => ({
  status: answer.status || status,
  qrDataUrl: answer.qrDataUrl ?? null,
  phoneNumber: answer.phoneNumber ?? null,
  displayName: answer.displayName ?? null,
  lastError: answer.lastError ?? null,
});

const calmMs = 15_000;
const watchingMs = 2_500;

/**
 * The link of the shop's WhatsApp, asked once for header and sidebar together: every 15 seconds,
 * and faster while somebody is about to scan the code. Without a business id nothing is asked.
 */
export function useWhatsAppLink(businessId: string | undefined, isWatching: boolean) {
  const [link, setLink] = useState(notLinked);
  const [isLinking, setLinking] = useState(false);
  const everyMs = isWatching || link.status === "CONNECTING" || link.status === "QR_READY" ? watchingMs : calmMs;
  const shop = useRef(businessId);
  shop.current = businessId;

  const refresh = useCallback(async (): Promise<WhatsAppLink | null> => {
    if (!businessId) return null;
    const answer = await callServer<Partial<WhatsAppLink>>("/api/tenants/whatsapp/status", { businessId });
    if (!answer.success || shop.current !== businessId) return null;
    const now = readLink(answer, "DISCONNECTED");
    setLink((old) => (JSON.stringify(old) === JSON.stringify(now) ? old : now));
    return now;
  }, [businessId]);

  useEffect(() => {
    void refresh();
  }, [refresh]);

  useEffect(() => {
    const timer = setInterval(() => {
      if (document.visibilityState !== "hidden") void refresh();
    }, everyMs);
    const onStatus = (event: Event) => {
      const status = (event as CustomEvent<WhatsAppStatus | undefined>).detail;
      if (status) setLink((old) => ({ ...old, status }));
    };
    window.addEventListener("zr:whatsapp-status-updated", onStatus);
    return () => {
      clearInterval(timer);
      window.removeEventListener("zr:whatsapp-status-updated", onStatus);
    };
  }, [refresh, everyMs]);

  /** Asks for a code to scan, unless the shop is linked already or about to be. */
  const connect = useCallback(async () => {
    const now = (await refresh()) ?? link;
    if (!businessId || now.status !== "DISCONNECTED") return;
    setLinking(true);
    const answer = await callServer<Partial<WhatsAppLink>>("/api/tenants/whatsapp/connect", {
      method: "POST",
      businessId,
    });
    setLinking(false);
    if (shop.current !== businessId) return;
    if (answer.success) setLink(readLink(answer, "CONNECTING"));
    else setLink((old) => ({ ...old, lastError: answer.message }));
  }, [businessId, link, refresh]);

  return { link, isLinking, connect };
}
