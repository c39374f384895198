import { Select, TextInput } from "@mantine/core";
import { type KeyboardEvent, useRef } from "react";
import { findSupplier } from "../../../engines/account/index.ts";
import { formatInr } from "../../../shared/money.ts";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { supplierOption } from "../../../ui/shop/supplierOption.ts";
import styles from "../Purchases.module.css";
import { findSuppliers } from "../search.ts";
import type { PurchaseBill } from "./usePurchaseBill.ts";

interface BillHeadProps {
  bill: PurchaseBill;
  /** After Enter in the last field. */
  onFilled(): void;
}

/** Whose bill it is, with its number and day. Enter goes on to the next field. */
export function BillHead({ bill, onFilled }: BillHeadProps) {
  const { businessId, form, supplier, chooseSupplier } = bill;
  const { supplierId } = form.values;
  const owed = findSupplier(businessId, supplierId)?.totalPayable ?? 0;
  const isNarrow = useNarrow();
  const billNumber = useRef<HTMLInputElement>(null);

  const goOn = (event: KeyboardEvent<HTMLDivElement>) => {
    const field = event.target;
    if (event.key !== "Enter" || !(field instanceof HTMLInputElement) || field.ariaExpanded === "true") return;
    event.preventDefault();
    const fields = [...event.currentTarget.querySelectorAll<HTMLInputElement>("input:not([type=hidden])")];
    const next = fields[fields.indexOf(field) + 1];
    if (next) next.focus();
    else onFilled();
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Enter is only a shorter way for the fields within
    <div className={styles.head} onKeyDown={goOn}>
      <Select
        label={
          <>
            Supplier
            {owed > 0 && <span className={styles.aside}>pehle ka dena {formatInr(owed)}</span>}
          </>
        }
        data-autofocus
        autoFocus={!supplierId}
        searchable
        // On a phone the open list would lie over the lines.
        openOnFocus={!isNarrow}
        limit={50}
        selectFirstOptionOnChange
        placeholder="Naam ya mobile likhein"
        nothingFoundMessage="Kuch nahi mila. Pehle Suppliers mein jodein."
        data={findSuppliers(businessId, supplier).map(supplierOption)}
        error={form.errors.supplierId || undefined}
        value={supplierId || null}
        onFocus={(event) => event.currentTarget.select()}
        onChange={(chosen) => {
          // The list closes first, and gives the keyboard back to its own field.
          if (chooseSupplier(chosen)) setTimeout(() => billNumber.current?.focus());
        }}
      />
      <TextInput ref={billNumber} label="Supplier ka bill no." {...form.field("supplierInvoiceNumber")} />
      <DayField label="Bill ki date" {...form.field("purchaseDate")} />
    </div>
  );
}
