/** The "3-Tap Fast Touch POS": tap the items, save and print. */

import { ActionIcon, Button } from "@mantine/core";
import { ArrowRight, Plus } from "lucide-react";
import { memo, useEffect, useRef, useState } from "react";
import { VIEWS } from "../../../shared/views.ts";
import { InkKey, KeyRow, MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { BottomBar } from "../../../ui/kit/layers/BottomBar.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { PageBar } from "../../../ui/kit/layers/PageHeader.tsx";
import type { QuickBill } from "../../../utils/dukanStoreEngine/index.ts";
import { NewItemDialog } from "../NewItemDialog.tsx";
import { BillPanel, BillTools, type BillWays, titleOf } from "./BillPanel.tsx";
import styles from "./FastTouchPos.module.css";
import { piecesText } from "./fastBill.ts";
import { ItemsPanel } from "./ItemsPanel.tsx";
import { RecentBills, type RecentBillsProps } from "./RecentBills.tsx";
import { SavedKeys } from "./SavedKeys.tsx";
import { type FastBill, useFastBill } from "./useFastBill.ts";

export interface FastTouchPosProps {
  businessId: string;
  businessName?: string;
  onInvoiceCreated?(bill: QuickBill): void;
  onSwitchToDetailedRegister(): void;
  onNavigateToKhata(customerId: string): void;
  /** Where a bill of which everything came back is voided, with its reason. */
  onVoidBill(billNumber: string): void;
  onBack?(): void;
}

export function FastTouchPos(props: FastTouchPosProps) {
  const { businessId, businessName = "My Business" } = props;
  const fast = useFastBill(businessId, businessName, props.onInvoiceCreated);
  const isNarrow = useNarrow();
  /** What is already known of the new item. */
  const [newItem, setNewItem] = useState<{ barcode?: string; name?: string }>();

  const ways: BillWays = {
    onNavigateToKhata: props.onNavigateToKhata,
    onVoidBill(billNumber) {
      fast.startNew();
      props.onVoidBill(billNumber);
    },
  };

  return (
    <div className={styles.screen} data-narrow={isNarrow || undefined}>
      <div className={styles.left}>
        <Bar
          businessId={businessId}
          isNarrow={isNarrow}
          hasOpenCart={fast.hasOpenCart}
          onEdit={fast.edit}
          onNewItem={setNewItem}
          onSwitchToDetailedRegister={props.onSwitchToDetailedRegister}
          onBack={props.onBack}
        />
        <ItemsPanel fast={fast} onNewItem={setNewItem} />
        {isNarrow && <PhoneFoot fast={fast} {...ways} />}
      </div>
      {!isNarrow && (
        <aside className={styles.panel} aria-label="Bill">
          <BillPanel fast={fast} {...ways} />
        </aside>
      )}
      {newItem !== undefined && (
        <NewItemDialog
          businessId={businessId}
          {...newItem}
          onCreate={(item) => fast.createItem(item, true)}
          onStock={(item) => fast.createItem(item, false)}
          onClose={() => setNewItem(undefined)}
        />
      )}
    </div>
  );
}

interface BarProps extends Pick<FastTouchPosProps, "businessId" | "onSwitchToDetailedRegister">, RecentBillsProps {
  onBack: FastTouchPosProps["onBack"];
  onNewItem(known: object): void;
}

/** Knows nothing of the cart, so that a tap on a tile leaves it alone. */
const Bar = memo(function Bar({ onBack, onNewItem, onSwitchToDetailedRegister, ...recent }: BarProps) {
  return (
    <PageBar name={VIEWS["sales-pos"].name} onBack={onBack}>
      <RecentBills {...recent} />
      {recent.isNarrow ? (
        <ActionIcon variant="subtle" color="gray" size={44} aria-label="New item" onClick={() => onNewItem({})}>
          <Plus size={20} aria-hidden />
        </ActionIcon>
      ) : (
        <Button
          variant="subtle"
          color="gray"
          rightSection={<ArrowRight size={18} aria-hidden />}
          onClick={onSwitchToDetailedRegister}
        >
          Detailed GST register
        </Button>
      )}
    </PageBar>
  );
});

/** Total and next step at the thumb; the cart is a sheet behind the figures. */
function PhoneFoot({ fast, ...ways }: { fast: FastBill } & BillWays) {
  const { savedBill, editedBill, mode } = fast.draft;
  const [isCartOpen, setCartOpen] = useState(false);

  // A bill on credit was refused: its fields for name and mobile stand in the cart.
  const refusalsSeen = useRef(fast.refusals);
  useEffect(() => {
    if (fast.refusals > refusalsSeen.current) setCartOpen(true);
    refusalsSeen.current = fast.refusals;
  }, [fast.refusals]);

  // The next customer's tiles are behind the sheet.
  if (savedBill && isCartOpen) setCartOpen(false);

  if (savedBill) {
    return (
      <div className={styles.savedFoot} data-keep-clear="">
        <SavedKeys fast={fast} bill={savedBill} />
      </div>
    );
  }
  return (
    <>
      <BottomBar
        summary={`${editedBill ? `${editedBill.billNumber} edit` : piecesText(fast.totals)} · ${mode}`}
        total={fast.totals.grandTotal}
        onOpen={() => setCartOpen(true)}
        openLabel="Cart dekhein"
        action={
          <KeyRow>
            <InkKey disabled={fast.lines.length === 0 || fast.isStoring} onClick={() => void fast.saveBill()}>
              Save
            </InkKey>
            <MainButton
              disabled={fast.lines.length === 0}
              busy={fast.isStoring}
              onClick={() => void fast.saveAndPrint()}
            >
              Save & Print
            </MainButton>
          </KeyRow>
        }
      />
      {isCartOpen && (
        <Dialog flush title={titleOf(fast)} tools={<BillTools fast={fast} />} onClose={() => setCartOpen(false)}>
          <div className={styles.sheet}>
            <BillPanel isSheet fast={fast} {...ways} />
          </div>
        </Dialog>
      )}
    </>
  );
}
