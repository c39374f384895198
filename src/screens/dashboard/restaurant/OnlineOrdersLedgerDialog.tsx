import { Button } from "@mantine/core";
import { useState } from "react";
import { time12 } from "../../../shared/days.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { type BusinessDay, dayTitle } from "../../../ui/kit/hooks/businessDay.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import type { RestaurantBill } from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "../Dashboard.module.css";
import { type PlatformTab, platformOf } from "./restaurantDay.ts";
import { useRestaurantDay } from "./useRestaurantDay.ts";

interface OnlineOrdersLedgerDialogProps {
  businessId: string;
  day: BusinessDay;
  onLogOrder(): void;
  onClose(): void;
}

const platformNames = { ZOMATO: "Zomato", SWIGGY: "Swiggy" } as const;

export function OnlineOrdersLedgerDialog({ businessId, day, onLogOrder, onClose }: OnlineOrdersLedgerDialogProps) {
  const { online } = useRestaurantDay(businessId, day);
  const [tab, setTab] = useState<PlatformTab>("ALL");
  const title = dayTitle(day);
  const listOf = (platform: PlatformTab) =>
    platform === "ALL" ? online : online.filter((bill) => platformOf(bill) === platform);
  const shown = listOf(tab);
  return (
    <Dialog
      title={`Zomato & Swiggy Orders Ledger (${title})`}
      subtitle={platformTotals(online)}
      width={760}
      onClose={onClose}
      leaveLabel="Close"
      footer={<Button onClick={onLogOrder}>+ Log Order</Button>}
    >
      <Tabs<PlatformTab>
        label="Platform"
        items={[
          { value: "ALL", label: `All (${online.length})` },
          { value: "ZOMATO", label: `Zomato (${listOf("ZOMATO").length})` },
          { value: "SWIGGY", label: `Swiggy (${listOf("SWIGGY").length})` },
        ]}
        value={tab}
        onChange={setTab}
      />
      {shown.length === 0 && (
        <EmptyText>{`No ${tab === "ALL" ? "Zomato / Swiggy" : tab} orders logged for ${title}.`}</EmptyText>
      )}
      <div className={styles.rows}>
        {shown.map((bill) => (
          <OnlineOrderRow key={bill.id} bill={bill} />
        ))}
      </div>
    </Dialog>
  );
}

/** "Zomato: ₹4,200 (12) · Swiggy: ₹900 (3) · Combined: ₹5,100" */
export function platformTotals(online: readonly RestaurantBill[]): string {
  const total = (bills: readonly RestaurantBill[]) => formatInr(sumOf(bills, (bill) => bill.grossTotal));
  const parts = (["ZOMATO", "SWIGGY"] as const).map((platform) => {
    const bills = online.filter((bill) => platformOf(bill) === platform);
    return `${platformNames[platform]}: ${total(bills)} (${bills.length})`;
  });
  return [...parts, `Combined: ${total(online)}`].join(" · ");
}

export function OnlineOrderRow({ bill }: { bill: RestaurantBill }) {
  const platform = platformOf(bill);
  const lines = bill.items.map(({ name, portion, qty }) => `${name} (${portion}) ×${qty}`).join(", ");
  const packaging = (bill.packagingCharge ?? 0) > 0 ? ` + Pkg ${formatInr(bill.packagingCharge ?? 0)}` : "";
  const payment = bill.udhaarAmount ? "Udhaar" : bill.onlinePaymentStatus === "COD" ? "COD" : "Online Paid";
  return (
    <ListRow
      icon={<StateBadge tone={platform === "SWIGGY" ? "yellow" : "red"}>{platformNames[platform]}</StateBadge>}
      name={bill.externalOrderId ? `#${bill.externalOrderId}` : bill.tableLabel}
      beside={`(${bill.billNumber}) ${bill.customerName || `${platformNames[platform]} Customer`}`}
      details={`${lines}${packaging}`}
      time={time12(bill.createdAt)}
      badge={<StateBadge tone={payment === "Online Paid" ? "green" : "gray"}>{payment}</StateBadge>}
      amount={formatInr(bill.grossTotal)}
    />
  );
}
