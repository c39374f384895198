import { TextInput } from "@mantine/core";
import { ShoppingCart } from "lucide-react";
import { useState } from "react";
import { formatInr } from "../../shared/money.ts";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { PayModes } from "../../ui/kit/fields/PayModes.tsx";
import { QtyStepper } from "../../ui/kit/fields/QtyStepper.tsx";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { TotalsBox } from "../../ui/kit/figures/TotalsBox.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { ListRow, RowTool } from "../../ui/kit/lists/ListRow.tsx";
import styles from "./companion.module.css";
import type { PhoneApp } from "./usePhoneApp.ts";

/** Rings up a bill as the phone would; what it answers is shown, and no book keeps it. */
export function Bill({ app }: { app: PhoneApp }) {
  const [search, setSearch] = useState("");
  const sought = search.trim().toLowerCase();
  const found = app.lists.products.filter(({ name, barcode }) => `${name} ${barcode}`.toLowerCase().includes(sought));
  const pieces = app.cart.reduce((sum, { quantity }) => sum + quantity, 0);
  return (
    <>
      <div className={styles.scroll}>
        <SearchBox value={search} onChange={setSearch} placeholder="Search product" />
        {app.cart.length === 0 ? (
          <EmptyText icon={<ShoppingCart size={24} />}>Cart khaali hai</EmptyText>
        ) : (
          <>
            <h2>Cart</h2>
            {app.cart.map((line) => (
              <ListRow
                key={line.productId}
                name={line.productName}
                details={`${formatInr(line.price)} + GST ${line.taxRate}%`}
                amount={formatInr(line.total)}
                tools={
                  <QtyStepper
                    qty={line.quantity}
                    label={line.productName}
                    onStep={(step) => app.setQuantity(line.productId, line.quantity + step)}
                  />
                }
              />
            ))}
            <TextInput
              label="Customer name"
              value={app.customerName}
              onChange={(event) => app.setCustomerName(event.currentTarget.value)}
            />
            <PayModes modes={["CASH", "UPI", "CARD"]} value={app.paymentMode} onChange={app.setPaymentMode} />
          </>
        )}
        <h2>Products</h2>
        {found.map((product) => (
          <ListRow
            key={product.id}
            name={product.name}
            amount={formatInr(product.sellingPrice)}
            tools={<RowTool label="Add" hint="Add to cart" of={product.name} onClick={() => app.add(product)} />}
          />
        ))}
      </div>
      <TotalsBox total={app.total} label={`${pieces} pieces`}>
        <MainButton onClick={() => void app.checkOut()}>Checkout</MainButton>
      </TotalsBox>
    </>
  );
}
