import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { safeStorage } from "../../utils/safeStorage.ts";
import { ScreenFitControls } from "./ScreenFitControls.tsx";
import { computeAutoFitZoom, loadScreenFitSettings, SCREEN_FIT_STORAGE_KEY } from "./screenFit.ts";

const setWindow = (width: number, height: number, contentWidth = 0) => {
  vi.stubGlobal("innerWidth", width);
  vi.stubGlobal("innerHeight", height);
  vi.spyOn(document.documentElement, "scrollWidth", "get").mockReturnValue(contentWidth);
};
const store = (zoomPercent: unknown) => safeStorage.setItem(SCREEN_FIT_STORAGE_KEY, JSON.stringify({ zoomPercent }));

beforeEach(() => safeStorage.clear());
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  document.documentElement.className = "";
});

test.each([
  [1024, 768, 0, 80],
  [1366, 768, 0, 100],
  [1680, 1050, 0, 105],
  [1920, 1080, 0, 110],
  [800, 600, 0, 75],
  [1100, 650, 1500, 80],
  [1400, 800, 1500, 95],
  [1400, 800, 1405, 100],
])("a window of %d by %d with content %d wide fits at %d %%", (width, height, contentWidth, zoom) => {
  setWindow(width, height, contentWidth);
  expect(computeAutoFitZoom()).toBe(zoom);
});

test("a stored zoom is brought to the nearest allowed step", () => {
  const zooms = [87, 200, 0, "large"].map((stored) => {
    store(stored);
    return loadScreenFitSettings().zoomPercent;
  });
  expect(zooms).toEqual([85, 130, 100, 100]);
});

test("fit, step, compact and reset change the page and are kept", async () => {
  setWindow(1920, 1080);
  const onWebZoomChange = vi.fn();
  render(<ScreenFitControls onWebZoomChange={onWebZoomChange} />);
  const press = (name: string) => userEvent.click(screen.getByRole("button", { name }));
  await press("Fit");
  expect(onWebZoomChange).toHaveBeenLastCalledWith(110);
  expect(screen.getByRole("button", { name: "Fit" }).getAttribute("aria-pressed")).toBe("true");
  await press("Zoom In");
  await press("Compact");
  expect(loadScreenFitSettings()).toEqual({ zoomPercent: 115, compactMode: true, fitActive: false });
  expect(document.documentElement.classList.contains("zr-compact-mode")).toBe(true);
  await press("Minimize Display Controls");
  expect(screen.getByTitle("Open Display Zoom & Screen Fit Controls").textContent).toBe("115%COMPACT");
  await userEvent.click(screen.getByTitle("Open Display Zoom & Screen Fit Controls"));
  await press("100%");
  expect(loadScreenFitSettings()).toEqual({ zoomPercent: 100, compactMode: false, fitActive: false });
  expect(document.documentElement.classList.contains("zr-compact-mode")).toBe(false);
});

test("inside the desktop shell the window is zoomed and the page is not scaled again", () => {
  store(120);
  const setZoomFactor = vi.fn().mockRejectedValue(new Error("busy"));
  vi.stubGlobal("quenvoDesktop", { setZoomFactor });
  const onWebZoomChange = vi.fn();
  render(<ScreenFitControls onWebZoomChange={onWebZoomChange} />);
  expect(setZoomFactor).toHaveBeenCalledWith(1.2);
  expect(onWebZoomChange).toHaveBeenCalledWith(100);
});
