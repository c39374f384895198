import { act, render, renderHook, waitFor } from "@testing-library/react";
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { ANDROID_BACK_EVENT } from "../../utils/platform.ts";
import { useShellKeys } from "./useShellKeys.ts";

function Screen({ onBack }: { onBack(): boolean }) {
  const [dialogs, setDialogs] = useState(["bill", "payment"]);
  useShellKeys({ onPalette: () => undefined, onBack });
  return dialogs.map((name) => (
    <Dialog key={name} title={name} onClose={() => setDialogs((open) => open.filter((other) => other !== name))}>
      {name}
    </Dialog>
  ));
}

test("the phone's back button closes one dialog after the other before it leaves the view", async () => {
  const onBack = vi.fn(() => true);
  const page = render(<Screen onBack={onBack} />, { wrapper: KitProvider });
  const titles = () => page.queryAllByRole("heading").map((heading) => heading.textContent);
  const pressBack = () => act(() => window.dispatchEvent(new Event(ANDROID_BACK_EVENT)));

  await waitFor(() => expect(titles()).toEqual(["bill", "payment"]));
  pressBack();
  await waitFor(() => expect(titles()).toEqual(["bill"]));
  pressBack();
  await waitFor(() => expect(titles()).toEqual([]));
  expect(onBack).not.toHaveBeenCalled();
  pressBack();
  expect(onBack).toHaveBeenCalledOnce();
});

test("in a phone's browser the back gesture goes back inside the shop, and leaves only from its first view", async () => {
  vi.spyOn(window, "matchMedia").mockImplementation(
    (query) => ({ matches: query.includes("coarse") }) as MediaQueryList,
  );
  const onBack = vi.fn().mockReturnValueOnce(true).mockReturnValue(false);
  renderHook(() => useShellKeys({ onPalette: () => undefined, onBack }));
  const entries = window.history.length;
  document.body.click();
  expect(window.history.length).toBe(entries + 1);
  for (const presses of [1, 2]) {
    expect(window.history.state).toEqual({ isBackGuard: true });
    window.history.back();
    await waitFor(() => expect(onBack).toHaveBeenCalledTimes(presses));
  }
  expect(window.history.state).toBeNull();
});
