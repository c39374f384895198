import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, it, vi } from "vitest";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import EventCateringOrders from "./EventCateringOrders.tsx";

const businessId = "events_screen";
/** Looking for roles among a few hundred choices takes seconds here. */
const button = (name: string) =>
  [...document.querySelectorAll("button")].find((one) => (one.ariaLabel ?? one.textContent) === name);
const press = async (name: string) => userEvent.click(await vi.waitUntil(() => button(name), 60_000));
const type = async (label: RegExp, text: string) => {
  await userEvent.click(screen.getByLabelText(label));
  await userEvent.paste(text);
};
const figure = (label: string) => screen.getByText(label).parentElement?.textContent;

it("books an event, takes its payments, and never counts a second tap", async () => {
  const shop = { businessName: "Swad Sangam", ownerMobile: "" };
  const actor = { id: "owner", name: "Asha", role: "OWNER" };
  render(
    <KitProvider>
      <EventCateringOrders {...({ businessId, shop, actor, industry: "RESTAURANT_CAFE_KESTRAVA" } as ViewProps)} />
    </KitProvider>,
  );
  await press("+ New Shaadi / Party Order");
  await type(/^Host/, "Verma Ji");
  await type(/^Mobile Number/, "9826041200");
  await type(/^Venue/, "Lawn");
  await type(/^Dish \/ Item, line 1/, "Veg Thali");
  // Enter asks for the next dish and books nothing yet.
  await userEvent.click(screen.getByLabelText("Rate ₹, line 1"));
  // At a person's pace: six signs and Enter at once would be a barcode.
  await userEvent.keyboard("180.00{Enter}", { delay: 50 });
  expect(document.activeElement).toBe(screen.getByLabelText("Dish / Item, line 2"));
  await userEvent.click(screen.getByLabelText(/^Advance Received/));
  await userEvent.keyboard("2000.00");
  await userEvent.selectOptions(screen.getByLabelText("Payment Mode"), "UPI");
  expect(screen.getByText("Line Total: ₹9,000")).toBeTruthy();
  await userEvent.dblClick(button("Save & Book Event Order")!);

  const booked = () => RestaurantOmniEngine.getEventOrders(businessId);
  expect(booked()).toMatchObject([{ hostName: "Verma Ji", totalAmount: 9000, totalPaid: 2000 }]);
  expect(figure("Remaining Balance Due (Baaki)")).toContain("₹7,000");

  await press("+ Receive Payment");
  await vi.waitUntil(() => button("Save Payment"), 60_000);
  await userEvent.dblClick(button("Save Payment")!);
  expect(booked()[0]?.payments.map(({ amount, isAdvance }) => [amount, isAdvance])).toEqual([
    [2000, true],
    [7000, false],
  ]);
  expect(button("+ Receive Payment")).toBeUndefined();

  vi.spyOn(window, "open").mockReturnValue(null);
  await press("Print Slip");
  await press(`Delete Event Order ${booked()[0]?.bookingNumber}`);
  await vi.waitUntil(() => button("Delete Booking"), 60_000);
  expect(screen.getByText(/^₹9,000 received .* ₹7,000 of it the galla/)).toBeTruthy();
  await press("Delete Booking");
  expect(booked()).toEqual([]);
});
