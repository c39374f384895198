import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { KitProvider } from "../page/KitProvider.tsx";
import { CollectForm } from "./CollectForm.tsx";

test("money that another window has taken meanwhile is not taken once more without a word", async () => {
  const onSave = vi.fn();
  const form = (due: number) => <CollectForm due={due} onSave={onSave} />;
  const { rerender } = render(form(1000), { wrapper: KitProvider });
  await userEvent.clear(screen.getByLabelText(/Kitna Paisa/));
  await userEvent.type(screen.getByLabelText(/Kitna Paisa/), "500");
  rerender(form(500));
  await userEvent.click(screen.getByRole("button", { name: "Receive ₹500" }));
  await screen.findByText("Baaki badal gaya hai: ab ₹500 hai. Rakam dobara dekhein.");
  expect(onSave).not.toHaveBeenCalled();
  await userEvent.click(screen.getByRole("button", { name: "Receive ₹500" }));
  expect(onSave).toHaveBeenCalledWith(expect.objectContaining({ amount: 500 }));
});
