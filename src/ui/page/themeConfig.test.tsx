import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { safeStorage } from "../../utils/safeStorage.ts";
import {
  applyThemeConfig,
  getThemeConfig,
  loadThemeConfig,
  setUserFontFamily,
  THEME_CONFIG_STORAGE_KEY,
  THEME_UPDATED_EVENT,
  USER_FONT_STORAGE_KEY,
} from "./themeConfig.ts";

const root = document.documentElement;
const variable = (name: string) => root.style.getPropertyValue(`--qnw-${name}`);
const links = () => [...document.querySelectorAll<HTMLLinkElement>("#qnw-global-google-font")];
const platformSays = (answer: unknown, ok = true) =>
  vi.stubGlobal("fetch", async () => ({ ok, json: async () => answer }) as Response);

beforeEach(() => {
  safeStorage.clear();
  for (const link of links()) link.remove();
});
afterEach(() => vi.unstubAllGlobals());

test("an empty config is the default look", () => {
  applyThemeConfig({});
  expect(["primary", "btn-bg", "primary-hover", "accent", "font-scale"].map(variable)).toEqual([
    "#DC2626",
    "#DC2626",
    "#B91C1C",
    "#4F46E5",
    "1",
  ]);
  expect(root.dataset.qnwFont).toBe("Plus Jakarta Sans");
  expect(root.style.fontFamily).toContain("Plus Jakarta Sans");
});

test.each([
  [150, "1.18"],
  [50, "0.88"],
  [0, "1"],
  [106, "1.06"],
])("a font scale of %d %% becomes %s", (fontScale, expected) => {
  applyThemeConfig({ fontScale });
  expect(variable("font-scale")).toBe(expected);
});

test.each([{ primaryHoverColor: "" }, {}])("a missing hover colour is the primary one: %o", (hover) => {
  applyThemeConfig({ primaryColor: "#0F766E", ...hover });
  expect(variable("primary-hover")).toBe("#0F766E");
});

test("there is at most one web-font link, and the font that ships with the page fetches nothing", () => {
  applyThemeConfig({ fontFamily: "Plus Jakarta Sans" });
  expect(links().map((link) => link.hasAttribute("disabled"))).toEqual([true]);
  applyThemeConfig({ fontFamily: "Inter" });
  expect(links()[0]?.hasAttribute("disabled")).toBe(false);
  applyThemeConfig({ fontFamily: "Roboto" });
  expect(links().map((link) => link.href)).toEqual([
    "https://fonts.googleapis.com/css2?family=Roboto:wght@400;500;700;900&display=swap",
  ]);
  applyThemeConfig({ fontFamily: "System Default" });
  expect(links()).toHaveLength(0);
  setUserFontFamily("Mukta (Hindi-English)");
  expect(links()[0]?.href).toContain("family=Mukta:wght@400;500;600;700;800");
  expect(variable("font-family")).toMatch(/^"Mukta"/);
});

test("the platform's look replaces the stored one, but never the user's own font", async () => {
  applyThemeConfig({ accentColor: "#000000" });
  safeStorage.setItem(USER_FONT_STORAGE_KEY, "Poppins");
  platformSays({ success: true, config: { primaryColor: "#0F766E", fontFamily: "Inter" } });
  const heard: string[] = [];
  const listen = (event: Event) => heard.push((event as CustomEvent).detail.fontFamily);
  window.addEventListener(THEME_UPDATED_EVENT, listen);
  const config = await loadThemeConfig();
  window.removeEventListener(THEME_UPDATED_EVENT, listen);
  expect(config).toMatchObject({ primaryColor: "#0F766E", accentColor: "#4F46E5", fontFamily: "Poppins" });
  expect(heard).toEqual(["Poppins", "Poppins"]);
  expect(getThemeConfig()).toMatchObject({ primaryColor: "#0F766E", fontFamily: "Poppins" });

  safeStorage.setItem(USER_FONT_STORAGE_KEY, "Comic Sans");
  expect((await loadThemeConfig()).fontFamily).toBe("Inter");
});

test("without a usable answer the local look stays", async () => {
  applyThemeConfig({ primaryColor: "#0F766E" });
  platformSays({ success: false });
  expect((await loadThemeConfig()).primaryColor).toBe("#0F766E");
  platformSays("<html>", false);
  expect((await loadThemeConfig()).primaryColor).toBe("#0F766E");
  vi.stubGlobal("fetch", async () => {
    throw new TypeError("offline");
  });
  expect((await loadThemeConfig()).primaryColor).toBe("#0F766E");
  safeStorage.setItem(THEME_CONFIG_STORAGE_KEY, "{broken");
  expect(getThemeConfig().primaryColor).toBe("#DC2626");
});
