import { expect, test } from "vitest";
import { darkenHexColor, normalizeThemeConfig } from "./themeConfig.ts";

test("whatever was stored becomes a look that every page can wear", () => {
  const look = normalizeThemeConfig({
    primaryColor: " #0af ",
    accentColor: "url(x)",
    fontFamily: "Comic",
    fontScale: "106",
  });
  expect(look).toMatchObject({
    primaryColor: "#00AAFF",
    primaryHoverColor: darkenHexColor("#00AAFF"),
    accentColor: "#4F46E5",
    fontFamily: "Plus Jakarta Sans",
    fontScale: 106,
  });
  expect(normalizeThemeConfig("damaged").primaryHoverColor).toBe("#B92020");
});
