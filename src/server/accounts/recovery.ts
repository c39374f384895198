/** A new password for someone who forgot the old one, proven by a code in their registered mailbox. */
import { db } from "../../db/client.ts";
import { type Call, refuse } from "../http/route.ts";
import { isCode, reachOf, requireAccepted, requireOtpSecret, tryCode } from "./codes.ts";
import { countingGuesses, noteNewSecret } from "./guessing.ts";
import { firstText, readIdentifier } from "./identifiers.ts";
import { requirePasswordStore } from "./profile.ts";
import { hashStaffPassword } from "./secrets.ts";
import { accounts } from "./store.ts";

export async function resetForgottenPassword({ body, request }: Call) {
  const identifier = readIdentifier(firstText(body, "identifier", "email", "phone"));
  const code = firstText(body, "otp");
  const newPassword = firstText(body, "newPassword");
  if (!identifier || !isCode(code)) {
    refuse(400, "VALIDATION_ERROR", "Valid Registered Gmail / Mobile / Username and 6-digit OTP are required.");
  }
  if (newPassword.length < 4) {
    refuse(400, "VALIDATION_ERROR", "New Password (or 4-digit Staff PIN) must be at least 4 characters.");
  }
  requirePasswordStore();
  requireOtpSecret();

  const { door, fullName } = await countingGuesses(request, async () => {
    // Hashed before the transaction begins: others wait for its end.
    const passwordHash = await hashStaffPassword(newPassword);
    // A password that cannot be stored gives the code back.
    const result = await db.transaction(async () => {
      const opened = await tryCode(request, identifier.key, code);
      if (typeof opened === "string") return opened;
      const account = await accounts().findById(opened.userId);
      const { isShopOnly } = reachOf(opened, account);
      const place = account?.memberships.find(({ tenantId }) => tenantId === opened.tenantId);
      // Whoever was signed in with the old password has to come back with the new one.
      await accounts().removeSessionsOf(opened.userId);
      if (isShopOnly) await accounts().changeShopPassword(place!.id, passwordHash);
      else await accounts().changeUser(opened.userId, { passwordHash });
      return { door: isShopOnly ? opened : { ...opened, tenantId: null }, fullName: account!.user.fullName };
    });
    return requireAccepted(result, texts);
  });
  await noteNewSecret(door);
  return {
    message: `Password reset successfully for ${fullName}! You can now sign in with your new password.`,
  };
}

const texts = {
  expired: "OTP expired or not found. Request a new OTP.",
  exhausted: "Too many wrong attempts. Request a new OTP.",
  wrong: "Incorrect OTP. Please try again.",
};
