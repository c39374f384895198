/*
 * Checks the plain text that a message turns into and the clean-up of the numbers it is sent to.
 * The expected values spell out the exact layout, so a change of separators, numbering or
 * fallbacks shows up here.
 */
import { expect, test } from "vitest";
import { composeMessage, filledText, type MessageParts, onceEach, typedNumbers } from "./composeMessage.ts";

/**
 * In a replacement string "$&" would stand for the matched text. The name contains it to prove
 * that values are put in literally.
 */
const filling = { shopName: "Balaji", reviewLink: "https://g.page/r/x", customerName: "R$&J", billAmount: "₹90" };

test("a message is its filled parts with numbered buttons, and placeholders take any letter case", () => {
  // The title is ignored for an image header, the spaces around the address are trimmed, and the
  // blank footer leaves no trace. The placeholder in the second button's label stays as it is,
  // since button texts are not filled.
  const parts: MessageParts = {
    headerKind: "IMAGE",
    header: "unused",
    imageUrl: " https://a.in/x.jpg ",
    footer: " ",
    body: "{customername}, {BILLAMOUNT}",
    buttons: [
      { id: "1", type: "CALL", label: "Call", value: "9826041200" },
      { id: "2", type: "QUICK_REPLY", label: "{ShopName}", value: "HI" },
    ],
  };
  expect(composeMessage(parts, filling)).toBe(
    [
      "[Banner Image]: https://a.in/x.jpg",
      "R$&J, ₹90",
      '1. 📞 *Call*: tel:9826041200\n2. 💬 *{ShopName}* (Reply: "HI")',
    ].join("\n\n"),
  );
  expect(filledText("{CustomerName}", { ...filling, customerName: "" })).toBe("Customer");
});

test("typed numbers count without gaps, and nobody is written to twice", () => {
  // The space splits the first number into two pieces of five digits, and both are dropped for
  // being shorter than ten, as is the 12.
  expect(typedNumbers("98765 43210, 919811100011;9811100012\n12")).toEqual(["919811100011", "9811100012"]);
  const to = (name: string, phone: string) => ({ name, phone, billAmount: "" });
  // The first two are the same number with and without 91 in front; the earlier entry stays, and
  // with it the name.
  const once = onceEach([to("Ravi", "9811100011"), to("", "919811100011"), to("", "9811100012")]);
  expect(once.map(({ name, phone }) => name || phone)).toEqual(["Ravi", "9811100012"]);
});
