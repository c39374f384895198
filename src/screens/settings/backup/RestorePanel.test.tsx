import { act, render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { billsOutsideFile, buildBusinessDataset } from "../../../engines/workbook/index.ts";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { RestorePanel } from "./RestorePanel.tsx";
import type { BackupDesk, Backups } from "./useBackups.ts";
import { workbookDeeds } from "./workbookDeeds.ts";

const shop = "restore_panel";
const sell = () => {
  const sale = { customerName: "", items: [], subTotal: 50, gstTotal: 0, grandTotal: 50, isGstBill: false };
  DukanStoreEngine.addQuickBill({ ...sale, paymentMode: "CASH", cashPaid: 50, upiPaid: 0, udhaarAmount: 0 }, shop);
};

test("a bill that is rung up while a copy lies open counts among what a restore would take away", async () => {
  sell();
  const opened = buildBusinessDataset(shop, "Balaji");
  const backups = { opened, may: { restore: true } } as Partial<Backups> as Backups;
  render(
    <KitProvider>
      <RestorePanel backups={backups} businessId={shop} shopName="Balaji" />
    </KitProvider>,
  );
  expect(screen.getByText("Every bill of today's books is in this copy.")).toBeTruthy();
  act(sell);
  expect(await screen.findByText(/1 bill of ₹50/)).toBeTruthy();
});

test("an Excel copy that an older version made, which kept fewer lists, comes back with bills that are safe in it", async () => {
  sell();
  const { udhaarPayments: _, ...older } = DukanStoreEngine.getState(shop);
  const opened = { ...buildBusinessDataset(shop, "Balaji"), fileKind: "XLSX", dukanSnapshot: older };
  const said: string[] = [];
  const desk = {
    businessId: shop,
    shopName: "Balaji",
    userEmail: "",
    actorRole: "OWNER",
    may: { restore: true },
    opened,
  };
  const during: BackupDesk["during"] = (_name, _failure, restore) => restore(() => undefined);
  const say: BackupDesk["say"] = (kind) => void said.push(kind);
  await workbookDeeds({ ...desk, during, say, close() {} } as unknown as BackupDesk).restore("Balaji");
  expect(said).toEqual(["success"]);
  expect(billsOutsideFile(shop).count).toBe(0);
});
