/** Where a customer wants deliveries. Whoever has addresses has exactly one default, since the checkout goes by it. */
import { nowIso } from "../../shared/clock.ts";
import { trimmed } from "../../shared/given.ts";
import { newId } from "../../shared/ids.ts";
import { append } from "../../shared/lists.ts";
import { logChange } from "../legal/auditLog.ts";
import { assertNoLegalHold } from "../legal/deletions.ts";
import { assertGiven, assertOwnRecord, refuse, type TrustActor } from "../legal/rights.ts";
import { memory } from "./records.ts";
import type { AddressChanges, CustomerAddress, NewAddress } from "./types.ts";

/** Oldest first. */
export const getAddresses = (customerId: string): CustomerAddress[] =>
  customerId ? memory.now.addresses.filter((address) => address.customerId === customerId) : [];

/**
 * Searches the addresses of all customers by id, so an id that nobody has gives undefined, while
 * one that exists under another customer is refused. What comes back is the stored object itself,
 * not a copy; deleteAddress counts on that.
 */
export function getAddressById(customerId: string, addressId: string): CustomerAddress | undefined {
  const address = memory.now.addresses.find(({ id }) => id === addressId);
  if (address && address.customerId !== customerId) {
    refuse("UNAUTHORIZED_IDOR", "Attempt to access an address belonging to another customer");
  }
  return address;
}

/**
 * Turns the undefined of getAddressById into an error, so that the callers below go on with an
 * address that surely exists. It compares the address with customerId alone; whether the actor may
 * act for that customer is asked by assertOwnRecord in each caller.
 */
function known(customerId: string, addressId: string): CustomerAddress {
  const address = getAddressById(customerId, addressId);
  assertGiven(address, "Address not found");
  return address;
}

/** A street of blanks reaches nobody. */
function assertReachable(address: AddressChanges): void {
  const { addressLine1, city, state, postalCode, contactName, phone } = address;
  // A text that is undefined, empty or all blanks comes out falsy, so "  " fails just as a missing
  // field does.
  const areGiven = (...texts: (string | undefined)[]) => texts.every((text) => text?.trim());
  const placeMissing = "Address line 1, city, state, and postal code are mandatory";
  assertGiven(areGiven(addressLine1, city, state, postalCode), placeMissing);
  assertGiven(areGiven(contactName, phone), "Contact name and phone are mandatory");
}

/**
 * Gives the default to one address of one customer and takes it from his others. With A as default
 * beside B and C, naming B copies A and B with new flags and passes C through as the same object.
 * An id that is not in the list leaves the customer without a default, so callers must name one
 * that exists or add it themselves.
 */
const withDefault = (addresses: readonly CustomerAddress[], customerId: string, defaultId: string) =>
  addresses.map((address) => {
    const isDefault = address.id === defaultId;
    return address.customerId !== customerId || address.isDefault === isDefault ? address : { ...address, isDefault };
  });

export function addAddress(customerId: string, input: NewAddress, actor: TrustActor): CustomerAddress {
  assertGiven(customerId, "Customer ID is required");
  assertReachable(input);
  assertOwnRecord(actor, customerId, "Cannot create address for another customer");
  const now = nowIso();
  // The first address becomes the default even when the input says isDefault: false; otherwise the
  // customer would have addresses and no default.
  const address: CustomerAddress = {
    id: newId("addr", 5),
    customerId,
    label: input.label || "HOME",
    customLabel: input.customLabel,
    contactName: input.contactName.trim(),
    phone: input.phone.trim(),
    alternatePhone: trimmed(input.alternatePhone),
    addressLine1: input.addressLine1.trim(),
    addressLine2: trimmed(input.addressLine2),
    city: input.city.trim(),
    state: input.state.trim(),
    postalCode: input.postalCode.trim(),
    country: trimmed(input.country) ?? "India",
    landmark: trimmed(input.landmark),
    deliveryInstructions: trimmed(input.deliveryInstructions),
    isDefault: input.isDefault === true || getAddresses(customerId).length === 0,
    createdAt: now,
    updatedAt: now,
  };
  const { addresses } = memory.now;
  // The new id is not in the list yet, so this only clears the flag of the customer's earlier
  // default. The append that follows brings the new one in.
  const others = address.isDefault ? withDefault(addresses, customerId, address.id) : addresses;
  // Goes to the end, which keeps the list oldest first; deleteAddress picks the next default by
  // that order.
  memory.now.addresses = append(others, [address]);
  logChange(actor, {
    action: "ADDRESS_CREATED",
    targetType: "ADDRESS",
    targetId: address.id,
    details: `New address created for customer ${customerId} (${address.label})`,
    metadata: { city: address.city, isDefault: address.isDefault },
  });
  return address;
}

const texts = ["contactName", "phone", "addressLine1", "city", "state", "postalCode"] as const;

export function updateAddress(
  customerId: string,
  addressId: string,
  changes: AddressChanges,
  actor: TrustActor,
): CustomerAddress {
  const old = known(customerId, addressId);
  assertOwnRecord(actor, customerId, "Cannot update address for another customer");
  // The order of the spreads matters: changes win over the old values, but id and customerId are
  // set again after them, so a correction can never move an address to another id or customer.
  const changed: CustomerAddress = {
    ...old,
    ...changes,
    id: old.id,
    customerId,
    // The default moves when another address takes it, and never goes by itself.
    isDefault: old.isDefault || changes.isDefault === true,
    updatedAt: nowIso(),
  };
  // Checks the merged address, not the changes alone. A new phone number by itself passes because
  // the old street is still there, while addressLine1: " " is refused before anything is stored.
  assertReachable(changed);
  // Must follow the check, which has made sure that all six are texts. Only the fresh copy is
  // altered; the stored address stays as it is until the list is replaced below.
  for (const field of texts) changed[field] = changed[field].trim();
  const { addresses } = memory.now;
  // Other addresses need a new flag only when the default really moves here.
  const others = changed.isDefault && !old.isDefault ? withDefault(addresses, customerId, addressId) : addresses;
  // Finds the place by id, since withDefault may already have put a copy there. The address keeps
  // its position and so its age in the order.
  memory.now.addresses = others.map((address) => (address.id === addressId ? changed : address));
  logChange(actor, {
    action: "ADDRESS_UPDATED",
    targetType: "ADDRESS",
    targetId: addressId,
    details: `Address ${addressId} updated for customer ${customerId}`,
    metadata: { label: changed.label, isDefault: changed.isDefault },
  });
  return changed;
}

export function deleteAddress(customerId: string, addressId: string, actor: TrustActor): true {
  const old = known(customerId, addressId);
  assertOwnRecord(actor, customerId, "Cannot delete address for another customer");
  // Saved for no shop in particular, so that a hold of any shop protects it.
  assertNoLegalHold(undefined, customerId);
  // Compares objects, not ids: old is the very object in the list, and a copy of it would remove
  // nothing.
  const left = memory.now.addresses.filter((address) => address !== old);
  // The oldest address left to this customer, or undefined when the last one goes.
  const next = left.find((address) => address.customerId === customerId);
  // With A as default and B and C behind it, deleting A makes B the default; deleting C changes no
  // flag.
  memory.now.addresses = old.isDefault && next ? withDefault(left, customerId, next.id) : left;
  logChange(actor, {
    action: "ADDRESS_DELETED",
    targetType: "ADDRESS",
    targetId: addressId,
    details: `Address ${addressId} deleted by customer ${customerId}`,
  });
  return true;
}

export function setDefaultAddress(customerId: string, addressId: string, actor: TrustActor): CustomerAddress {
  // Needed before the change: withDefault with an unknown id would take the default from every
  // address of the customer.
  known(customerId, addressId);
  assertOwnRecord(actor, customerId, "Cannot modify address of another customer");
  memory.now.addresses = withDefault(memory.now.addresses, customerId, addressId);
  logChange(actor, {
    action: "DEFAULT_ADDRESS_CHANGED",
    targetType: "ADDRESS",
    targetId: addressId,
    details: `Address ${addressId} set as default for customer ${customerId}`,
  });
  // Read anew, because withDefault puts a copy in the list when the flag changes, and the object
  // found before would still say isDefault: false.
  return known(customerId, addressId);
}
