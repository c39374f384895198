import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { expect, test } from "vitest";
import { useSaving } from "./useSaving.ts";

function Form() {
  const [name, setName] = useState("");
  const { error, save } = useSaving();
  return (
    <>
      <input value={name} onChange={(event) => setName(event.currentTarget.value)} />
      <button type="button" onClick={() => void save(() => name.length < 3 && "Poora naam likhein.")}>
        Save
      </button>
      {error && <p role="alert">{error}</p>}
    </>
  );
}

test("a refusal goes as soon as somebody types on, and comes back while it is true", async () => {
  render(<Form />);
  const field = screen.getByRole("textbox");
  for (const typed of ["R", "Ra"]) {
    await userEvent.click(screen.getByRole("button"));
    await screen.findByText("Poora naam likhein.");
    await userEvent.type(field, typed.slice(-1));
    await expect.poll(() => screen.queryByRole("alert")).toBeNull();
    expect(field).toHaveProperty("value", typed);
  }
});
