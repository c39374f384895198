/*
 * Collects a printing rule for one kind of document and has the engine store it as a printer
 * profile. Fields stay as typed until saving, when the number of copies becomes a whole number and
 * an unchosen device is left out. The engine's refusal goes back to the dialog, and a success goes
 * to the parent through onDone.
 */
import { Select, TextInput } from "@mantine/core";
import {
  HardwareEngine as engine,
  type HardwareActor,
  type HardwareDevice,
  type PaperSize,
  type PrintedDocument,
} from "../../../engines/hardware/index.ts";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { documentNames, optionsOf, papers } from "./words.ts";

/**
 * The printers to choose from are picked out of `devices`; the form does not load any itself.
 */
interface ProfileFormProps {
  businessId: string;
  actor: HardwareActor;
  devices: readonly HardwareDevice[];
  onDone(text: string): void;
  onClose(): void;
}

/** Which document goes to which printer, on which paper and how often. */
export function ProfileForm({ businessId, actor, devices, onDone, onClose }: ProfileFormProps) {
  // The test is "not at least 1" rather than "below 1" because "abc" becomes NaN, which is not
  // below anything and would slip through. An empty field counts as 0 and is refused, as is "0.5".
  const form = useForm(
    {
      name: "",
      documentType: "RECEIPT" as PrintedDocument,
      paperWidth: "80MM" as PaperSize,
      deviceId: "",
      autoPrint: true,
      openDrawerAfterPrint: true,
      copies: "1",
    },
    ({ name, copies }) => ({
      name: !name.trim() && "Please enter profile name",
      copies: !(Number(copies) >= 1) && "At least one copy",
    }),
  );
  return (
    <FormDialog
      title="Create Printer Profile"
      form={form}
      saveLabel="Create Profile"
      columns={2}
      onSave={({ name, documentType, paperWidth, deviceId, autoPrint, openDrawerAfterPrint, copies }) => {
        // Copies are cut, not rounded: "2.7" gives 2, and since the form demands at least 1, the
        // cut cannot end at 0. Without a chosen device the deviceId key is absent rather than
        // empty. Of the settings, only the drawer after printing is asked for; the others are the
        // same for each profile made here, and none is made the default.
        const answer = engine.createPrinterProfile(
          businessId,
          {
            name,
            documentType,
            paperWidth,
            connectionType: "SYSTEM_PRINT",
            isDefault: false,
            autoPrint,
            ...(deviceId && { deviceId }),
            copies: Math.trunc(Number(copies)),
            settings: {
              autoCut: true,
              openDrawerBeforePrint: false,
              openDrawerAfterPrint,
              density: "NORMAL",
              feedLinesBeforeCut: 3,
              headerSpace: 1,
              footerSpace: 1,
              printBarcodeOnReceipt: true,
              printQrCodeOnReceipt: true,
            },
          },
          actor,
        );
        // Leaving here with the text keeps onDone from announcing a profile that was not created.
        if (!answer.success) return answer.error || "Failed to create profile";
        onDone(`Printer profile '${name}' created!`);
      }}
      onClose={onClose}
    >
      <TextInput
        label="Profile name"
        placeholder="Counter 2 - Bills"
        data-autofocus
        data-wide=""
        {...form.field("name")}
      />
      <Select label="Document" data={optionsOf(documentNames)} {...form.field("documentType")} />
      <Select label="Paper" data={papers} {...form.field("paperWidth")} />
      <Select
        label="Device"
        placeholder="None"
        clearable
        data={devices.filter(isPrinter).map(({ id, deviceName }) => ({ value: id, label: deviceName }))}
        {...form.field("deviceId")}
      />
      <TextInput label="Copies" inputMode="numeric" {...form.field("copies")} />
      <SwitchField label="Print without asking" {...form.tick("autoPrint")} />
      <SwitchField label="Open the drawer after printing" {...form.tick("openDrawerAfterPrint")} />
    </FormDialog>
  );
}

/**
 * Standing below the component is fine, since it is first called when the form is drawn, after the
 * whole module has run. A call while the module loads, above this line, would throw.
 */
const isPrinter = ({ deviceType }: HardwareDevice) => deviceType === "PRINTER";
