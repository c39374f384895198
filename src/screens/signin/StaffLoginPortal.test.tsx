import { render, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import StaffLoginPortal from "./StaffLoginPortal.tsx";

afterEach(() => window.history.replaceState(null, "", "/"));

test.each([
  ["begins with the login ID", "", /Staff Mobile Number/],
  ["by the owner's link has only the PIN left to type", "?shop=9876543210&id=ravi", /Password or 4-Digit PIN/],
])("who comes %s", (_, query, label) => {
  window.history.replaceState(null, "", `/staff-login${query}`);
  render(<StaffLoginPortal onAuthenticated={vi.fn()} onBackToWebsite={vi.fn()} />, { wrapper: KitProvider });
  expect(document.activeElement).toBe(screen.getByLabelText(label));
});
