/** A change of orders for a person at a screen: no number is given twice, no order made twice, and "done" means on disk. */
import type { Refusal } from "../../shared/refused.ts";
import { savePartner } from "../partner/savePartner.ts";

export const orderAndSave = <Result>(change: () => Result): Promise<Result | (Refusal & { order?: undefined })> =>
  savePartner(change);
