import { COMPANY_CONTACT as company } from "../../config/companyContact.ts";
import { apiUrl } from "../../utils/apiAddress.ts";

const call = company.primaryPhoneDisplay && ` or call ${company.primaryPhoneDisplay}`;
const notSent = `Submission failed. Please try again${call}.`;
const longestMs = 30_000;
/** Said where nobody could call back. */
export const notAPhone = "Enter a valid 10-digit Mobile Number.";

/**
 * Hands an enquiry to the platform's people. Answers nothing when it has arrived, else a sentence for the visitor. It
 * needs no code that is fetched first: of a page that was opened before a release, the server may have none left.
 */
export async function sendLead(lead: object, refused: string): Promise<string | undefined> {
  try {
    const response = await fetch(apiUrl("/api/public/leads"), {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(lead),
      signal: AbortSignal.timeout(longestMs),
    });
    // A hotel's or a train's own sign-in page answers everything with "200 OK".
    const answer = await response.json().catch(() => undefined);
    return answer?.success ? undefined : answer?.message || refused;
  } catch {
    return notSent;
  }
}
