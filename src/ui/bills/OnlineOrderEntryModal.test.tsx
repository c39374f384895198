import { render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { KitProvider } from "../page/KitProvider.tsx";
import { OnlineOrderEntryModal } from "./OnlineOrderEntryModal.tsx";
import { onlineOrderFigures } from "./onlineOrder.ts";

const lines = [
  { unitPrice: 260, qty: 1 },
  { unitPrice: 45, qty: 4 },
];

test.each([
  ["0", "", 440],
  ["25", "", 465],
  ["-5", "", 440],
  ["25", "0", 0],
  ["25", "399.5", 400],
  ["", " ", 440],
])("packaging %j and payout %j come to ₹%i", (packaging, payout, total) => {
  expect(onlineOrderFigures(lines, packaging, payout).payout).toBe(total);
});

test("an order keyed in by hand becomes today's bill; an empty one is refused", async () => {
  const businessId = "online_order";
  const dish = { category: "Rice", isVeg: true, supportsHalf: true, halfPrice: 130, fullPrice: 210 };
  RestaurantOmniEngine.addDish(businessId, {
    ...dish,
    name: "Biryani",
    fullMakingCost: 80,
    stockQty: 9,
    isAvailable: true,
  });
  const onSaved = vi.fn();
  const onClose = vi.fn();
  const user = userEvent.setup();
  render(
    <KitProvider>
      <OnlineOrderEntryModal isOpen businessId={businessId} onSaved={onSaved} onClose={onClose} />
    </KitProvider>,
  );
  const press = (name: string | RegExp) => user.click(screen.getByRole("button", { name }));

  await press("Save Order (Online Paid)");
  expect(screen.getByRole("alert").textContent).toBe("Please add at least 1 dish item to log this order.");

  await press(/Swiggy/);
  await user.type(screen.getByLabelText("Order ID (#...)"), "#993812");
  await press("Cash on Delivery (COD)");
  await press("Add half Biryani");
  await press("Add Biryani");
  await press("Add Biryani");
  await user.type(screen.getByLabelText("Packaging Charge (₹)"), "25");
  await press("Save Order (COD)");

  await waitFor(() => expect(onClose).toHaveBeenCalled());
  expect(onSaved.mock.calls[0]?.[0]).toMatchObject({
    tableLabel: "Swiggy #993812",
    paymentMode: "CASH",
    cashPaid: 575, // 130 + 2 × 210 + 25
    grossTotal: 575,
    packagingCharge: 25,
  });
  expect(RestaurantOmniEngine.getBills(businessId)).toHaveLength(1);
});
