import { ActionIcon, Button, Menu } from "@mantine/core";
import { Check, ChevronDown, MessageCircle, Printer, RotateCcw, ShoppingBasket } from "lucide-react";
import { memo } from "react";
import { sumInWords } from "../../../shared/bill.ts";
import { formatInr } from "../../../shared/money.ts";
import { OrderLine } from "../../../ui/bills/OrderLine.tsx";
import { InkKey, KeyRow, MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import type { QuickBill } from "../../../utils/dukanStoreEngine/index.ts";
import body from "../BillBody.module.css";
import { BillFields } from "./BillFields.tsx";
import styles from "./FastTouchPos.module.css";
import type { FastTouchPosProps } from "./FastTouchPos.tsx";
import { type FastDraft, type FastLine, gstLabel, piecesText, tableLabels } from "./fastBill.ts";
import { SavedKeys } from "./SavedKeys.tsx";
import type { FastBill } from "./useFastBill.ts";

/** Where the bill leads to. */
export type BillWays = Pick<FastTouchPosProps, "onNavigateToKhata" | "onVoidBill">;

interface BillPanelProps extends BillWays {
  fast: FastBill;
  /** In the phone's sheet, which has a title of its own. */
  isSheet?: boolean;
}

/** The next bill stands ready behind a saved one: the tap that begins it only has to uncover it. */
export function BillPanel(props: BillPanelProps) {
  const { savedBill } = props.fast.draft;
  return (
    <>
      <div className={styles.bill} style={savedBill && { visibility: "hidden" }}>
        <OpenBill {...props} />
      </div>
      {savedBill && (
        <div className={styles.bill}>
          <SavedBill fast={props.fast} bill={savedBill} />
        </div>
      )}
    </>
  );
}

function OpenBill({ fast, onNavigateToKhata, onVoidBill, isSheet }: BillPanelProps) {
  const draft = fast.open;
  return (
    <>
      {!isSheet && (
        <header className={body.panelHead}>
          <h2>{titleOf(fast)}</h2>
          <BillTools fast={fast} />
        </header>
      )}
      <div className={styles.billBody}>
        <CartLines fast={fast} onVoidBill={onVoidBill} />
        <BillFields
          customerName={draft.customerName}
          customerPhone={draft.customerPhone}
          accountId={draft.accountId}
          accountSearch={draft.accountSearch}
          isNewAccount={draft.isNewAccount}
          discount={draft.discount ?? String(fast.totals.discount)}
          isGstOn={draft.isGstOn}
          gstLabel={gstLabel(fast.lines, fast.gst)}
          mode={draft.mode}
          cash={draft.cash}
          upi={draft.upi}
          total={draft.mode === "SPLIT" ? fast.totals.grandTotal : 0}
          due={fast.totals.payment.due}
          accounts={fast.accounts}
          set={fast.set}
          asked={fast.refusals}
          onPickAccount={fast.pickAccount}
          onNavigateToKhata={onNavigateToKhata}
        />
      </div>
      <Total fast={fast} />
    </>
  );
}

export const titleOf = ({ draft }: FastBill): string =>
  draft.editedBill ? `${draft.editedBill.billNumber} edit` : "Naya Bill";

export const BillTools = ({ fast }: { fast: FastBill }) => (
  <>
    {fast.hasTables && <LabelMenu tableLabel={fast.draft.tableLabel} set={fast.set} />}
    <ResetMenu onRestart={fast.restart} onStartNew={fast.startNew} />
  </>
);

const LabelMenu = memo(function LabelMenu({ tableLabel, set }: Pick<FastDraft, "tableLabel"> & Pick<FastBill, "set">) {
  return (
    <Menu position="bottom-end">
      <Menu.Target>
        <Button variant="subtle" color="gray" rightSection={<ChevronDown size={16} aria-hidden />}>
          {tableLabel}
        </Button>
      </Menu.Target>
      <Menu.Dropdown>
        {tableLabels.map((label) => (
          <Menu.Item key={label} aria-current={label === tableLabel} onClick={() => set({ tableLabel: label })}>
            {label}
          </Menu.Item>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
});

const ResetMenu = memo(function ResetMenu({ onRestart, onStartNew }: { onRestart(): void; onStartNew(): void }) {
  return (
    <Menu position="bottom-end">
      <Menu.Target>
        <ActionIcon variant="subtle" color="gray" size={44} aria-label="Shuru se" title="Shuru se">
          <RotateCcw size={18} aria-hidden />
        </ActionIcon>
      </Menu.Target>
      <Menu.Dropdown>
        <Menu.Item onClick={onRestart}>Cart khaali karein</Menu.Item>
        <Menu.Item onClick={onStartNew}>Naya bill, naya grahak</Menu.Item>
      </Menu.Dropdown>
    </Menu>
  );
});

function CartLines({ fast, onVoidBill }: Pick<BillPanelProps, "fast" | "onVoidBill">) {
  const { editedBill } = fast.draft;
  if (fast.lines.length === 0) {
    return (
      <div className={body.lines}>
        {editedBill ? (
          <EmptyText
            icon={<ShoppingBasket size={24} />}
            hint="Badle mein kuch liya ho to us par tap karein."
            actionLabel={`${editedBill.billNumber} void karein`}
            onAction={() => onVoidBill(editedBill.billNumber)}
          >
            Sab saman wapas aaya?
          </EmptyText>
        ) : (
          <EmptyText icon={<ShoppingBasket size={24} />} hint="Item par tap karein.">
            Bill khaali hai
          </EmptyText>
        )}
      </div>
    );
  }
  return (
    <div className={body.lines}>
      {fast.lines.map((line) => (
        <CartLine
          key={line.id}
          id={line.id}
          name={line.name}
          price={line.price}
          unit={line.unit}
          typedUnit={fast.typedUnit(line.unit)}
          quantity={line.quantity}
          detail={line.before?.detail}
          add={fast.add}
          remove={fast.remove}
          setQuantity={fast.setQuantity}
        />
      ))}
    </div>
  );
}

type CartLineProps = Pick<FastLine, "id" | "name" | "price" | "unit" | "quantity"> &
  Pick<FastBill, "add" | "remove" | "setQuantity"> & { detail: string | undefined; typedUnit: string };

/** Of a long bill a tap draws only the line that it changes. */
const CartLine = memo(function CartLine(line: CartLineProps) {
  const { id, name, price, unit, typedUnit, quantity, detail, add, remove, setQuantity } = line;
  return (
    <OrderLine
      name={name}
      details={[`${formatInr(price)} / ${unit}`, detail].filter(Boolean).join(" · ")}
      qty={quantity}
      unitPrice={price}
      onStep={(by) => (by > 0 ? add(id) : remove(id))}
      onQty={(typed) => setQuantity(id, typed)}
      unit={typedUnit}
    />
  );
});

const SavedBill = ({ fast, bill }: { fast: FastBill; bill: QuickBill }) => (
  <>
    <header className={body.panelHead}>
      <h2>{bill.billNumber}</h2>
    </header>
    <div className={body.lines}>
      {bill.items.map((item, at) => (
        <ListRow
          key={at}
          isOwnName
          name={item.name}
          details={`${formatInr(item.price)} × ${item.quantity}`}
          amount={formatInr(item.price * item.quantity)}
        />
      ))}
    </div>
    <SavedKeys fast={fast} bill={bill} />
  </>
);

function Total({ fast }: { fast: FastBill }) {
  const { totals } = fast;
  const isEmpty = fast.lines.length === 0;
  return (
    <TotalsBox label={piecesText(totals)} note={sumInWords(totals)} total={totals.grandTotal}>
      <KeyRow>
        <InkKey
          icon={<MessageCircle size={20} aria-hidden />}
          disabled={isEmpty}
          busy={fast.isSending}
          onClick={() => void fast.sendOnWhatsApp()}
        >
          WhatsApp
        </InkKey>
        <InkKey
          icon={<Check size={20} aria-hidden />}
          disabled={isEmpty || fast.isStoring}
          onClick={() => void fast.saveBill()}
        >
          Save
        </InkKey>
      </KeyRow>
      <MainButton
        shortcut="F8"
        icon={<Printer size={20} aria-hidden />}
        disabled={isEmpty}
        busy={fast.isStoring}
        onClick={() => void fast.saveAndPrint()}
      >
        Save & Print
      </MainButton>
    </TotalsBox>
  );
}
