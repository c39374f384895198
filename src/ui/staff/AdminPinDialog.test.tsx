import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { verifyAdminSecurityPin } from "../../utils/adminSecurityPinEngine.ts";
import { storeAuthSession, storeStaffSession } from "../../utils/apiBase.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { KitProvider } from "../page/KitProvider.tsx";
import AdminPinDialog from "./AdminPinDialog.tsx";

const session = (role: string, shop: string) => ({
  token: `token-${role}`,
  user: { id: role, role, fullName: "Asha" },
  tenant: { id: shop },
});

const open = (businessId: string) => {
  const onVerified = vi.fn();
  const { unmount } = render(
    <KitProvider>
      <AdminPinDialog
        businessId={businessId}
        actionTitle="Delete BILL-1038?"
        onCancel={vi.fn()}
        onVerified={onVerified}
      />
    </KitProvider>,
  );
  return { onVerified, close: unmount };
};

test("an owner makes the PIN with the first guarded action, and from then on only that PIN opens it", async () => {
  storeAuthSession(session("OWNER", "pin_shop"));
  const user = userEvent.setup();
  const first = open("pin_shop");
  await user.type(await screen.findByLabelText(/^Create Admin/), "12a345678");
  await user.type(screen.getByLabelText(/^Confirm Admin/), "1234");
  await user.click(screen.getByRole("button", { name: "Save PIN & Proceed" }));
  expect(await screen.findByText(/PINs do not match/)).toBeTruthy();
  await user.type(screen.getByLabelText(/^Confirm Admin/), "56");
  await user.click(screen.getByRole("button", { name: "Save PIN & Proceed" }));
  expect(first.onVerified).toHaveBeenCalledWith("123456");
  expect(verifyAdminSecurityPin("pin_shop", "123456")).toBe(true);
  expect(DukanStoreEngine.getState("pin_shop").adminSecurityPinLength).toBe(6);
  first.close();

  const second = open("pin_shop");
  await user.type(await screen.findByLabelText(/^Enter Admin/), "123457");
  await user.click(screen.getByRole("button", { name: "Verify PIN & Proceed" }));
  expect(await screen.findByText(/Incorrect Admin Security PIN/)).toBeTruthy();
  expect(second.onVerified).not.toHaveBeenCalled();
  await user.keyboard("123456{Enter}");
  expect(second.onVerified).toHaveBeenCalledWith("123456");
});

test("staff of a shop without a PIN are sent to the owner", async () => {
  storeStaffSession(session("STAFF_CASHIER", "no_pin_shop"));
  open("no_pin_shop");
  expect(await screen.findByText(/ask the Shop Owner/)).toBeTruthy();
  expect(screen.queryByRole("button", { name: /PIN & Proceed/ })).toBeNull();
});
