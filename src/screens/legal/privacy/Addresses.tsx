/*
 * Lists the saved addresses of the customer and lets them add, correct or delete one, or make it
 * the default. The buttons of a row either write at once or put the address into state, and that
 * state opens the form or the question about deletion. Writes go to the trust engine with the
 * customer's id and the actor. The list itself is a prop and is not touched here, so a change
 * shows only when the parent hands in a new one.
 */
import { Button, Select, Textarea, TextInput } from "@mantine/core";
import { MapPin, Plus } from "lucide-react";
import { useState } from "react";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow, RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { type CustomerAddress, CustomerTrustEngine as trust } from "../../../utils/customerTrust/index.ts";
import { asWords, choicesOf } from "../states.ts";
import { useSteps } from "../useSteps.ts";
import styles from "./CustomerPrivacyCenter.module.css";
import { actor, customer } from "./customer.ts";

export function Addresses({ addresses }: { addresses: readonly CustomerAddress[] }) {
  // One value for three cases: undefined keeps the form closed, "new" opens it empty, and an
  // address opens it filled with that address.
  const [edited, edit] = useState<CustomerAddress | "new">();
  // Holds the address and not just a flag, because the question needs its name and the deletion
  // its id.
  const [deleted, setDeleted] = useState<CustomerAddress>();
  const step = useSteps();
  return (
    <section className={styles.sheet} aria-label="Addresses">
      {addresses.length === 0 && (
        <EmptyText icon={<MapPin size={24} />} hint="The first one becomes the default.">
          No address is saved yet.
        </EmptyText>
      )}
      {addresses.map((address) => {
        // `||` and not `??`, since the form stores an unused name as "", which must fall back too:
        // "" with the label HOME shows the label in words, while "Farm" shows as it is.
        const name = address.customLabel || asWords(address.label);
        // The details line drops the empty parts before joining, so "12 Park Road", "", "" and
        // "Delhi 110085" become "12 Park Road, Delhi 110085" with no stray commas. City and postal
        // code are one part and are parted by a blank.
        const { addressLine1, addressLine2, landmark, city, postalCode } = address;
        return (
          <ListRow
            key={address.id}
            icon={<MapPin size={18} />}
            name={name}
            beside={`${address.contactName}, ${address.phone}`}
            details={[addressLine1, addressLine2, landmark, `${city} ${postalCode}`].filter(Boolean).join(", ")}
            wrapsDetails
            badge={address.isDefault && <StateBadge tone="green">Default</StateBadge>}
            tools={
              <>
                {!address.isDefault && (
                  <RowTool
                    label="Make default"
                    hint="Deliver here unless told otherwise"
                    of={name}
                    onClick={() =>
                      step(() => trust.setDefaultAddress(customer.id, address.id, actor), "Default address updated")
                    }
                  />
                )}
                <RowTool label="Edit" hint="Edit address" of={name} onClick={() => edit(address)} />
                <RowTool label="Delete" hint="Delete address" of={name} onClick={() => setDeleted(address)} />
              </>
            }
          />
        );
      })}
      <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => edit("new")}>
        Add address
      </Button>
      {edited && <AddressForm address={edited === "new" ? undefined : edited} onClose={() => edit(undefined)} />}
      {deleted && (
        <Confirm
          danger
          title={`Delete "${deleted.customLabel || asWords(deleted.label)}"?`}
          message="Are you sure you want to delete this delivery address?"
          confirmLabel="Delete address"
          onConfirm={() => {
            // `deleted` belongs to this render, so the id stays readable in the callback even
            // though the state is cleared right after.
            step(() => trust.deleteAddress(customer.id, deleted.id, actor), "Address deleted");
            // Closes the question without asking how the step went; whoever wants another try
            // presses Delete in the row again.
            setDeleted(undefined);
          }}
          onCancel={() => setDeleted(undefined)}
        />
      )}
    </section>
  );
}

/** Every field that an address can have: one that is missing here would be lost to whoever corrects a phone number. */
function AddressForm({ address, onClose }: { address: CustomerAddress | undefined; onClose(): void }) {
  const toast = useToast(4000, "legal");
  // A new address starts with the customer's own name and phone and with local defaults, so that
  // little is left to type. An existing one keeps what it has, empty strings included, because
  // `??` steps in only for null and undefined.
  const form = useForm({
    label: address?.label ?? "HOME",
    customLabel: address?.customLabel ?? "",
    contactName: address?.contactName ?? customer.name,
    phone: address?.phone ?? customer.phone,
    alternatePhone: address?.alternatePhone ?? "",
    addressLine1: address?.addressLine1 ?? "",
    addressLine2: address?.addressLine2 ?? "",
    landmark: address?.landmark ?? "",
    city: address?.city ?? "Delhi",
    state: address?.state ?? "Delhi",
    postalCode: address?.postalCode ?? "110085",
    deliveryInstructions: address?.deliveryInstructions ?? "",
    isDefault: address?.isDefault ?? false,
  });
  // The switch for the default is locked by the saved address, not by the value in the form:
  // someone who ticks it by mistake on another address can still untick it before saving.
  return (
    <FormDialog
      title={address ? "Edit address" : "New address"}
      form={form}
      columns={2}
      saveLabel="Save address"
      onSave={(fields) => {
        // The whole form is sent, not just what was changed, so a field that was emptied arrives
        // as "" and not as missing.
        if (address) trust.updateAddress(customer.id, address.id, fields, actor);
        else trust.addAddress(customer.id, fields, actor);
        // Comes after the engine call, so an error thrown there skips the message and no success
        // is reported.
        toast.success(address ? "Address updated successfully" : "Address saved successfully");
      }}
      onClose={onClose}
    >
      <Select label="Kind" data={choicesOf(["HOME", "WORK", "OTHER"])} allowDeselect={false} {...form.field("label")} />
      <TextInput label="Name of the place" placeholder="Mummy's home" {...form.field("customLabel")} />
      <TextInput label="Contact name" autoComplete="name" {...form.field("contactName")} />
      <TextInput label="Phone" type="tel" autoComplete="tel" {...form.field("phone")} />
      <div data-wide="">
        <TextInput label="House, floor, street" data-autofocus {...form.field("addressLine1")} />
      </div>
      <div data-wide="">
        <TextInput label="Area" {...form.field("addressLine2")} />
      </div>
      <TextInput label="Landmark" {...form.field("landmark")} />
      <TextInput label="Second phone" type="tel" {...form.field("alternatePhone")} />
      <TextInput label="City" {...form.field("city")} />
      <TextInput label="State" {...form.field("state")} />
      <TextInput label="PIN code" inputMode="numeric" {...form.field("postalCode")} />
      <div data-wide="">
        <Textarea label="For the rider" rows={2} {...form.field("deliveryInstructions")} />
      </div>
      <div data-wide="">
        {/* The default moves when another address takes it. */}
        <SwitchField
          label="Deliver here unless told otherwise"
          disabled={address?.isDefault}
          {...form.tick("isDefault")}
        />
      </div>
    </FormDialog>
  );
}
