/** A new password for someone who forgot the old one, proven by a code in their registered mailbox. */
import { eq } from "drizzle-orm";
import { db } from "../../db/client.ts";
import { session, user } from "../../db/schema.ts";
import { clientAddress } from "../http/clientAddress.ts";
import { type Call, refuse } from "../http/route.ts";
import { hashOtpCode, isCode, requireAccepted, requireOtpSecret } from "./codes.ts";
import { consumeCode } from "./databaseStore.ts";
import { countingGuesses } from "./guessing.ts";
import { firstText, readIdentifier } from "./identifiers.ts";
import { requirePasswordStore } from "./profile.ts";
import { hashStaffPassword } from "./secrets.ts";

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

  const { person } = await countingGuesses(identifier.key, clientAddress(request), async () => {
    // Hashed before the transaction begins: others wait for its end.
    const passwordHash = await hashStaffPassword(newPassword);
    const result = await db.transaction(async (tx) => {
      const opened = await consumeCode(tx, identifier.key, hashOtpCode(identifier.key, code));
      if (typeof opened === "string") return opened;
      const [person] = await tx.update(user).set({ passwordHash }).where(eq(user.id, opened.userId)).returning();
      // Whoever was signed in with the old password has to come back with the new one.
      await tx.delete(session).where(eq(session.userId, opened.userId));
      return { person };
    });
    return requireAccepted(result, texts);
  });
  if (!person) refuse(404, "ACCOUNT_NOT_FOUND", "No registered Quenvo account found for this Gmail / Mobile.");
  return { message: `Password reset successfully for ${person.fullName}! You can now sign in with your new password.` };
}

const texts = {
  expired: "OTP expired or not found. Request a new OTP.",
  exhausted: "Too many wrong attempts. Request a new OTP.",
  wrong: "Incorrect OTP. Please try again.",
};
