import { act, render } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { safeStorage } from "../../../utils/safeStorage.ts";
import { useLanguage } from "../../kit/hooks/useLanguage.ts";
import { useMobilePreview } from "../../kit/hooks/useMobilePreview.ts";
import { useIndustry } from "../useIndustry.ts";
import { useTheme } from "../useTheme.ts";
import { PageProviders } from "./index.tsx";

const useChoices = () => ({
  industry: useIndustry(),
  language: useLanguage(),
  theme: useTheme(),
  preview: useMobilePreview(),
});
let choices: ReturnType<typeof useChoices>;

function Probe() {
  choices = useChoices();
  return null;
}

const openPage = () =>
  render(
    <PageProviders>
      <Probe />
    </PageProviders>,
  );
const present = () => [choices.industry.activeIndustry, choices.language.language, choices.theme.theme];

beforeEach(() => safeStorage.clear());

test("a new page speaks English and is light; what was chosen is there again at the next start", () => {
  openPage().unmount();
  expect(present()).toEqual(["SWEETS_BAKERY_FOOD", "en", "light"]);

  const page = openPage();
  act(() => {
    choices.language.setLanguage("hi");
    choices.theme.toggleTheme();
    choices.industry.syncTenantIndustry("biz", "Family restaurant");
  });
  expect(document.documentElement.className).toBe("dark");
  expect([choices.language.t("nav.dashboard"), choices.language.t("nav.unknown", "Naya")]).toEqual(["डैशबोर्ड", "Naya"]);
  page.unmount();
  openPage();
  expect(present()).toEqual(["RESTAURANT_CAFE_KESTRAVA", "hi", "dark"]);
});

test("damaged choices count as none", () => {
  safeStorage.setItem("quenvo_language_v1", "fr");
  safeStorage.setItem("quenvo_theme", "blue");
  openPage();
  expect(present()).toEqual(["SWEETS_BAKERY_FOOD", "en", "light"]);
});

test("a window made narrow shows the phone layout, and the preview stays the person's own choice", () => {
  const window = Object.assign(new EventTarget(), { matches: false });
  const asked = vi.spyOn(globalThis, "matchMedia").mockReturnValue(window as unknown as MediaQueryList);
  openPage();
  expect(choices.preview.isMobileView).toBe(false);
  window.matches = true;
  act(() => void window.dispatchEvent(new Event("change")));
  expect([choices.preview.isMobileView, choices.preview.isMobilePreview]).toEqual([true, false]);
  asked.mockRestore();
});
