/** The register of the counter's devices: what stands where, what prints on it, and what was tried with it. */
import { Button } from "@mantine/core";
import { Activity, FileText, Plus } from "lucide-react";
import { useState } from "react";
import type { DeviceType, HardwareActor } from "../../../engines/hardware/index.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { DeviceForm } from "./DeviceForm.tsx";
import styles from "./hardware.module.css";
import {
  AuditTable,
  DeviceTable,
  DiagnosticsList,
  HistoryTable,
  JobTable,
  ProfileTable,
  TemplateTable,
} from "./lists.tsx";
import { ProfileForm } from "./ProfileForm.tsx";
import { ReceiptPreviews, Slip } from "./ReceiptPreviews.tsx";
import { useHardware } from "./useHardware.ts";

/**
 * The keys name the sections and their order here is the order of the tabs. A new entry gets its
 * tab by itself, but shows nothing until a branch for it is added to the screen below.
 */
const sections = {
  devices: "Devices",
  profiles: "Printer Profiles",
  templates: "Templates",
  jobs: "Print Jobs",
  history: "Print History",
  diagnostics: "Diagnostics",
  preview: "Receipt Preview",
  audit: "Audit Trail",
};
/**
 * Taken from the object, so a section that has no tab does not compile. Object.entries widens the
 * keys to string, which is why the tabs need a cast.
 */
type Section = keyof typeof sections;

/**
 * Fits the page's view props to the screen, which takes plain values and can be drawn without a
 * shop or an actor object.
 */
export default function HardwareView({ businessId, shop, actor }: ViewProps<"hardware">) {
  return (
    <HardwareManagerScreen
      businessId={businessId}
      businessName={shop.businessName}
      userRole={actor.role}
      userName={actor.name}
      userId={actor.id}
    />
  );
}

interface HardwareManagerScreenProps {
  businessId: string;
  businessName?: string;
  userRole?: string;
  userName?: string;
  userId?: string;
}

/**
 * useHardware supplies the register and the actions on it; the screen itself remembers only the
 * open tab and the open form. Just the chosen section is mounted, so what a section keeps in its
 * own state, such as the paper picked in the preview, starts over after a change of tab.
 */
export function HardwareManagerScreen(props: HardwareManagerScreenProps) {
  const { businessId, businessName = "Tolvenu Store" } = props;
  // These defaults stand in for undefined only; an empty name or role is passed on as it is.
  const { userRole: role = "CLIENT_ADMIN", userName: name = "Admin User", userId: id = "usr_current" } = props;
  // A new object on every drawing: a dependency list should name its fields, not the actor itself.
  const actor: HardwareActor = { id, name, role };
  const hardware = useHardware(businessId, businessName, actor);
  const [section, setSection] = useState<Section>("devices");
  // One value for both forms, so they cannot be open together; undefined means neither is.
  const [form, setForm] = useState<"device" | "profile">();
  const { devices, scanned, testSlip } = hardware;
  // Counts the registered devices of a kind, whatever their status: two printers and one scanner
  // show as 2, 1 and 0 drawers.
  const countOf = (type: DeviceType) => devices.filter(({ deviceType }) => deviceType === type).length;
  // Both dialogs take the same props. The device form searches `devices` for one of the same kind,
  // the profile form offers the printers among them. onDone only passes on the message; it is
  // onClose that clears `form` and so unmounts the dialog, with everything typed in it.
  const formProps = { businessId, actor, devices, onDone: hardware.say, onClose: () => setForm(undefined) };

  return (
    <div className={styles.page}>
      <PageTitle
        title="Hardware & Devices"
        line="A register with samples to try: test prints and drawer pulses are only recorded here. Bills print on the printer under Settings → Printer."
      >
        <Button
          variant="default"
          leftSection={<Activity size={18} aria-hidden />}
          loading={hardware.isTesting}
          onClick={() => {
            // Turns to the reports first, so that the run can be followed from whichever tab it
            // was started on.
            setSection("diagnostics");
            // The click does not wait for the run; isTesting keeps the button in its loading
            // state, where it takes no second click.
            void hardware.runDiagnostics();
          }}
        >
          Run Diagnostics
        </Button>
        <Button variant="default" leftSection={<FileText size={18} aria-hidden />} onClick={() => setForm("profile")}>
          New Profile
        </Button>
        <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setForm("device")}>
          Register Device
        </Button>
      </PageTitle>
      <StatStrip label="Devices">
        <StatCard label="Printers" value={String(countOf("PRINTER"))} />
        <StatCard label="Scanners" value={String(countOf("BARCODE_SCANNER"))} />
        <StatCard label="Cash drawers" value={String(countOf("CASH_DRAWER"))} />
        <StatCard
          label="Last scanned code"
          value={scanned?.code ?? "–"}
          lines={[scanned?.symbology ?? "Scan anything to try the scanner"]}
        />
      </StatStrip>
      <Tabs<Section>
        label="Hardware"
        items={Object.entries(sections).map(([value, label]) => ({ value: value as Section, label }))}
        value={section}
        onChange={setSection}
      />
      {section === "devices" && (
        <DeviceTable devices={devices} onTestPrint={hardware.testPrint} onOpenDrawer={hardware.openDrawer} />
      )}
      {section === "profiles" && <ProfileTable profiles={hardware.profiles} devices={devices} />}
      {section === "templates" && <TemplateTable templates={hardware.templates} />}
      {section === "jobs" && <JobTable jobs={hardware.jobs} />}
      {section === "history" && <HistoryTable history={hardware.history} />}
      {section === "diagnostics" && <DiagnosticsList reports={hardware.reports} onRun={hardware.runDiagnostics} />}
      {section === "preview" && <ReceiptPreviews templates={hardware.templates} businessName={businessName} />}
      {section === "audit" && <AuditTable records={hardware.audit} />}

      {form === "device" && <DeviceForm {...formProps} />}
      {form === "profile" && <ProfileForm {...formProps} />}
      {testSlip && (
        <Dialog title="Test print" subtitle={testSlip.device.deviceName} onClose={hardware.closeTestSlip}>
          <Slip text={testSlip.text} />
        </Dialog>
      )}
    </div>
  );
}
