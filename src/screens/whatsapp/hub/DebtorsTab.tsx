/*
 * Lists the customers with udhaar and sends one of them a WhatsApp reminder when his row's Remind
 * is pressed. The rows show the debtors handed in, while the reminder is built from a new lookup
 * by id, so the amount sent can differ from the amount on the row.
 */
import { findDebtor, type PendingUdhaar, reminderOf, reminderRoute } from "../../../engines/messageRounds/index.ts";
import { formatInr } from "../../../shared/money.ts";
import { hasTenDigits, readablePhone } from "../../../shared/phones.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow, RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { VirtualList } from "../../../ui/kit/lists/VirtualList.tsx";

interface DebtorsTabProps {
  businessId: string;
  businessName: string;
  debtors: readonly PendingUdhaar[];
}

/** Everybody who owes, each with a reminder of his own. */
export function DebtorsTab({ businessId, businessName, debtors }: DebtorsTabProps) {
  // One sender serves all the rows, so busy marks the list as a whole and not the row that was
  // pressed.
  const { send, busy } = useWhatsApp();
  const remind = ({ id, name, phone }: PendingUdhaar) => {
    // Checked before the lookup, so a row without a usable number gets the same warning whether or
    // not he still owes.
    if (!hasTenDigits(phone)) return showToast(`Valid 10-digit mobile missing for ${name}.`, "warning");
    // He may have paid at another counter since the list was drawn.
    const debtor = findDebtor(businessId, { id });
    if (!debtor) return showToast(`${name} ne chuka diya hai.`, "info");
    // The amount comes from the new lookup, while name and phone stay those of the row. If the row
    // says ₹500 and ₹200 has been paid since, the message asks for ₹300.
    const amount = formatInr(debtor.amount);
    void send({
      route: reminderRoute,
      body: reminderOf(debtor),
      phone,
      fallbackText: `Namaste ${name} ji, ${businessName} par aapka ${amount} Udhaar baki hai. Kripya jaldi clear kar dein. Dhanyawad!`,
      texts: { sent: `Udhaar reminder (${amount}) sent to ${name}!`, link: `Opened WhatsApp reminder for ${name}.` },
    });
  };
  // This return has to stay below the useWhatsApp call, since React needs the same hooks on every
  // draw, with debtors or without.
  if (debtors.length === 0) {
    return <EmptyText hint="Udhaar par bill bante hi grahak yahan dikhega.">Kisi ka udhaar baaki nahi hai</EmptyText>;
  }
  return (
    <div aria-busy={busy}>
      <VirtualList label="Pending udhaar" items={debtors} keyOf={({ id }) => id}>
        {(debtor) => (
          <ListRow
            name={debtor.name}
            beside={hasTenDigits(debtor.phone) ? readablePhone(debtor.phone) : "Mobile nahi likha"}
            details={debtor.lastNote}
            amount={formatInr(debtor.amount)}
            amountTone="due"
            tools={<RowTool label="Remind" hint={`Remind ${debtor.name}`} onClick={() => remind(debtor)} />}
          />
        )}
      </VirtualList>
    </div>
  );
}
