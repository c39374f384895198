/** Shops that were taken out of service: back with one tap, or gone for good. */

import { useWindowEvent } from "@mantine/hooks";
import { useState } from "react";
import { dateTimeText } from "../../../shared/days.ts";
import { raiseEvent } from "../../../shared/events.ts";
import { readablePhone } from "../../../shared/phones.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { type Column, DataTable, NameCell, nameColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { adminRequest, useAdmin } from "../adminRequest.ts";
import { SHOPS_CHANGED_EVENT } from "./shopList.ts";

interface DeletedShopAccount {
  tenantId: string;
  shopName: string;
  ownerName: string;
  phoneNumber: string;
  businessCategory: string;
  city: string;
  deletedAt: string;
  deletedBy: string;
}

/**
 * Shows the bin and offers the two ways out of it. Restoring runs at once and ends in the shops
 * event, which this panel listens for itself; erasing first asks in a dialog and then reads the
 * list again directly.
 */
export function RecycleBin() {
  const { answer, refusal, isLoading, refresh } = useAdmin<{ items: DeletedShopAccount[] }>("/recycle-bin");
  // Both the shop in question and the sign that the dialog is open; undefined closes it.
  const [erasing, askToErase] = useState<DeletedShopAccount>();
  // Also catches shops moved to the bin from the shop list while this panel is mounted.
  useWindowEvent(SHOPS_CHANGED_EVENT, () => void refresh());

  const restore = async ({ tenantId, shopName }: DeletedShopAccount) => {
    // The next shop comes under the finger.
    restSpot();
    const answer = await adminRequest(`/recycle-bin/${tenantId}/restore`, {
      body: {},
      refused: "Failed to restore account",
      lost: "Unable to restore account",
    });
    // No dialog is open here to show the refusal, so it goes into a toast; erase hands its refusal
    // to the dialog instead.
    if (!answer.success) return showToast(answer.message, "error", 8000);
    showToast(`✓ ${shopName} restored from Recycle Bin!`, "success");
    // Takes the place of a refresh here: the listener above reads the bin again, and Shops reads
    // its rows and figures again on the same event.
    raiseEvent(SHOPS_CHANGED_EVENT);
  };
  const erase = async ({ tenantId, shopName }: DeletedShopAccount) => {
    const answer = await adminRequest(`/recycle-bin/${tenantId}/permanent`, {
      method: "DELETE",
      refused: "Permanent delete failed",
      lost: "Permanent delete failed",
    });
    // Leaves before erasing is cleared, so the dialog stays open and receives the refusal.
    if (!answer.success) return answer;
    askToErase(undefined);
    showToast(`✓ ${shopName} permanently deleted.`, "success");
    void refresh();
    return undefined;
  };

  return (
    <>
      <PageTitle title="Recycle Bin" line="Nobody of these shops can sign in, and no guest can order there." />
      <DataTable
        label="Recycle Bin"
        columns={columnsFor({ onRestore: (shop) => void restore(shop), onErase: askToErase })}
        rows={answer?.items ?? []}
        keyOf={({ tenantId }) => tenantId}
        empty={
          <EmptyText>{refusal?.message ?? (isLoading ? "One moment ..." : "The Recycle Bin is empty.")}</EmptyText>
        }
      />
      {erasing && (
        <Confirm
          title={`PERMANENT DELETE "${erasing.shopName}"?`}
          message="This will erase all database records & cannot be undone."
          confirmLabel="Delete for good"
          danger
          onConfirm={() => erase(erasing)}
          onCancel={() => askToErase(undefined)}
        />
      )}
    </>
  );
}

/**
 * Takes the handlers as arguments, since it stands outside the component. It can be declared below
 * RecycleBin because it is called only when that renders, after the whole module has run.
 */
const columnsFor = (tools: {
  onRestore(shop: DeletedShopAccount): void;
  onErase(shop: DeletedShopAccount): void;
}): Column<DeletedShopAccount>[] => [
  nameColumn("shop", "Shop", ({ shopName, ownerName }) => [shopName, ownerName]),
  { key: "phone", label: "Mobile", tight: true, cell: ({ phoneNumber }) => readablePhone(phoneNumber) || "—" },
  {
    key: "place",
    label: "Place",
    phone: "hidden",
    cell: ({ city, businessCategory }) => <NameCell name={city || "—"}>{businessCategory}</NameCell>,
  },
  {
    key: "removed",
    label: "Removed",
    phone: "time",
    cell: ({ deletedAt, deletedBy }) => `${dateTimeText(deletedAt)} · ${deletedBy}`,
  },
  {
    key: "tools",
    label: "",
    phone: "tools",
    tight: true,
    // Restore acts with the first tap, while Delete only sets the shop to ask about; nothing is
    // erased before the dialog is confirmed.
    cell: (shop) => (
      <>
        <RowTool label="Restore" hint={`Restore ${shop.shopName}`} onClick={() => tools.onRestore(shop)} />
        <RowTool label="Delete" hint={`Delete ${shop.shopName} for good`} onClick={() => tools.onErase(shop)} />
      </>
    ),
  },
];
