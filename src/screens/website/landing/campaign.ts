/** Which advert brought this visitor, kept for the tab so that a later enquiry can name it. */
import { scrubAddress } from "../../../engines/measurement/scrub.ts";
import { nowMs } from "../../../shared/clock.ts";
import { ordinaryStore } from "../../../utils/documents/ordinaryStore.ts";

export interface CampaignParams {
  utmSource: string;
  utmMedium: string;
  utmCampaign: string;
  utmContent: string;
  utmTerm: string;
  fbclid: string;
}

const sessionKey = "zr_utm_tracking";
const names: Readonly<Record<keyof CampaignParams, string>> = {
  utmSource: "utm_source",
  utmMedium: "utm_medium",
  utmCampaign: "utm_campaign",
  utmContent: "utm_content",
  utmTerm: "utm_term",
  fbclid: "fbclid",
};
const fieldsFrom = (read: (field: keyof CampaignParams) => unknown): CampaignParams =>
  Object.fromEntries(
    Object.keys(names).map((field) => [field, String(read(field as keyof CampaignParams) ?? "").trim()]),
  ) as unknown as CampaignParams;
const none = fieldsFrom(() => "");

/** Those of this address, else those that the tab remembers. */
export function captureCampaign(search: string): CampaignParams {
  // Whoever has refused marketing is followed by nothing, also not within his own tab.
  if (isMarketingRefused()) return forget();
  const query = new URLSearchParams(search);
  const found = fieldsFrom((field) => query.get(names[field]));
  try {
    if (Object.values(found).some(Boolean)) {
      sessionStorage.setItem(sessionKey, JSON.stringify(found));
      return found;
    }
    const kept = JSON.parse(sessionStorage.getItem(sessionKey) ?? "null") as Partial<CampaignParams> | null;
    return kept ? fieldsFrom((field) => kept[field]) : none;
  } catch {
    return found;
  }
}

interface StoredChoice {
  status?: string;
  categories?: { MARKETING?: boolean };
  expiresAt?: string;
}

/** By the dining site's cookie choice, which holds for everything at this address. */
function isMarketingRefused(): boolean {
  try {
    const choice: StoredChoice | null = JSON.parse(ordinaryStore.get("festiqo_cookie_consent_v1") ?? "null");
    const isOver = !!choice?.expiresAt && Date.parse(choice.expiresAt) <= nowMs();
    return !!choice?.status && choice.status !== "UNDECIDED" && !isOver && choice.categories?.MARKETING !== true;
  } catch {
    return false;
  }
}

function forget(): CampaignParams {
  try {
    sessionStorage.removeItem(sessionKey);
  } catch {
    // Nothing can be kept there either.
  }
  return none;
}

export function isMetaAdsVisit({ fbclid, utmSource }: CampaignParams): boolean {
  const source = utmSource.toLowerCase();
  return (
    fbclid !== "" || source === "ig" || ["meta", "fb", "facebook", "instagram"].some((name) => source.includes(name))
  );
}

/** What an enquiry says of the way here; what is empty is left out. */
export function describeCampaign(captured: CampaignParams) {
  const isRefused = isMarketingRefused();
  const campaign = isRefused ? none : captured;
  const source = isMetaAdsVisit(campaign) ? "Meta Ads" : "Website";
  const { origin, pathname, href } = window.location;
  return {
    // The page's word for it, and the one that the server reads.
    source,
    sourceTag: source,
    ...Object.fromEntries(Object.entries(campaign).filter(([, value]) => value)),
    landingUrl: scrubAddress(isRefused ? `${origin}${pathname}` : href),
  };
}
