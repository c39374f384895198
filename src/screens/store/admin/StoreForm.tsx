import { TextInput } from "@mantine/core";
import { onlineStoreEngine as engine, type OnlineStore } from "../../../engines/onlineStore/index.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import type { ViewActor } from "../../../ui/page/view.ts";
import type { BusinessProfile } from "../../../utils/onboardingEngine/index.ts";
import { BranchField } from "./BranchField.tsx";

interface StoreFormProps {
  businessId: string;
  shop: BusinessProfile;
  actor: ViewActor;
  onCreated(store: OnlineStore): void;
  onClose(): void;
}

const asSlug = (name: string): string =>
  name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "")
    .slice(0, 50);

/** Begins with what the shop has said about itself: a store opens in one press. */
export function StoreForm({ businessId, shop, actor, onCreated, onClose }: StoreFormProps) {
  const isFirst = engine.listOnlineStores(businessId).length === 0;
  const storeName = isFirst ? shop.businessName : "";
  const form = useForm({
    storeName,
    slug: asSlug(storeName),
    description: "",
    branchId: "",
    contactPhone: shop.ownerMobile,
    contactEmail: shop.ownerEmail,
  });
  const { addressLine1, city, state, postalCode: pincode } = shop.address;
  return (
    <FormDialog
      title="New online store"
      form={form}
      saveLabel="Create Store"
      onSave={({ branchId, ...values }) => {
        const address = { addressLine1, city, state, pincode };
        const input = { ...values, address, branchId: branchId || undefined };
        const made = engine.createOnlineStore(businessId, input, { id: actor.id, name: actor.name });
        if (!made.success) return made.error || "Failed to create online store.";
        onCreated(made.store);
      }}
      onClose={onClose}
    >
      <TextInput
        label="Store Name"
        data-autofocus
        value={form.values.storeName}
        onChange={({ currentTarget: { value } }) => {
          // The address follows the name until somebody gives it one of its own.
          const follows = form.values.slug === asSlug(form.values.storeName);
          form.set({ storeName: value, ...(follows && { slug: asSlug(value) }) });
        }}
      />
      <TextInput label="Slug" description="/store/ ke baad ka naam: a-z, 0-9 aur -" {...form.field("slug")} />
      <TextInput label="Description" {...form.field("description")} />
      <BranchField businessId={businessId} {...form.field("branchId")} />
      <TextInput label="Contact Phone" type="tel" {...form.field("contactPhone")} />
      <TextInput label="Contact Email" type="email" {...form.field("contactEmail")} />
    </FormDialog>
  );
}
