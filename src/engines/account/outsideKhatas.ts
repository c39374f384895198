/** The counter hears whom the back office sells to on credit, and what each of them owes there. */
import { raiseEvent } from "../../shared/events.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import {
  countOutsideKhatas,
  DUKAN_STORE_UPDATED_EVENT,
  type OutsideKhata,
} from "../../utils/dukanStoreEngine/index.ts";
import { type Person, peopleOf } from "./people.ts";

/** Who is archived is offered no more, but his account at the counter still needs the other half of its balance. */
const khatasOf = oncePerVersion((people: readonly Person[]) =>
  people.flatMap(({ id, name, mobile, office, counter, status }): OutsideKhata | [] =>
    office && (counter || status === "ACTIVE")
      ? { id, name, phone: mobile, due: office.netOutstanding, accountId: counter?.id }
      : [],
  ),
);

/** Screens that show a balance already read it again. */
export function joinKhatas(): void {
  countOutsideKhatas((businessId) => khatasOf(peopleOf(businessId)));
  raiseEvent(DUKAN_STORE_UPDATED_EVENT);
}
