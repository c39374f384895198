/** The "10-Second Quick Billing POS": a counter bill from any screen, in as few taps as it can be done. */
import { useRef, useState } from "react";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { useScannerInDialog } from "../../../ui/kit/fields/scanner.ts";
import { useNarrow, useOnePanel } from "../../../ui/kit/hooks/useNarrow.ts";
import { BottomBar } from "../../../ui/kit/layers/BottomBar.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { BrandLogo } from "../../../ui/page/BrandLogo.tsx";
import { useTheme } from "../../../ui/page/useTheme.ts";
import type { QuickBill } from "../../../utils/dukanStoreEngine/index.ts";
import { NewItemDialog } from "../NewItemDialog.tsx";
import { useItemFinder } from "../useItemFinder.ts";
import { BillPanel, GstSwitch } from "./BillPanel.tsx";
import { CataloguePanel } from "./CataloguePanel.tsx";
import { DoneView } from "./DoneView.tsx";
import styles from "./QuickBillingPos.module.css";
import { quickTotals } from "./quickBill.ts";
import { useQuickBill } from "./useQuickBill.ts";

interface QuickBillingPosProps {
  businessId: string;
  isOpen: boolean;
  onClose(): void;
  onBillCreated?(bill: QuickBill): void;
}

export default function QuickBillingPos({ isOpen, ...props }: QuickBillingPosProps) {
  return isOpen ? <OpenDialog {...props} /> : null;
}

function OpenDialog({ businessId, onClose, onBillCreated }: Omit<QuickBillingPosProps, "isOpen">) {
  const quick = useQuickBill(businessId, onBillCreated);
  const { draft, offered, addItem, isSaving } = quick;
  const isNarrow = useNarrow();
  const hasOnePanel = useOnePanel();
  const { isDark } = useTheme();
  const [newBarcode, setNewBarcode] = useState("");
  const [isBillOpen, setBillOpen] = useState(false);
  const isDone = draft.bill !== undefined && !isSaving;
  // The next bill begins at the catalogue.
  if (isDone && isBillOpen) setBillOpen(false);

  const finder = useItemFinder({
    items: offered,
    onAdd: addItem,
    clearsWhenAdded: true,
    // The next customer's first thing is under the scanner while the last bill is still being saved or shown.
    onScan: () => draft.bill && quick.startNext(),
    onUnknown: setNewBarcode,
  });

  // Also with the focus on nothing, as after the last of a line was taken out.
  const content = useRef<HTMLDivElement>(null);
  useScannerInDialog(content, finder.onKeyDownCapture);

  const { grandTotal } = quickTotals(draft);
  const catalogue = <CataloguePanel quick={quick} finder={finder} />;
  const bill = <BillPanel quick={quick} onBack={hasOnePanel ? () => setBillOpen(false) : undefined} />;
  const openBill = () => setBillOpen(true);

  return (
    <Dialog
      width={1200}
      flush
      mark={!isNarrow && <BrandLogo variant="compact" size={26} theme={isDark ? "dark" : "light"} />}
      title={<>10-Second Quick Billing POS {!isNarrow && <span className={styles.badge}>⚡ FAST REGISTER</span>}</>}
      subtitle={
        isNarrow ? undefined : (
          <span className={styles.advice}>Barcode scan ya naam likhein, instant bill aur WhatsApp share karein</span>
        )
      }
      tools={!isDone && !hasOnePanel && <GstSwitch quick={quick} />}
      error={quick.refusal || undefined}
      busy={isSaving}
      onClose={onClose}
    >
      <div ref={content} className={styles.content}>
        {isDone ? (
          <DoneView
            businessId={businessId}
            quick={quick}
            onNext={() => {
              finder.startOver();
              quick.startNext();
            }}
          />
        ) : hasOnePanel ? (
          <div className={styles.single}>
            {isBillOpen ? bill : catalogue}
            {!isBillOpen && (
              <BottomBar
                summary={`Saman (${draft.lines.length})`}
                total={grandTotal}
                onOpen={openBill}
                openLabel="Bill dekhein"
                action={
                  <MainButton disabled={draft.lines.length === 0} onClick={openBill}>
                    Bill dekhein →
                  </MainButton>
                }
              />
            )}
          </div>
        ) : (
          <div className={styles.columns}>
            {catalogue}
            {bill}
          </div>
        )}
      </div>
      {newBarcode && (
        <NewItemDialog
          businessId={businessId}
          barcode={newBarcode}
          onCreate={quick.createItem}
          onClose={() => setNewBarcode("")}
        />
      )}
    </Dialog>
  );
}
