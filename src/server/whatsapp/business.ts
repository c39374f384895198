/** WhatsApp Business from the server, which alone holds the provider's token. */
import { reachCloudApiBy } from "../../utils/whatsappBusiness/providers.ts";
import { settings } from "../settings.ts";

reachCloudApiBy(() => settings.whatsAppCloudApi);

export { isCustomerOptedOut } from "../../utils/whatsappBusiness/consent.ts";
export { sendWhatsAppMessage } from "../../utils/whatsappBusiness/messages.ts";
