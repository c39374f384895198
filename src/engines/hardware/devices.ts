/*
 * Keeps the list of hardware devices that belongs to each business and guards how it changes.
 * Every write first asks for the "hardware.manage" permission and then runs in inBook, whose
 * callback answers a pair: the next state and the reply for the caller. A successful write adds
 * its audit entry to that same next state, so device and log change together, while a device that
 * is not found hands the state back untouched. Registering and updating both go through
 * withDevice, which sees to it that a new default device displaces the old one of its type.
 */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { refused } from "../../shared/refused.ts";
import { audited, hardwareBook, hasHardwarePermission, inBook, unauthorized } from "./hardwareBook.ts";
import type { DeviceType, HardwareActor, HardwareAnswer, HardwareDevice } from "./types.ts";

/**
 * Leaves out what is set here and not by the caller: the id, the owning business and both times.
 */
type DeviceFields = Omit<HardwareDevice, "id" | "businessId" | "createdAt" | "updatedAt">;
type DeviceAnswer = HardwareAnswer<{ device: HardwareDevice }>;

/**
 * Conditions that are missing or empty do not restrict, so without a filter the whole list comes
 * back.
 */
export function listHardwareDevices(
  businessId: string,
  filter: { type?: DeviceType; branchId?: string; counterId?: string } = {},
): HardwareDevice[] {
  return hardwareBook
    .read(businessId)
    .hardwareDevices.filter(
      (device) =>
        (!filter.type || device.deviceType === filter.type) &&
        (!filter.branchId || device.branchId === filter.branchId) &&
        (!filter.counterId || device.counterId === filter.counterId),
    );
}

/**
 * Answers a deep copy, so changes to it do not reach the listed device. An unknown id stays
 * undefined through structuredClone.
 */
export function getHardwareDevice(businessId: string, deviceId: string): HardwareDevice | undefined {
  return structuredClone(listHardwareDevices(businessId).find(({ id }) => id === deviceId));
}

/** Puts a device in its place; a default one takes the mark from the others of its type. */
const withDevice = (devices: HardwareDevice[], device: HardwareDevice): HardwareDevice[] => {
  // Decides between exchanging the device at its old position and adding it at the end.
  const isKnown = devices.some(({ id }) => id === device.id);
  const others = devices.map((other) => {
    if (other.id === device.id) return device;
    // A new default printer takes the mark from the earlier default printer, while a default cash
    // drawer keeps its own. Saving a device that is not the default takes the mark from nobody.
    const losesMark = device.isDefault && other.isDefault && other.deviceType === device.deviceType;
    return losesMark ? { ...other, isDefault: false } : other;
  });
  return isKnown ? others : [...others, device];
};

export function registerHardwareDevice(
  businessId: string,
  fields: DeviceFields & { businessId?: string },
  actor: HardwareActor,
): DeviceAnswer {
  if (!hasHardwarePermission(actor.role, "hardware.manage")) return unauthorized("manage hardware devices");
  const { deviceName, deviceType, connectionType } = fields;
  // Empty texts count as missing, too. This runs before inBook, so a refusal does not touch the
  // book.
  if (!deviceName || !deviceType || !connectionType)
    return {
      success: false,
      error: "Validation failed: deviceName, deviceType, and connectionType are required.",
    };
  return inBook(businessId, (state) => {
    const now = nowIso();
    const id = newId(`dev_${deviceType.toLowerCase()}`, 4);
    // The given fields come first, so a businessId among them is overruled by the argument, as an
    // id would be.
    const device: HardwareDevice = { ...fields, id, businessId, createdAt: now, updatedAt: now };
    const after = audited({ ...state, hardwareDevices: withDevice(state.hardwareDevices, device) }, businessId, actor, [
      "DEVICE_ADDED",
      `Registered new ${deviceType} '${deviceName}' (${connectionType})`,
      { deviceId: id, deviceName },
    ]);
    return [after, { success: true, device }];
  });
}

export function updateHardwareDevice(
  businessId: string,
  deviceId: string,
  changes: Partial<DeviceFields>,
  actor: HardwareActor,
): DeviceAnswer {
  if (!hasHardwarePermission(actor.role, "hardware.manage")) return unauthorized("update hardware devices");
  return inBook<DeviceAnswer>(businessId, (state) => {
    const known = state.hardwareDevices.find(({ id }) => id === deviceId);
    if (!known) return [state, refused("NOT_FOUND", `Device '${deviceId}' not found or belongs to another business.`)];
    // id and businessId are set after the changes, so an update can neither rename the key nor
    // move the device to another business. A field passed explicitly as undefined does overwrite
    // the known value.
    const device: HardwareDevice = { ...known, ...changes, id: known.id, businessId, updatedAt: nowIso() };
    const { deviceName, status } = device;
    const after = audited({ ...state, hardwareDevices: withDevice(state.hardwareDevices, device) }, businessId, actor, [
      "DEVICE_UPDATED",
      `Updated device '${deviceName}' (Status: ${status})`,
      { deviceId, deviceName },
    ]);
    return [after, { success: true, device }];
  });
}

/** Profiles that name the device keep its id. */
export function removeHardwareDevice(businessId: string, deviceId: string, actor: HardwareActor): HardwareAnswer {
  if (!hasHardwarePermission(actor.role, "hardware.manage")) return unauthorized("remove hardware devices");
  return inBook<HardwareAnswer>(businessId, (state) => {
    const known = state.hardwareDevices.find(({ id }) => id === deviceId);
    if (!known) return [state, refused("NOT_FOUND", `Device '${deviceId}' not found in business.`)];
    const { deviceName } = known;
    // Comparing objects is enough because known was taken from this same list. The default mark
    // goes with the device and is not handed on to another one.
    const hardwareDevices = state.hardwareDevices.filter((device) => device !== known);
    const after = audited({ ...state, hardwareDevices }, businessId, actor, [
      "DEVICE_REMOVED",
      `Removed device '${deviceName}'`,
      { deviceId, deviceName },
    ]);
    return [after, { success: true }];
  });
}
