/** The books that one sale changes, in their order, and where today's code does it. */
export interface CascadeStep {
  /**
   * Counts from 1 and must be unique, since it is the React key and the selection value of the
   * strip. The strip writes a "0" before it, so it is meant for one digit.
   */
  step: number;
  /**
   * The name of an icon and not the component, which keeps this list plain data. The drawing shows
   * its database icon for a name it doesn't know.
   */
  icon: string;
  /**
   * Stands alone on the button and before the action in the heading of the details, where step 3
   * reads "Stock: Takes the goods from the shelf".
   */
  entity: string;
  action: string;
  description: string;
  /**
   * Words for the reader, not names that code looks up: step 8 lists sums where the others list
   * fields. Each text is a React key in the list, so one step must not name the same field twice.
   */
  affectedFields: readonly string[];
}

/**
 * The strip keeps this order and doesn't sort, so position and step number must agree. The order
 * also follows what each record refers to: invoice.order_id points to the order of step 1,
 * payment.invoice_id to the invoice of step 2, and step 8 only adds up the seven before it. The
 * first entry is the fallback of the drawing, so the list must not be empty.
 */
export const cascadeSteps: readonly CascadeStep[] = [
  {
    step: 1,
    icon: "ShoppingCart",
    entity: "Sale",
    action: "Freezes the cart",
    description:
      "Lines, prices, discounts and tax become a record that later changes of the catalogue don't touch. At the counter this is addQuickBill, in the back office the sales engine.",
    affectedFields: ["order.id", "order.lines", "order.total", "order.created_at"],
  },
  {
    step: 2,
    icon: "FileText",
    entity: "Invoice",
    action: "Takes the next number",
    description:
      "The bill gets a number that nobody else has. A number that may have been printed is never given again, also when the rest of the posting fails.",
    affectedFields: ["invoice.number", "invoice.order_id", "invoice.tax"],
  },
  {
    step: 3,
    icon: "Package",
    entity: "Stock",
    action: "Takes the goods from the shelf",
    description:
      "Each line lowers the stock of its product. There is one shelf: what the counter sells and what purchases bring move the same number. A void gives it back.",
    affectedFields: ["stock_movement.quantity", "stock_movement.direction", "product.stock"],
  },
  {
    step: 4,
    icon: "Users",
    entity: "Customer ledger",
    action: "Notes what stays owed",
    description:
      "The part that was not paid stands in the buyer's khata with the bill's number. Whoever pays nothing on credit leaves the khata as it is.",
    affectedFields: ["customer_khata_entry.debit", "customer_khata_entry.balance"],
  },
  {
    step: 5,
    icon: "CreditCard",
    entity: "Payment",
    action: "Splits the money by its way",
    description: "Cash, UPI, card and credit are noted apart, and together they come to the bill's total to the paisa.",
    affectedFields: ["payment.mode", "payment.amount", "payment.invoice_id"],
  },
  {
    step: 6,
    icon: "Wallet",
    entity: "Cash and bank book",
    action: "Fills drawer or account",
    description:
      "Cash lies in the galla, everything else in the bank. The drawer's balance is the sum of what moved since it was last emptied.",
    affectedFields: ["movement.account", "movement.direction", "movement.amount"],
  },
  {
    step: 7,
    icon: "TrendingUp",
    entity: "Revenue and cost",
    action: "Sets the cost against the sale",
    description:
      "The line keeps the buying price of the day. A price that changes tomorrow leaves today's profit alone.",
    affectedFields: ["revenue.net", "cogs.total_cost", "cogs.sale_id"],
  },
  {
    step: 8,
    icon: "PieChart",
    entity: "Profit and reports",
    action: "Add the books up",
    description:
      "Nothing is written here. profitIn and the reports read the seven books before, and therefore can't say anything else.",
    affectedFields: ["sum of revenue", "sum of cogs", "sum of expenses"],
  },
];
