import { Button, TextInput } from "@mantine/core";
import { Plus, Printer, Trash2 } from "lucide-react";
import { useMemo, useState } from "react";
import { getReceiptShopHeader, restaurantReceipt } from "../../engines/printing/index.ts";
import { newId } from "../../shared/ids.ts";
import { formatInr, parseAmount, roundRupee } from "../../shared/money.ts";
import { whenSaved } from "../../utils/documents/index.ts";
import {
  addLine,
  type MenuDish,
  type OnlinePaymentStatus,
  type OnlinePlatform,
  type RestaurantBill,
  RestaurantOmniEngine,
  sellsHalf,
  type TableOrderItem,
} from "../../utils/restaurantOmniEngine/index.ts";
import { isDishFound } from "../dishes/isDishFound.ts";
import { ChoiceButtons } from "../kit/fields/ChoiceButtons.tsx";
import { InkKey, KeyRow, MainButton } from "../kit/fields/MainButton.tsx";
import { MoneyField } from "../kit/fields/MoneyField.tsx";
import { QtyStepper } from "../kit/fields/QtyStepper.tsx";
import { SearchBox } from "../kit/fields/SearchBox.tsx";
import { SwitchField } from "../kit/fields/SwitchField.tsx";
import { TotalsBox } from "../kit/figures/TotalsBox.tsx";
import { useNarrow } from "../kit/hooks/useNarrow.ts";
import { useSaving } from "../kit/hooks/useSaving.ts";
import { showToast } from "../kit/hooks/useToast.ts";
import { Dialog } from "../kit/layers/Dialog.tsx";
import { usePrint } from "../printing/usePrint.ts";
import styles from "./OnlineOrderEntryModal.module.css";
import { onlineOrderFigures } from "./onlineOrder.ts";
import { dishLine } from "./orderLines.ts";

interface OnlineOrderEntryModalProps {
  isOpen: boolean;
  onClose(): void;
  businessId: string;
  businessName?: string;
  /** The order is stored, and printed when that was asked for. */
  onSaved?(bill: RestaurantBill): void;
}

/** Books an order that a delivery platform took: it becomes a settled bill of today. */
export function OnlineOrderEntryModal({ isOpen, ...props }: OnlineOrderEntryModalProps) {
  return isOpen ? <OrderEntry {...props} /> : null;
}

const platforms = {
  ZOMATO: { name: "Zomato", hint: "Red Zomato Order", sampleId: "#482910" },
  SWIGGY: { name: "Swiggy", hint: "Orange Swiggy Order", sampleId: "#993812" },
} as const;

function OrderEntry(props: Omit<OnlineOrderEntryModalProps, "isOpen">) {
  const { businessId, businessName = "Quenvo Restaurant", onClose, onSaved } = props;
  const [platform, setPlatform] = useState<OnlinePlatform>("ZOMATO");
  const [orderId, setOrderId] = useState("");
  const [customerName, setCustomerName] = useState("");
  const [paymentStatus, setPaymentStatus] = useState<OnlinePaymentStatus>("ONLINE_PAID");
  const [packagingText, setPackaging] = useState("0");
  const [payoutText, setPayout] = useState("");
  const [lines, setLines] = useState<readonly TableOrderItem[]>([]);
  const [sendsKot, setSendsKot] = useState(true);
  const [customError, setCustomError] = useState("");
  const { isBusy, error, save } = useSaving();
  const { print } = usePrint();
  const figures = onlineOrderFigures(lines, packagingText, payoutText);

  const add = (line: TableOrderItem) => {
    setCustomError("");
    setLines((there) => addLine(there, line));
  };
  const step = (line: TableOrderItem, by: number) =>
    setLines((there) =>
      there.flatMap((one) => (one !== line ? one : one.qty + by > 0 ? { ...one, qty: one.qty + by } : [])),
    );

  const book = async (isPrinted: boolean): Promise<string | undefined> => {
    if (lines.length === 0) return "Please add at least 1 dish item to log this order.";
    const bill = RestaurantOmniEngine.recordOnlinePlatformOrder(businessId, {
      platform,
      externalOrderId: orderId,
      customerName,
      customerPhone: "",
      items: [...lines],
      packagingCharge: figures.packaging,
      platformPayoutAmount: figures.payout,
      paymentStatus,
      leavesUnsent: !sendsKot,
    });
    const { saved } = await whenSaved();
    if (isPrinted) {
      const shop = getReceiptShopHeader(businessId);
      await print(restaurantReceipt(bill, { ...shop, shopName: businessName || shop.shopName }));
    }
    if (saved) onSaved?.(bill);
    else showToast("Order likh liya hai, par abhi is device par save nahi hua.", "warning");
    onClose();
    return undefined;
  };
  const submit = (isPrinted: boolean) => {
    setCustomError("");
    void save(() => book(isPrinted));
  };

  const isNarrow = useNarrow();
  const mainButton = (
    <MainButton busy={isBusy} onClick={() => submit(false)}>
      Save Order ({paymentStatus === "COD" ? "COD" : "Online Paid"})
    </MainButton>
  );
  return (
    <Dialog
      title="+ Zomato / Swiggy Order Entry"
      subtitle="Manually record online delivery order into today's Sales & Reports"
      closeLabel="Close modal"
      width={1040}
      flush
      busy={isBusy}
      error={customError || error}
      onClose={onClose}
      footer={
        <TotalsBox
          inline
          label="Net Saved Sales Total"
          note={`${formatInr(figures.itemsValue)} + packaging ${formatInr(figures.packaging)}`}
          total={figures.payout}
        >
          {isNarrow && mainButton}
          <KeyRow>
            <InkKey onClick={onClose}>Cancel</InkKey>
            <InkKey icon={<Printer size={18} aria-hidden />} disabled={isBusy} onClick={() => submit(true)}>
              Save & Print Receipt
            </InkKey>
            {!isNarrow && mainButton}
          </KeyRow>
        </TotalsBox>
      }
    >
      <div className={styles.columns}>
        <section className={styles.menu}>
          <DishPicker businessId={businessId} onAdd={add} onError={setCustomError} />
        </section>
        <section className={styles.order}>
          <PlatformKeys platform={platform} onChange={setPlatform} />
          <div className={styles.pair}>
            <TextInput
              label="Order ID (#...)"
              placeholder={platforms[platform].sampleId}
              value={orderId}
              onChange={(event) => setOrderId(event.currentTarget.value)}
            />
            <TextInput
              label="Customer Name"
              placeholder={`${platforms[platform].name} Guest`}
              value={customerName}
              onChange={(event) => setCustomerName(event.currentTarget.value)}
            />
          </div>
          <ChoiceButtons<OnlinePaymentStatus>
            label="Payment Status"
            items={[
              { value: "ONLINE_PAID", label: "Online Paid (Prepaid)" },
              { value: "COD", label: "Cash on Delivery (COD)" },
            ]}
            value={paymentStatus}
            onChange={setPaymentStatus}
          />
          <SwitchField label="Kitchen ko KOT bhejein" checked={sendsKot} onChange={setSendsKot} />
          {lines.length > 0 && <PickedDishes lines={lines} onStep={step} />}
          <div className={styles.pair}>
            <MoneyField label="Packaging Charge (₹)" value={packagingText} onChange={setPackaging} />
            <MoneyField
              label="Platform Payout Override (₹)"
              placeholder={`Auto: ${formatInr(figures.automatic)}`}
              value={payoutText}
              onChange={setPayout}
            />
          </div>
        </section>
      </div>
    </Dialog>
  );
}

const PlatformKeys = ({
  platform,
  onChange,
}: {
  platform: OnlinePlatform;
  onChange(platform: OnlinePlatform): void;
}) => (
  <div className={styles.platforms} role="group" aria-label="Platform">
    {(Object.keys(platforms) as OnlinePlatform[]).map((one) => (
      <button key={one} type="button" aria-pressed={one === platform} onClick={() => onChange(one)}>
        <b>
          {platforms[one].name} {one === platform && "✓"}
        </b>
        <span>{platforms[one].hint}</span>
      </button>
    ))}
  </div>
);

interface PickedDishesProps {
  lines: readonly TableOrderItem[];
  onStep(line: TableOrderItem, by: number): void;
}

const PickedDishes = ({ lines, onStep }: PickedDishesProps) => (
  <ul className={styles.lines} aria-label="Dishes of the order">
    {lines.map((line) => (
      <li key={`${line.dishId} ${line.portion}`}>
        <span className={styles.words}>
          <b translate="no">{line.name}</b>
          <small>
            ({line.portion}) · {formatInr(line.unitPrice)}
          </small>
        </span>
        <QtyStepper qty={line.qty} label={line.name} onStep={(by) => onStep(line, by)} />
        <b className={styles.amount}>{formatInr(line.unitPrice * line.qty)}</b>
        <button
          type="button"
          className={styles.remove}
          aria-label={`Remove ${line.name}`}
          onClick={() => onStep(line, -line.qty)}
        >
          <Trash2 size={18} aria-hidden />
        </button>
      </li>
    ))}
  </ul>
);

interface DishPickerProps {
  businessId: string;
  onAdd(line: TableOrderItem): void;
  onError(text: string): void;
}

const mostShown = 24;

function DishPicker({ businessId, onAdd, onError }: DishPickerProps) {
  const dishes = useMemo(
    () => RestaurantOmniEngine.getMenu(businessId).filter((dish) => dish.isAvailable),
    [businessId],
  );
  const [search, setSearch] = useState("");
  const [name, setName] = useState("");
  const [rate, setRate] = useState("");
  const text = search.trim().toLowerCase();
  const shown = dishes.filter((dish) => isDishFound(dish, text)).slice(0, mostShown);

  const addCustom = () => {
    const price = roundRupee(parseAmount(rate));
    if (!name.trim() || price < 1) return onError("Enter custom dish name and valid ₹ rate.");
    onAdd({
      dishId: newId("custom", 3),
      name: name.trim(),
      portion: "FULL",
      unitPrice: price,
      unitMakingCost: roundRupee(parseAmount(rate) * 0.45),
      qty: 1,
      isVeg: true,
    });
    setName("");
    setRate("");
  };
  return (
    <>
      <h3>Select Dishes from Menu</h3>
      <SearchBox autoFocus value={search} placeholder="Search dish name..." onChange={setSearch} />
      {shown.length === 0 && <p className={styles.none}>No matching available dishes — use Quick Custom Dish below.</p>}
      <ul className={styles.dishes} aria-label="Menu">
        {shown.map((dish) => (
          <li key={dish.id}>
            <span className={styles.words}>
              <b translate="no">{dish.name}</b>
              <small>{ratesOf(dish)}</small>
            </span>
            {sellsHalf(dish) && (
              <Button
                variant="default"
                px="sm"
                aria-label={`Add half ${dish.name}`}
                onClick={() => onAdd(dishLine(dish, "HALF"))}
              >
                +H
              </Button>
            )}
            <Button
              variant="default"
              px="sm"
              aria-label={`Add ${dish.name}`}
              onClick={() => onAdd(dishLine(dish, "FULL"))}
            >
              + Add
            </Button>
          </li>
        ))}
      </ul>
      <form
        className={styles.custom}
        onSubmit={(event) => {
          event.preventDefault();
          addCustom();
        }}
      >
        <TextInput
          aria-label="Custom dish"
          placeholder="Custom dish / combo name..."
          value={name}
          onChange={(event) => setName(event.currentTarget.value)}
        />
        <MoneyField prefix="" ariaLabel="Rate" placeholder="Rate ₹" value={rate} onChange={setRate} />
        <Button type="submit" variant="default" leftSection={<Plus size={18} aria-hidden />}>
          Add Item
        </Button>
      </form>
    </>
  );
}

const ratesOf = (dish: MenuDish): string =>
  `Full ${formatInr(dish.fullPrice)}${sellsHalf(dish) ? ` • Half ${formatInr(dish.halfPrice ?? 0)}` : ""}`;
