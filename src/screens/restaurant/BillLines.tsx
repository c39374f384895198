import { formatInr } from "../../shared/money.ts";
import { plateName, type TableOrderItem } from "../../utils/restaurantOmniEngine/index.ts";

/** What was ordered, a line each with its amount. */
export const BillLines = ({ lines }: { lines: readonly TableOrderItem[] }) =>
  lines.map((line, at) => (
    <p key={at}>
      <span>
        {line.qty}× {plateName(line)}
      </span>
      <b>{formatInr(line.qty * line.unitPrice)}</b>
    </p>
  ));
