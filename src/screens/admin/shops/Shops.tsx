/** Every live shop of the platform, to look up, correct, write to, or take out of service. */

import { useWindowEvent } from "@mantine/hooks";
import { MapPin, MessageCircle } from "lucide-react";
import { useState } from "react";
import { raiseEvent } from "../../../shared/events.ts";
import { readablePhone, whatsAppChatLink } from "../../../shared/phones.ts";
import { openChat } from "../../../ui/bills/useWhatsApp.ts";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { type Column, nameColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { type Choices, Directory } from "../../../ui/kit/lists/Directory.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { adminRequest, useAdmin } from "../adminRequest.ts";
import { Refused } from "../Refused.tsx";
import { useAdminList } from "../useAdminList.ts";
import { EditShop } from "./EditShop.tsx";
import styles from "./Shops.module.css";
import { hasDigits, placeOf, SHOPS_CHANGED_EVENT, type ShopItem, type ShopList, tradeOf } from "./shopList.ts";

/**
 * Where the filters begin. ALL is also the value of the first choice in each filter below, and the
 * keys here match those given to filters, so they have to be changed together.
 */
const start = { search: "", city: "ALL", category: "ALL", platform: "ALL" };

/**
 * Rows and the found count come from the filtered list, the totals and filter choices from a
 * second request. Edit and Trash only pick a shop; the save or the confirmed move then raises the
 * shops event, which reads both again. A refusal before the first answer stands in the empty text,
 * and a later one goes to Refused.
 */
export function Shops() {
  const { list, answer, refusal, isLoading, refresh } = useAdminList<typeof start, ShopList>("/trial-leads", start, 50);
  // Asked without filters, so the request does not change with what is being searched. Only its
  // summary is read, hence a limit of one shop.
  const all = useAdmin<ShopList>("/trial-leads?limit=1");
  const [editing, edit] = useState<ShopItem>();
  const [leaving, askToMove] = useState<ShopItem>();
  useWindowEvent(SHOPS_CHANGED_EVENT, () => {
    // Both requests have to run: the first alone would leave the totals and the counts in the
    // filters as they were.
    void refresh();
    void all.refresh();
  });
  // Undefined until that answer is there. The figures are not drawn until then, and the city and
  // category filters offer only ALL.
  const summary = all.answer?.summary;

  // Returns the refusal to the dialog, which stays open because leaving is still set. On success
  // it closes the dialog and lets the event bring the new rows and totals.
  const moveToBin = async ({ tenantId }: ShopItem) => {
    const answer = await adminRequest<{ message: string }>(`/trial-leads/${tenantId}/soft-delete`, {
      body: { deletedBy: "Super Admin" },
      refused: "Failed to move to Recycle Bin",
      lost: "Unable to move account to Recycle Bin",
    });
    if (!answer.success) return answer;
    askToMove(undefined);
    showToast(`🗑️ ${answer.message}`, "success");
    raiseEvent(SHOPS_CHANGED_EVENT);
    return undefined;
  };

  return (
    <Directory
      within
      title="Shops"
      figures={
        summary && (
          <>
            <StatCard label="Live shops" value={figure(summary.totalSignups)} />
            <StatCard label="From the Windows program" value={figure(summary.desktopExeSignups)} />
            <StatCard label="From the web" value={figure(summary.webSignups)} />
            <StatCard label="Found" value={figure(answer?.count ?? 0)} />
          </>
        )
      }
      list={list}
      search="Search shop, owner, mobile, email or place..."
      filters={{
        city: choicesOf("All Cities", summary?.cityCounts),
        category: choicesOf("All Categories", summary?.categoryCounts, true),
        platform: [
          ["ALL", "All Platforms"],
          ["DESKTOP_EXE", "Desktop .exe"],
          ["WEB", "Web"],
        ],
      }}
      label="Shops"
      columns={columnsFor({ onEdit: edit, onTrash: askToMove })}
      rows={answer?.leads ?? []}
      keyOf={({ tenantId }) => tenantId}
      empty={{
        text: refusal?.message ?? (isLoading && !answer ? "Shops are being looked up ..." : "No shop was found."),
        narrowedHint: "Take away a filter, or search for less.",
      }}
    >
      <Refused refusal={answer && refusal} onRetry={refresh} />
      {editing && <EditShop shop={editing} onClose={() => edit(undefined)} />}
      {leaving && (
        <Confirm
          title={`Move "${leaving.shopName}" & its owner login to Recycle Bin?`}
          message="You can restore it with 1 click later. Until then nobody of the shop can sign in."
          confirmLabel="Move to Recycle Bin"
          danger
          onConfirm={() => moveToBin(leaving)}
          onCancel={() => askToMove(undefined)}
        />
      )}
    </Directory>
  );
}

/**
 * Groups digits the Indian way: 1234567 becomes 12,34,567.
 */
const figure = (value: number) => value.toLocaleString("en-IN");

/** The largest first; a place without a name last. */
function choicesOf(everything: string, counts: Record<string, number> = {}, isSorted = false): Choices {
  const entries = Object.entries(counts);
  // Counts of { A: 3, B: 7, C: 3 } come out as B, A, C: by count downwards, and by name where
  // counts are equal. Cities are passed without isSorted and keep the order of their entries.
  if (isSorted) entries.sort(([one, a], [other, b]) => b - a || one.localeCompare(other));
  // ALL is put in front after the sorting, so it stays first. The value is the bare name and the
  // count only part of the label: Grocery with 1200 gives the value "Grocery" and the label
  // "Grocery (1,200)".
  return [["ALL", everything], ...entries.map(([name, count]) => [name, `${name} (${figure(count)})`] as const)];
}

const columnsFor = (tools: { onEdit(shop: ShopItem): void; onTrash(shop: ShopItem): void }): Column<ShopItem>[] => [
  nameColumn("shop", "Shop", ({ shopName, ownerName }) => [shopName, ownerName]),
  {
    key: "contact",
    label: "Contact",
    cell: ({ phoneNumber, email }) => (
      <span className={styles.contact}>
        <b>{readablePhone(phoneNumber) || "—"}</b>
        {email && <small>{email}</small>}
      </span>
    ),
  },
  {
    key: "place",
    label: "Place",
    cell: (shop) => (
      <span className={styles.place}>
        <MapPin size={14} aria-hidden /> {placeOf(shop)}
      </span>
    ),
  },
  {
    key: "trade",
    label: "Category",
    phone: "hidden",
    // The trade's profile brings its own colours; they are renamed to the CSS names so that they
    // can go into style as they are.
    cell: (shop) => {
      const { label, profile } = tradeOf(shop);
      const { accentBg: background, accentText: color, borderAccent: borderColor } = profile;
      return (
        <span className={styles.trade} style={{ background, color, borderColor }}>
          {label}
        </span>
      );
    },
  },
  {
    key: "state",
    label: "Sign-up",
    phone: "badge",
    cell: ({ platform }) => <StateBadge>LIVE DB · {platform}</StateBadge>,
  },
  {
    key: "tools",
    label: "",
    phone: "tools",
    tight: true,
    // The WhatsApp tool is left out when the phone holds no digits, since the chat link is made
    // from that number.
    cell: (shop) => (
      <span className={styles.tools}>
        <RowTool
          label="Edit"
          hint={`Edit Details & Credentials: ${shop.shopName}`}
          onClick={() => tools.onEdit(shop)}
        />
        {hasDigits(shop.phoneNumber) && (
          <IconTool label="WhatsApp Shopkeeper" icon={MessageCircle} of={shop.shopName} onClick={() => greet(shop)} />
        )}
        <RowTool
          label="Trash"
          hint={`Move shop to Recycle Bin (Soft Delete): ${shop.shopName}`}
          onClick={() => tools.onTrash(shop)}
        />
      </span>
    ),
  },
];

/**
 * Opens a chat with a greeting that holds only the two names; unlike the message from EditShop it
 * carries no login details, and no request goes to the server.
 */
const greet = ({ ownerName, shopName, phoneNumber }: ShopItem) =>
  openChat(whatsAppChatLink(phoneNumber, `Namaste ${ownerName} ji! Quenvo (Vornaxa) regarding "${shopName}".`));
