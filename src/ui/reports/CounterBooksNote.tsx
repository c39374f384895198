import { Button } from "@mantine/core";
import { salesEngine } from "../../engines/sales/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import type { OpenView } from "../page/view.ts";
import styles from "./CounterBooksNote.module.css";

/** Counter bills have books of their own: a busy counter would else look like a shop that sold nothing. */
export const hasOnlyCounterBills = (businessId: string): boolean =>
  salesEngine.listInvoices(businessId).length === 0 && RestaurantOmniEngine.getBills(businessId).length > 0;

export const CounterBooksNote = ({ openView }: { openView?: OpenView | undefined }) => (
  <div className={styles.note}>
    <p>Counter ke bill alag book me hain aur yahan nahi ginte. Unka hisaab yahan hai:</p>
    <Button variant="default" onClick={() => openView?.("daily-closing")}>
      Daily Closing
    </Button>
    <Button variant="default" onClick={() => openView?.("monthly-profit-margin")}>
      Mahine ka munafa
    </Button>
  </div>
);
