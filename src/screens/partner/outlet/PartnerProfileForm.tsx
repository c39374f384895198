/** What guests see of an outlet, and how its owner is reached. */
import { Textarea, TextInput } from "@mantine/core";
import { type PartnerActor, type RestaurantPartnerProfile, restaurantEngine } from "../../../engines/partner/index.ts";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { type FieldErrors, useForm } from "../../../ui/kit/hooks/useForm.ts";
import { cuisinesIn } from "./cuisines.ts";
import { FieldGroup, OutletForm } from "./OutletForm.tsx";
import { usePartnerSave } from "./usePartnerSave.ts";

const { isValidEmail, updateRestaurantProfile } = restaurantEngine;

const valuesOf = (profile: RestaurantPartnerProfile) => ({
  restaurantName: profile.restaurantName,
  legalBusinessName: profile.legalBusinessName,
  description: profile.description,
  cuisines: profile.cuisineTypes.join(", "),
  cost: String(profile.averageCostForTwo || 600),
  ownerName: profile.ownerName,
  ownerEmail: profile.ownerEmail,
  ownerPhone: profile.ownerPhone,
  addressLine1: profile.address.addressLine1,
  addressLine2: profile.address.addressLine2,
  city: profile.address.city,
  state: profile.address.state,
  postalCode: profile.address.postalCode,
  logoUrl: profile.logoUrl ?? "",
  coverImageUrl: profile.coverImageUrl ?? "",
});
type Values = ReturnType<typeof valuesOf>;

const needed = [
  "restaurantName",
  "legalBusinessName",
  "ownerName",
  "ownerEmail",
  "ownerPhone",
  "addressLine1",
  "city",
  "state",
  "postalCode",
] as const satisfies readonly (keyof Values)[];

const isWebAddress = (text: string): boolean => /^https?:$/.test(URL.parse(text)?.protocol ?? "");

const faultsIn = (values: Values): FieldErrors<Values> => ({
  ...Object.fromEntries(needed.map((name) => [name, !values[name] && "Please fill in this field"])),
  ...(values.ownerEmail && !isValidEmail(values.ownerEmail) && { ownerEmail: "Please type a full e-mail address" }),
  cost: !(Number(values.cost) >= 50 && Number(values.cost) <= 50000) && "Between ₹50 and ₹50,000",
  logoUrl: Boolean(values.logoUrl.trim()) && !isWebAddress(values.logoUrl) && "A full address, beginning with https://",
  coverImageUrl:
    Boolean(values.coverImageUrl.trim()) &&
    !isWebAddress(values.coverImageUrl) &&
    "A full address, beginning with https://",
});

const updatesFrom = (values: Values) => ({
  restaurantName: values.restaurantName.trim(),
  legalBusinessName: values.legalBusinessName.trim(),
  description: values.description.trim(),
  cuisineTypes: cuisinesIn(values.cuisines),
  averageCostForTwo: Number(values.cost),
  ownerName: values.ownerName.trim(),
  ownerEmail: values.ownerEmail.trim().toLowerCase(),
  ownerPhone: values.ownerPhone.trim(),
  address: {
    addressLine1: values.addressLine1.trim(),
    addressLine2: values.addressLine2.trim(),
    city: values.city.trim(),
    state: values.state.trim(),
    postalCode: values.postalCode.trim(),
    country: "India",
  },
  logoUrl: values.logoUrl.trim(),
  coverImageUrl: values.coverImageUrl.trim(),
});

export default function PartnerProfileForm({
  profile,
  actor,
}: {
  profile: RestaurantPartnerProfile;
  actor: PartnerActor;
}) {
  const form = useForm(valuesOf(profile), faultsIn);
  const saving = usePartnerSave();
  const isLocked = profile.approvalStatus === "SUSPENDED";
  const save = () => {
    if (!form.check()) return;
    void saving.save(
      () => updateRestaurantProfile(profile.id, profile.businessId, updatesFrom(form.values), actor),
      "Restaurant profile details updated successfully!",
    );
  };
  return (
    <OutletForm
      title="Restaurant Profile"
      line="Guests see the name, the dishes and the address; the platform reaches the owner."
      saveLabel="Save Profile Information"
      busyLabel="Saving Changes..."
      saving={saving}
      isLocked={isLocked}
      onSave={save}
    >
      <FieldGroup title="Restaurant Brand & Identity" isLocked={isLocked}>
        <TextInput label="Restaurant Brand Name *" {...form.field("restaurantName")} />
        <TextInput label="Legal Registered Entity Name *" {...form.field("legalBusinessName")} />
        <MoneyField label="Average Cost for Two (₹)" {...form.field("cost")} />
        <TextInput
          label="Cuisine Specialties (Comma-separated)"
          placeholder="North Indian, Mughlai, Biryani, Chinese"
          {...form.field("cuisines")}
        />
        <Textarea
          data-wide=""
          label="Restaurant Description / About"
          placeholder="e.g. Specializing in traditional North Indian thalis, clay oven kebabs, and authentic biryani..."
          rows={2}
          {...form.field("description")}
        />
      </FieldGroup>
      <FieldGroup title="Owner & Contact Details" isLocked={isLocked}>
        <TextInput label="Owner Full Name *" {...form.field("ownerName")} />
        <TextInput label="Contact Email *" type="email" {...form.field("ownerEmail")} />
        <TextInput label="Contact Mobile Number *" type="tel" {...form.field("ownerPhone")} />
      </FieldGroup>
      <FieldGroup title="Physical Restaurant Address & Outlet Location" isLocked={isLocked}>
        <TextInput
          label="Address Line 1 *"
          placeholder="Shop / Unit number, building name, street"
          {...form.field("addressLine1")}
        />
        <TextInput
          label="Address Line 2 / Landmark"
          placeholder="Near metro station / opposite mall"
          {...form.field("addressLine2")}
        />
        <TextInput label="City *" {...form.field("city")} />
        <TextInput label="State *" {...form.field("state")} />
        <TextInput
          label="PIN Code *"
          placeholder="6-digit postal code"
          inputMode="numeric"
          {...form.field("postalCode")}
        />
      </FieldGroup>
      <FieldGroup title="Brand Media & Imagery" isLocked={isLocked}>
        <TextInput
          label="Restaurant Logo Image URL"
          type="url"
          placeholder="https://images.example.com/logo.png"
          {...form.field("logoUrl")}
        />
        <TextInput
          label="Cover Banner Image URL"
          type="url"
          placeholder="https://images.example.com/banner.jpg"
          {...form.field("coverImageUrl")}
        />
      </FieldGroup>
    </OutletForm>
  );
}
