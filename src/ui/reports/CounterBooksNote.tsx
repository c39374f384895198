import { salesEngine } from "../../engines/sales/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import styles from "./CounterBooksNote.module.css";

/** Counter bills have books of their own: a busy counter would else look like a shop that sold nothing. */
export const hasOnlyCounterBills = (businessId: string): boolean =>
  salesEngine.listInvoices(businessId).length === 0 &&
  DukanStoreEngine.getState(businessId).bills.length + RestaurantOmniEngine.getBills(businessId).length > 0;

export const CounterBooksNote = () => (
  <p className={styles.note}>
    Counter ke bill alag book me hain aur yahan nahi ginte. Unka hisaab Dashboard aur Daily Closing me dekhein.
  </p>
);
