import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { KitProvider } from "../../page/KitProvider.tsx";
import { lazyLayer, lazyPart } from "./lazyPart.tsx";

test("a part whose code does not come leaves its screen standing, and comes with the network", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  const load = vi.fn(async () => ({ default: ({ name }: { name: string }) => <p>Chart of {name}</p> }));
  load.mockRejectedValueOnce(new TypeError("Failed to fetch")).mockRejectedValueOnce(new TypeError("Failed to fetch"));
  const Chart = lazyPart(load);
  render(
    <KitProvider>
      <p>Bills</p>
      <Chart name="sales" />
    </KitProvider>,
  );
  await userEvent.click(await screen.findByRole("button", { name: "Dobara try karein" }));
  await screen.findByRole("alert");
  screen.getByText("Bills");
  window.dispatchEvent(new Event("online"));
  await screen.findByText("Chart of sales");
});

test("a dialog whose code does not come says so and closes, so that the next tap opens it", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  const Menu = lazyLayer<{ onClose(): void }>(() => Promise.reject(new TypeError("Failed to fetch")));
  const onClose = vi.fn();
  render(
    <KitProvider>
      <Menu onClose={onClose} />
    </KitProvider>,
  );
  await screen.findByText(/Internet ke bina/);
  expect(onClose).toHaveBeenCalledOnce();
});
