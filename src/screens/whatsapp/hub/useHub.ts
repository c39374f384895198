/** What the hub knows of the shop's WhatsApp: its link, watched while the screen is open, and its settings. */
import { useCallback, useEffect, useRef, useState } from "react";
import { oneLineAddress } from "../../../shared/address.ts";
import { chatHost } from "../../../shared/phones.ts";
import type { WhatsAppSessionStatus, WhatsAppShopConfig } from "../../../shared/whatsapp.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { callServer } from "../../../utils/callServer.ts";
import type { BusinessProfile } from "../../../utils/onboardingEngine/index.ts";

/**
 * Required takes away the optional marks, so a form can count on every field being there; filled()
 * supplies the ones the server left out. The bot logs are kept in a state of their own.
 */
export type HubSettings = Omit<Required<WhatsAppShopConfig>, "recentBotLogs">;

const statusEvent = "zr:whatsapp-status-updated";
/**
 * The link is asked for every 2.5 seconds while it is being set up, and every 8 seconds otherwise.
 */
const watchingMs = 2_500;
const calmMs = 8_000;

export function useHub(businessId: string, shop: BusinessProfile) {
  const [link, setLink] = useState<WhatsAppSessionStatus>();
  const [isLoading, setLoading] = useState(true);
  const [warning, setWarning] = useState("");
  const [isBusy, setBusy] = useState(false);
  /** Nothing until the server has told them: blanks that nobody typed must not be saved over them. */
  const [settings, setSettings] = useState<HubSettings>();
  const [botLogs, setBotLogs] = useState<WhatsAppShopConfig["recentBotLogs"]>([]);
  // A ref, so that an answer arriving late can be held against the business that is open now. It
  // also lets check read the shop without depending on it: a new shop object for the same business
  // does not restart the polling.
  const opened = useRef({ businessId, shop, isFilled: false });
  // Done while rendering, before the effects for the new business run, so an answer still on its
  // way for the old one no longer matches. It also resets isFilled, which lets the new business
  // fill its own settings.
  if (opened.current.businessId !== businessId) opened.current = { businessId, shop, isFilled: false };

  const check = useCallback(async () => {
    if (!businessId) return setLoading(false);
    const answer = await callServer<WhatsAppSessionStatus>("/api/tenants/whatsapp/status", { businessId });
    // An answer for a business that has since been left is dropped whole. This comes before
    // setLoading, or the old answer would end the loading state of the new business.
    if (opened.current.businessId !== businessId) return;
    setLoading(false);
    if (!answer.success) {
      const { httpStatus } = answer;
      const says = `WhatsApp status check returned HTTP ${httpStatus}. You can still send via ${chatHost} fallback.`;
      // A status of 400 or more is put into words, so 503 gives "returned HTTP 503"; a failure
      // with a lower number clears the warning. The link keeps its last known state either way.
      setWarning(httpStatus >= 400 ? says : "");
      return;
    }
    setWarning("");
    setLink(answer);
    if (answer.status) window.dispatchEvent(new CustomEvent(statusEvent, { detail: answer.status }));
    // Settings are filled once per opened business. Without the isFilled test every later poll
    // would write the server's values over what the user is typing.
    if (!answer.buttonConfig || opened.current.isFilled) return;
    opened.current.isFilled = true;
    const { recentBotLogs, ...config } = answer.buttonConfig;
    setSettings(filled(config, opened.current.shop));
    setBotLogs(recentBotLogs);
  }, [businessId]);

  // check gets a new identity when businessId changes, so this runs on opening and on each change
  // of business. Clearing the settings first keeps one shop's values from being shown or saved
  // under another.
  useEffect(() => {
    setLink(undefined);
    setSettings(undefined);
    setLoading(true);
    void check();
  }, [check]);

  const isWaiting = link?.status === "CONNECTING" || link?.status === "QR_READY";
  // Depends on the yes or no of isWaiting and not on link, which is a new object after each
  // successful poll. Going from CONNECTING to QR_READY therefore keeps the running timer.
  useEffect(() => {
    const timer = setInterval(() => void check(), isWaiting ? watchingMs : calmMs);
    return () => clearInterval(timer);
  }, [check, isWaiting]);

  /** One thing at a time; a refusal says why and changes nothing. */
  const ask = async <Answer extends object>(route: string, body: object | undefined, done: string) => {
    setBusy(true);
    const answer = await callServer<Answer>(`/api/tenants/whatsapp/${route}`, {
      method: "POST",
      businessId,
      ...(body && { body }),
    });
    setBusy(false);
    showToast(answer.success ? done : answer.message, answer.success ? "success" : "error");
    return answer;
  };
  // The server's answer is itself the new session state, so the screen changes at once without
  // waiting for the next poll.
  const changeLink = async (route: "connect" | "disconnect", done: string) => {
    const answer = await ask<WhatsAppSessionStatus>(route, undefined, done);
    if (answer.success) setLink(answer);
  };

  return {
    businessId,
    link,
    status: link?.status ?? "DISCONNECTED",
    isLinked: link?.status === "CONNECTED",
    isLoading,
    warning,
    isBusy,
    settings,
    botLogs,
    setBotLogs,
    // Changes local state and sends nothing. Before the settings have arrived it leaves them
    // undefined, so a partial set can never pass for the whole.
    change: (changes: Partial<HubSettings>) => setSettings((before) => before && { ...before, ...changes }),
    connect: () =>
      changeLink("connect", "WhatsApp QR session started. Scan the QR code using WhatsApp Linked Devices."),
    disconnect: () => changeLink("disconnect", "Business WhatsApp disconnected."),
    /** Answers whether it was stored. */
    save: async (changes: Partial<HubSettings>, done: string): Promise<boolean> => {
      // Sends just the changes passed in, not the settings held in state; the caller decides what
      // is stored.
      const { success } = await ask("config", changes, done);
      if (success) void check();
      return success;
    },
  };
}

export type Hub = ReturnType<typeof useHub>;

/**
 * With || a blank counts as missing: a callPhone of "" becomes the owner's mobile, and "" if there
 * is none. The review link and place ID have nothing to fall back on in the profile, so ?? merely
 * turns a missing value into "". The spread comes first so that these fields win over the raw
 * config.
 */
function filled(config: Omit<WhatsAppShopConfig, "recentBotLogs">, shop: BusinessProfile): HubSettings {
  return {
    ...config,
    callPhone: config.callPhone || shop.ownerMobile || "",
    customTagline: config.customTagline || shop.tagline || "",
    shopAddress: config.shopAddress || oneLineAddress({ ...shop.address, postalCode: "" }),
    ownerWhatsAppPhone: config.ownerWhatsAppPhone || shop.ownerMobile || "",
    ownerEmail: config.ownerEmail || shop.ownerEmail || "",
    gbpReviewLink: config.gbpReviewLink ?? "",
    gbpPlaceId: config.gbpPlaceId ?? "",
    gbpBusinessName: config.gbpBusinessName || shop.businessName,
  };
}
