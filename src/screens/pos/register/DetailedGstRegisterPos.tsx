/** The "Detailed GST Register Mode": a full tax invoice with the details that the trade asks for. */
import { type ReactNode, useState } from "react";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { counterItems } from "../items.ts";
import { NewItemDialog } from "../NewItemDialog.tsx";
import { useNewItem } from "../useNewItem.ts";
import styles from "./DetailedGstRegisterPos.module.css";
import { InvoiceDialog } from "./InvoiceDialog.tsx";
import { RegisterBill } from "./RegisterBill.tsx";
import { RegisterItems } from "./RegisterItems.tsx";
import type { GstRegisterInvoice } from "./registerBill.ts";
import { useRegister } from "./useRegister.ts";

export interface DetailedGstRegisterPosProps {
  businessId: string;
  /** Above the items. */
  bar?: ReactNode;
  /** Keeps the invoice; answers whether it is safely stored, and throws where it can't be made. The register keeps none. */
  onInvoiceCreated?(invoice: GstRegisterInvoice): Promise<boolean>;
  /** The cashier has seen the new invoice and closed it. */
  onInvoiceClosed?(): void;
  onNavigateToKhata(customerId: string): void;
}

/** Another kind of shop asks for other details, so its bill begins anew. */
export function DetailedGstRegisterPos(props: DetailedGstRegisterPosProps) {
  const { profile } = useIndustry();
  return <Register key={`${props.businessId}:${profile.id}`} {...props} />;
}

function Register({
  businessId,
  bar,
  onInvoiceCreated,
  onInvoiceClosed,
  onNavigateToKhata,
}: DetailedGstRegisterPosProps) {
  const register = useRegister(businessId, onInvoiceCreated);
  const createItem = useNewItem(businessId);
  /** The new item's barcode, "" for one without. */
  const [newItem, setNewItem] = useState<string>();
  return (
    <div className={styles.screen}>
      <div className={styles.left}>
        {bar}
        <RegisterItems register={register} onNewItem={(barcode = "") => setNewItem(barcode)} />
      </div>
      <aside className={styles.panel} aria-label="Tax invoice">
        <RegisterBill register={register} onNavigateToKhata={onNavigateToKhata} />
      </aside>
      {newItem !== undefined && (
        <NewItemDialog
          businessId={businessId}
          barcode={newItem}
          onCreate={(item) => register.add(counterItems([createItem(item)])[0]!)}
          onClose={() => setNewItem(undefined)}
        />
      )}
      {register.preview && (
        <InvoiceDialog
          businessId={businessId}
          receipt={register.preview.receipt}
          onClose={() => {
            const isNew = register.preview?.isNew;
            register.closePreview();
            if (isNew) onInvoiceClosed?.();
          }}
          onPrinted={register.closePreview}
        />
      )}
    </div>
  );
}
