import { COMPANY_CONTACT as company } from "../../config/companyContact.ts";

const call = company.primaryPhoneDisplay && ` or call ${company.primaryPhoneDisplay}`;
const notSent = `Submission failed. Please try again${call}.`;
/** Said where nobody could call back. */
export const notAPhone = "Enter a valid 10-digit Mobile Number.";

/** Hands an enquiry to the platform's people. Answers nothing when it has arrived, else a sentence for the visitor. */
export async function sendLead(body: object, refused: string): Promise<string | undefined> {
  try {
    // Fetched when the first visitor asks something: with it come the shop's sign-in and stores.
    const { callServer } = await import("../../utils/callServer.ts");
    const answer = await callServer("/api/public/leads", { body, refused, lost: notSent });
    return answer.success ? undefined : answer.message;
  } catch {
    return notSent;
  }
}
