/** How a partner gets the code with which he chooses a new password. */
import { refused } from "../../shared/refused.ts";
import { requestPartnerPasswordReset } from "./accounts.ts";
import { savePartner } from "./savePartner.ts";

/** Answers whether the code is on its way. Until a shop connects a way to send it, there is none. */
type SendCode = (emailOrPhone: string, resetToken: string) => Promise<boolean>;

export const resetDelivery: { send: SendCode } = { send: async () => false };

/** The code itself goes only where the account's owner reads it, and never to the screen that asked. */
export async function sendResetCode(emailOrPhone: string) {
  const request = await savePartner(() => requestPartnerPasswordReset({ emailOrPhone }));
  if (!request.success) return request;
  if (await resetDelivery.send(emailOrPhone.trim(), request.resetToken)) return { success: true as const };
  return refused("NOT_SENT", "The reset code could not be sent: nothing here can send messages to partners yet.");
}
