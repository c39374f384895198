/** What page and server say to each other about a shop's WhatsApp. */

export type WhatsAppTemplateCategory = "BILL_RECEIPT" | "OFFER_PROMO" | "UDHAAR_REMINDER" | "WELCOME";

/** `URL` opens a link, `AUTO_REPLY` is answered with its text, `MENU_LIST` with the shop's live menu. */
export interface WhatsAppQrButton {
  id: string;
  type: "URL" | "AUTO_REPLY" | "MENU_LIST";
  label: string;
  url?: string;
  triggerKeyword?: string;
  autoReplyText?: string;
}

export interface WhatsAppQrTemplate {
  id: string;
  name: string;
  category: WhatsAppTemplateCategory;
  /** May hold placeholders such as "{shop_name}". */
  body: string;
  isDefault: boolean;
  buttons: WhatsAppQrButton[];
  updatedAt: string;
}

export interface WhatsAppBotLogEntry {
  id: string;
  customerPhone: string;
  customerName?: string;
  incomingText: string;
  replyText: string;
  matchedType: "MENU_ORDER" | "MENU_LIST" | "AUTO_REPLY";
  orderNumber?: string;
  createdAt: string;
}

/** A shop's WhatsApp settings: what its messages say and where its reports go. */
export interface WhatsAppShopConfig {
  callPhone: string;
  customTagline: string;
  shopAddress: string;
  customButtons: { label: string; url: string }[];
  autoSendOnBill: boolean;
  autoSendOnVendorPayout: boolean;
  nightlyClosingEnabled: boolean;
  ownerWhatsAppPhone?: string;
  ownerEmail?: string;
  gbpReviewLink?: string;
  gbpPlaceId?: string;
  gbpBusinessName?: string;
  autoIncludeGbpReviewInBill: boolean;
  templates: WhatsAppQrTemplate[];
  recentBotLogs: WhatsAppBotLogEntry[];
}

export interface WhatsAppSessionStatus {
  status: "DISCONNECTED" | "CONNECTING" | "QR_READY" | "CONNECTED";
  /** The pairing code as an image, only while it waits to be scanned and only for those who may link. */
  qrDataUrl: string | null;
  phoneNumber: string | null;
  displayName: string | null;
  lastError: string | null;
  buttonConfig: WhatsAppShopConfig | null;
}

export interface WhatsAppSendResult {
  sent: boolean;
  provider: "WHATSAPP_QR_SESSION" | "WA_LINK_FALLBACK" | "NO_PHONE";
  /** Opens a chat with the same text, for the shop to send itself. */
  fallbackUrl?: string;
  error?: string;
}

/** The error of every message while no phone is linked. */
export const whatsAppNotLinked = "Shop WhatsApp is not connected yet.";

/** One numbered line of the menu that customers order from. */
export interface WhatsAppMenuItem {
  index: number;
  id: string;
  name: string;
  category: string;
  price: number;
  isVeg: boolean;
}

/** The shop as its messages show it. */
export interface LiveShopProfile {
  shopName: string;
  shopAddress: string;
  tagline: string;
  ownerPhone: string;
}
