/*
 * Collects the details of a new device and enters it in the hardware register. The form state
 * holds what was typed, and saving turns it into the engine's record, with status and default
 * worked out rather than asked for. A refusal goes back to the dialog as text, while a success is
 * told to the parent through onDone.
 */
import { Select, TextInput } from "@mantine/core";
import {
  type ConnectionType,
  type DeviceType,
  HardwareEngine as engine,
  type HardwareActor,
  type HardwareDevice,
  type PaperSize,
} from "../../../engines/hardware/index.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { connectionNames, deviceNames, optionsOf, papers } from "./words.ts";

/**
 * `devices` has to be the current register, since saving looks through it to decide whether the
 * new device is the default.
 */
interface DeviceFormProps {
  businessId: string;
  actor: HardwareActor;
  devices: readonly HardwareDevice[];
  onDone(text: string): void;
  onClose(): void;
}

/** A new device. The first of its kind becomes the one that is used unless another is named. */
export function DeviceForm({ businessId, actor, devices, onDone, onClose }: DeviceFormProps) {
  // A rule yields false when the field is fine and the message when it is not. A name of blanks
  // trims to nothing and is refused; the other fields are not checked here.
  const form = useForm(
    {
      deviceName: "",
      deviceType: "PRINTER" as DeviceType,
      connectionType: "SYSTEM_PRINT" as ConnectionType,
      paperWidth: "80MM" as PaperSize,
      host: "",
      port: "9100",
      branchId: "branch_main",
      counterId: "counter_01",
    },
    ({ deviceName }) => ({ deviceName: !deviceName.trim() && "Please enter a valid device name" }),
  );
  // Read while drawing, so that choosing NETWORK brings up the address and port fields at once.
  // Saving uses these two values as well.
  const { deviceType, connectionType } = form.values;
  return (
    <FormDialog
      title="Register Device"
      form={form}
      saveLabel="Register Device"
      columns={2}
      onSave={({ deviceName, paperWidth, host, port, branchId, counterId }) => {
        // With one printer registered, a second gets isDefault false, while the first cash drawer
        // gets true. A blank host is left out of the configuration, and so is a port that does not
        // parse to more than zero: "9100" becomes 9100, "" becomes NaN and is dropped.
        const answer = engine.registerHardwareDevice(
          businessId,
          {
            branchId,
            counterId,
            deviceName,
            deviceType,
            connectionType,
            status: connectionType === "BLUETOOTH" ? "DISCONNECTED" : "CONNECTED",
            isDefault: !devices.some((device) => device.deviceType === deviceType),
            configuration: {
              paperWidth,
              ...(host.trim() && { host: host.trim() }),
              ...(Number.parseInt(port, 10) > 0 && { port: Number.parseInt(port, 10) }),
              drawerOpenCommand: "ESC p 0 25 250",
            },
          },
          actor,
        );
        // The returned text is the reason for the refusal; onDone must not run before this check,
        // or a device would be announced that was not registered.
        if (!answer.success) return answer.error || "Failed to register device";
        onDone(`Device '${deviceName}' registered successfully!`);
      }}
      onClose={onClose}
    >
      <TextInput
        label="Device name"
        placeholder="Counter 2 - Receipt printer"
        data-autofocus
        data-wide=""
        {...form.field("deviceName")}
      />
      <Select label="Kind" data={optionsOf(deviceNames)} {...form.field("deviceType")} />
      <Select label="Connection" data={optionsOf(connectionNames)} {...form.field("connectionType")} />
      <Select label="Paper" data={papers} {...form.field("paperWidth")} />
      {connectionType === "NETWORK" && (
        <>
          <TextInput label="IP address" placeholder="192.168.1.100" inputMode="decimal" {...form.field("host")} />
          <TextInput label="Port" inputMode="numeric" {...form.field("port")} />
        </>
      )}
      <TextInput label="Branch" {...form.field("branchId")} />
      <TextInput label="Counter" {...form.field("counterId")} />
    </FormDialog>
  );
}
