/**
 * Keys for which the operator pays by the question. Sign-ups are free, so beside what one shop may ask, a day has an end for
 * each address and for everybody together. Visitors have one of their own, and use up nothing of what is there for shops.
 */

import type { Request } from "express";
import { dayMs } from "../shared/clock.ts";
import { isAllowedAgain } from "./accounts/guessing.ts";
import { countedAddress } from "./http/clientAddress.ts";

const aDay = {
  "the model": { fromOneAddress: 300, together: 2_000 },
  "the model for visitors": { fromOneAddress: 50, together: 200 },
  "Google reviews": { fromOneAddress: 100, together: 500 },
};

/** Counts one more question, or says that there is no room for it today. */
export async function mayAsk(whom: keyof typeof aDay, request: Pick<Request, "headers" | "socket">): Promise<boolean> {
  const { fromOneAddress, together } = aDay[whom];
  return (
    (await isAllowedAgain(`${whom} today from ${countedAddress(request)}`, fromOneAddress, dayMs)) &&
    (await isAllowedAgain(`${whom} today`, together, dayMs))
  );
}
