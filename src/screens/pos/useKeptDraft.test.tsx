/*
 * Plays out the life of a half-built bill over several page loads. Resetting the module registry
 * and importing again gives the hook an empty memory, as a fresh load does, while sessionStorage
 * lives on. A dispatched pagehide is what carries a bill from one load to the next.
 */
import { act, renderHook } from "@testing-library/react";
import { expect, it, vi } from "vitest";

interface Cart {
  tea: number;
  mode: string;
}

const openPage = async () => {
  vi.resetModules();
  const { useKeptDraft } = await import("./useKeptDraft.ts");
  return () => renderHook(() => useKeptDraft<Cart>("shop", () => ({ tea: 0, mode: "UPI" })));
};

it("brings a half-built bill back after the page was loaded anew, and only then", async () => {
  let openCounter = await openPage();
  const { result, unmount } = openCounter();
  act(() => result.current.change((cart) => ({ ...cart, tea: 2 })));
  unmount();
  // Same load, so the second mount finds the bill in the module's map.
  expect(openCounter().result.current.draft.tea).toBe(2);

  dispatchEvent(new Event("pagehide"));
  openCounter = await openPage();
  expect(openCounter().result.current.draft).toEqual({ tea: 2, mode: "UPI" });

  // The page dies without a word: what was sold since it was last hidden stays sold.
  openCounter = await openPage();
  // The load before took the stored entry out as it read it, and no pagehide wrote a new one, so
  // begin() gives 0.
  expect(openCounter().result.current.draft.tea).toBe(0);
});

it("a bill begun before GST was switched on hears of it, though the page was loaded anew in between", async () => {
  const openCounter = async () => {
    vi.resetModules();
    const { useGstPreferences } = await import("./useGstPreferences.ts");
    const { saveGstBillingConfig } = await import("../../utils/gstBilling.ts");
    const follow = vi.fn();
    const { unmount } = renderHook(() => useGstPreferences("shop", "fast:shop", follow));
    return { follow, unmount, switchGst: () => saveGstBillingConfig("shop", { gstEnabledDefault: true }) };
  };
  const before = await openCounter();
  before.unmount();
  // Saved after the unmount, so this load's hook cannot follow the switch; the next one has to.
  before.switchGst();
  dispatchEvent(new Event("pagehide"));

  expect((await openCounter()).follow).toHaveBeenCalledTimes(1);
});
