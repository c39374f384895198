/*
 * Shows the manager's accounts as a table and lets each row switch its account between CONNECTED
 * and DISCONNECTED. A tap hands the new status and the actor to the engine, and say reports the
 * outcome, good or bad. The tab keeps no state of its own, so a changed status appears when it is
 * drawn again with the changed accounts.
 */
import { type WhatsAppAccount, WhatsAppEngine } from "../../../engines/whatsappBusiness/index.ts";
import { readablePhone } from "../../../shared/phones.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { type Column, DataTable, nameColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import type { Manager } from "./types.ts";

export function AccountsTab({ manager: { businessId, accounts, actor, say } }: { manager: Manager }) {
  const change = ({ whatsappAccountId, displayName, status }: WhatsAppAccount) => {
    // The second tap would undo the first.
    restSpot();
    // Whatever is not CONNECTED is switched to CONNECTED, so the two named states are the only
    // ones written from here.
    const next = status === "CONNECTED" ? "DISCONNECTED" : "CONNECTED";
    const answer = WhatsAppEngine.updateWhatsAppAccountStatus(businessId, whatsappAccountId, next, actor);
    if (answer.success) say.success(`${displayName}: ${next}`);
    else say.error(answer.error);
  };
  const columns: Column<WhatsAppAccount>[] = [
    nameColumn("name", "Account", (account) => [account.displayName, readablePhone(account.phoneNumber)]),
    { key: "ids", label: "Phone number ID", cell: (account) => account.phoneNumberId },
    { key: "branch", label: "Branch", cell: (account) => account.branchId ?? "All branches" },
    {
      key: "status",
      label: "Status",
      phone: "badge",
      cell: (account) => (
        <StateBadge tone={account.status === "CONNECTED" ? "green" : "gray"}>
          {account.status}
          {account.isDefault && " · default"}
        </StateBadge>
      ),
    },
    {
      key: "tools",
      label: "",
      phone: "tools",
      cell: (account) => {
        // Makes the same test as change, so that the word on the tool matches what the tap does: a
        // CONNECTED account offers "Disconnect", any other status "Connect".
        const deed = account.status === "CONNECTED" ? "Disconnect" : "Connect";
        return <RowTool label={deed} hint={`${deed} ${account.displayName}`} onClick={() => change(account)} />;
      },
    },
  ];
  return (
    <DataTable
      label="Accounts"
      columns={columns}
      rows={accounts}
      keyOf={(account) => account.whatsappAccountId}
      empty={<EmptyText hint="Upar se pehla account jodein.">Koi account juda nahi hai</EmptyText>}
    />
  );
}
