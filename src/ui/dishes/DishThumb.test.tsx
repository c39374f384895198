import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { suggestFoodIcon } from "../../shared/foodIcons.ts";
import { compressDishPhoto, fitWithin } from "../kit/fields/compressDishPhoto.ts";
import { BrandLogo } from "../page/BrandLogo.tsx";
import { DishThumb } from "./DishThumb.tsx";

test("a dish without a photo, or with one that does not load, shows its emoji until another photo comes", () => {
  const dish = { name: "Paneer Butter Masala", category: "" };
  const { container, rerender } = render(<DishThumb dish={dish} />);
  expect(container.textContent).toBe("🍛");
  rerender(<DishThumb dish={{ ...dish, foodIcon: "🥘" }} />);
  expect(container.textContent).toBe("🥘");
  rerender(<DishThumb dish={{ ...dish, imageUrl: "/broken.jpg" }} />);
  fireEvent.error(screen.getByAltText("Paneer Butter Masala"));
  expect(container.textContent).toBe("🍛");
  rerender(<DishThumb dish={{ ...dish, imageUrl: "/good.jpg" }} />);
  expect(screen.getByAltText("Paneer Butter Masala").getAttribute("src")).toBe("/good.jpg");
  rerender(<DishThumb dish={{ name: "Xyz" }} />);
  expect(container.textContent).toBe("\u{1F37D}\uFE0F");
});

test.each([
  ["Paneer Tikka", true, "🍛"],
  ["Tandoori Roti", true, "🫓"],
  ["Hara Bhara Kebab", true, "🍽️"],
  ["Chicken Tikka", false, "🍗"],
])("%s (veg: %s) is shown with %s", (name, isVeg, icon) => {
  // As stored with the dish when it was written.
  const foodIcon = suggestFoodIcon(name);
  expect(render(<DishThumb dish={{ name, isVeg, foodIcon }} />).container.textContent).toBe(icon);
});

test("photos shrink to 220 px on the longer side and are never enlarged", () => {
  const sizes = [
    [1000, 500],
    [500, 1000],
    [300, 200],
    [200, 150],
    [1000, 1],
    [4000, 3000],
  ] as const;
  expect(sizes.map(([width, height]) => Object.values(fitWithin(width, height, 220)).join("x"))).toEqual([
    "220x110",
    "110x220",
    "220x147",
    "200x150",
    "220x1",
    "220x165",
  ]);
});

test("no file and too large a file are refused with a sentence", async () => {
  await expect(compressDishPhoto(null)).rejects.toThrow("No image selected.");
  const large = new File([new Uint8Array(8 * 1024 * 1024 + 1)], "thali.png", { type: "image/png" });
  await expect(compressDishPhoto(large)).rejects.toThrow("Image size must be under 8 MB.");
});

test.each([
  ["full", 30, 48],
  ["compact", 26, 30],
  ["compact", 40, 38],
  ["mono", 20, 24],
] as const)("the logo %s at size %d is %d pixels high", (variant, size, height) => {
  render(<BrandLogo variant={variant} size={size} />);
  expect(screen.getByRole("img").style.height).toBe(`${height}px`);
});
