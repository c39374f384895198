import { act, render, waitFor } from "@testing-library/react";
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { Dialog } from "../../ui/Dialog.tsx";
import { KitProvider } from "../../ui/KitProvider.tsx";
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
