import { apiUrl } from "../apiAddress.ts";

/** Where a provider reports on a business's messages. */
export const webhookUrlOf = (businessId: string): string =>
  apiUrl(`/v1/webhooks/whatsapp/${encodeURIComponent(businessId)}`);
