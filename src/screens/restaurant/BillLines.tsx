import { formatInr } from "../../shared/money.ts";
import type { TableOrderItem } from "../../utils/restaurantOmniEngine/index.ts";

/** What was ordered, a line each with its amount. */
export const BillLines = ({ lines }: { lines: readonly TableOrderItem[] }) =>
  lines.map((line, at) => (
    <p key={at}>
      <span>
        {line.qty}× {line.name}
        {line.portion === "HALF" && " (Half)"}
      </span>
      <b>{formatInr(line.qty * line.unitPrice)}</b>
    </p>
  ));
