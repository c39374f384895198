import { PRODUCTION_API_ORIGIN } from "../../utils/apiBase.ts";

type Page = Pick<Location, "origin">;

/** Whether a guest's phone can open this page's own address. */
export const isReachable = (page: Page = window.location): boolean =>
  page.origin.startsWith("http") && !/127\.0\.0\.1|localhost/.test(page.origin);

/** No phone can reach a page that runs on the shop's own PC, so what is sent to one leads to the shop's public address. */
export const originForPhones = (publicOrigin = PRODUCTION_API_ORIGIN, page: Page = window.location): string =>
  ((isReachable(page) ? "" : publicOrigin) || page.origin).replace(/\/+$/, "");

export const buildQrOrderUrl = (
  slug: string,
  tableId: string,
  page: Page = window.location,
  publicOrigin = PRODUCTION_API_ORIGIN,
): string => `${originForPhones(publicOrigin, page)}${qrOrderPath(slug, tableId)}`;

export const qrOrderPath = (slug: string, tableId: string): string =>
  `/order/${encodeURIComponent(slug)}/${encodeURIComponent(tableId)}`;
