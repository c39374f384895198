/** The counter hears whom the back office sells to on credit, and what each of them owes there. */
import { raiseEvent } from "../../shared/events.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import {
  countOutsideKhatas,
  DUKAN_STORE_UPDATED_EVENT,
  type OutsideKhata,
} from "../../utils/dukanStoreEngine/index.ts";
import { debtors, type Person } from "./people.ts";

const khatasOf = oncePerVersion((people: readonly Person[]) =>
  people.flatMap(({ id, name, mobile, office, counter }): OutsideKhata | [] =>
    office ? { id, name, phone: mobile, due: office.netOutstanding, accountId: counter?.id } : [],
  ),
);

/** Screens that show a balance already read it again. */
export function joinKhatas(): void {
  countOutsideKhatas((businessId) => khatasOf(debtors(businessId)));
  raiseEvent(DUKAN_STORE_UPDATED_EVENT);
}
