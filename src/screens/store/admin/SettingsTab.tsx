import { Button, TextInput } from "@mantine/core";
import type { FormEvent } from "react";
import { branchEngine } from "../../../engines/branches/index.ts";
import {
  onlineStoreEngine as engine,
  type FulfillmentMode,
  type OnlineStore,
  type StoreStatus,
} from "../../../engines/onlineStore/index.ts";
import { parseAmount } from "../../../shared/money.ts";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import type { ViewActor } from "../../../ui/page/view.ts";
import styles from "./admin.module.css";
import { BranchField } from "./BranchField.tsx";

const formOf = ({ address, settings, ...store }: OnlineStore) => ({
  storeName: store.storeName,
  branchId: store.branchId ?? "",
  slug: store.slug,
  description: store.description,
  contactPhone: store.contactPhone,
  contactEmail: store.contactEmail,
  addressLine1: address.addressLine1,
  city: address.city,
  state: address.state,
  pincode: address.pincode,
  minOrderAmount: String(settings.minOrderAmount),
  deliveryFee: String(settings.deliveryFee),
  freeDeliveryThreshold: String(settings.freeDeliveryThreshold),
  delivers: settings.fulfillmentModes.includes("DELIVERY"),
  hasPickup: settings.fulfillmentModes.includes("PICKUP"),
  taxInclusivePricing: settings.taxInclusivePricing,
  openTime: settings.businessHours.openTime,
  closeTime: settings.businessHours.closeTime,
  isOpenToday: settings.businessHours.isOpenToday,
  whatsappOrderNotification: settings.whatsappOrderNotification,
  orderAcceptanceEnabled: settings.orderAcceptanceEnabled,
  bannerMessage: settings.bannerMessage ?? "",
});

type Values = ReturnType<typeof formOf>;

function changesOf(values: Values, { businessId, settings }: OnlineStore): Partial<OnlineStore> {
  const { storeName, branchId, slug, description, contactPhone, contactEmail, addressLine1, city, state, pincode } =
    values;
  const modes: FulfillmentMode[] = [
    ...(values.delivers ? (["DELIVERY"] as const) : []),
    ...(values.hasPickup ? (["PICKUP"] as const) : []),
  ];
  return {
    storeName: storeName.trim(),
    branchId: branchId || undefined,
    branchName: branchEngine.getBranchById(businessId, branchId)?.name,
    slug,
    description,
    contactPhone,
    contactEmail,
    address: { addressLine1, city, state, pincode },
    settings: {
      ...settings,
      minOrderAmount: parseAmount(values.minOrderAmount),
      deliveryFee: parseAmount(values.deliveryFee),
      freeDeliveryThreshold: parseAmount(values.freeDeliveryThreshold),
      fulfillmentModes: modes,
      taxInclusivePricing: values.taxInclusivePricing,
      businessHours: {
        openTime: values.openTime,
        closeTime: values.closeTime,
        isOpenToday: values.isOpenToday,
      },
      whatsappOrderNotification: values.whatsappOrderNotification,
      orderAcceptanceEnabled: values.orderAcceptanceEnabled,
      bannerMessage: values.bannerMessage.trim() || undefined,
    },
  };
}

export function SettingsTab({ store, actor }: { store: OnlineStore; actor: ViewActor }) {
  const { businessId, storeId, status } = store;
  const who = { id: actor.id, name: actor.name };
  const say = useToast();
  const { error, save } = useSaving();
  const form = useForm(formOf(store), ({ storeName, delivers, hasPickup }) => ({
    storeName: !storeName.trim() && "Store Name is required.",
    delivers: !delivers && !hasPickup && "Delivery ya pickup, ek to chahiye",
  }));
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!form.check()) return;
    const change = () => engine.updateOnlineStore(businessId, storeId, changesOf(form.values, store), who);
    if (await save(change)) say.success("Store ki settings save ho gayi");
  };
  const setStatus = (next: StoreStatus) => {
    // The second tap would open again what the first has paused.
    restSpot();
    engine.setOnlineStoreStatus(businessId, storeId, next, who);
  };
  const isActive = status === "ACTIVE";
  return (
    <Sheet>
      <form className={`${formStyles.form} ${styles.settings}`} noValidate onSubmit={(event) => void submit(event)}>
        <PageTitle
          section
          title="Store"
          line={isActive ? "Customer order kar sakte hain" : "Abhi koi order nahi kar sakta"}
        >
          {isActive ? (
            <Button variant="default" onClick={() => setStatus("PAUSED")}>
              Pause store
            </Button>
          ) : (
            <Button variant="default" onClick={() => setStatus("ACTIVE")}>
              Store kholein
            </Button>
          )}
          {status !== "ARCHIVED" && (
            <Button variant="subtle" color="gray" onClick={() => setStatus("ARCHIVED")}>
              Archive
            </Button>
          )}
        </PageTitle>
        <div className={formStyles.pair}>
          <TextInput label="Store Name" {...form.field("storeName")} />
          <TextInput label="Slug" {...form.field("slug")} />
        </div>
        <BranchField businessId={businessId} {...form.field("branchId")} />
        <TextInput label="Description" {...form.field("description")} />
        <TextInput label="Banner" placeholder="Free delivery above ₹499" {...form.field("bannerMessage")} />
        <div className={formStyles.pair}>
          <TextInput label="Contact Phone" type="tel" {...form.field("contactPhone")} />
          <TextInput label="Contact Email" type="email" {...form.field("contactEmail")} />
        </div>
        <TextInput label="Address" {...form.field("addressLine1")} />
        <div className={formStyles.pair}>
          <TextInput label="City" {...form.field("city")} />
          <TextInput label="State" {...form.field("state")} />
          <TextInput label="PIN code" inputMode="numeric" {...form.field("pincode")} />
        </div>

        <PageTitle section title="Orders" />
        <SwitchField framed label="Naye order lein" {...form.tick("orderAcceptanceEnabled")} />
        <div className={formStyles.pair}>
          <SwitchField framed label="Delivery" {...form.tick("delivers")} />
          <SwitchField framed label="Pickup" {...form.tick("hasPickup")} />
        </div>
        <Refusal>{!form.values.hasPickup && form.errors.delivers}</Refusal>
        <div className={formStyles.pair}>
          <MoneyField label="Kam se kam order" {...form.field("minOrderAmount")} />
          <MoneyField label="Delivery charge" {...form.field("deliveryFee")} />
          <MoneyField label="Free delivery, itne se (0: kabhi nahi)" {...form.field("freeDeliveryThreshold")} />
        </div>
        <div className={formStyles.pair}>
          <TextInput label="Khulta hai" type="time" {...form.field("openTime")} />
          <TextInput label="Band hota hai" type="time" {...form.field("closeTime")} />
          <SwitchField framed label="Store khula hai" {...form.tick("isOpenToday")} />
        </div>
        <SwitchField framed label="Price mein GST shamil hai" {...form.tick("taxInclusivePricing")} />
        <SwitchField
          framed
          label="Order confirm hone par customer ko WhatsApp"
          {...form.tick("whatsappOrderNotification")}
        />
        <Refusal>{error}</Refusal>
        <div>
          <Button type="submit">Save settings</Button>
        </div>
      </form>
    </Sheet>
  );
}
