/** The register's lists, each in the columns that its records need. */
import { Printer, ScanBarcode, Vault } from "lucide-react";
import {
  type DeviceDiagnosticsReport,
  type DeviceType,
  type HardwareAuditRecord,
  type HardwareDevice,
  isSampleDevice,
  type PrinterProfile,
  type PrintHistoryRecord,
  type PrintJob,
  type PrintTemplate,
} from "../../../engines/hardware/index.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { DataTable, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import styles from "./hardware.module.css";
import { connectionNames, deviceNames, documentNames, paperName, placeName } from "./words.ts";

const icons: Record<DeviceType, typeof Printer> = {
  PRINTER: Printer,
  BARCODE_SCANNER: ScanBarcode,
  CASH_DRAWER: Vault,
};

const tones: Record<string, BadgeTone> = {
  CONNECTED: "green",
  COMPLETED: "green",
  SUCCESS: "green",
  PASS: "green",
  ERROR: "red",
  FAILED: "red",
  FAIL: "red",
  QUEUED: "yellow",
  PRINTING: "blue",
};
const State = ({ state }: { state: string }) => <StateBadge tone={tones[state] ?? "gray"}>{state}</StateBadge>;

interface DeviceTableProps {
  devices: readonly HardwareDevice[];
  onTestPrint(device: HardwareDevice): void;
  onOpenDrawer(device: HardwareDevice): void;
}

export function DeviceTable({ devices, onTestPrint, onOpenDrawer }: DeviceTableProps) {
  return (
    <DataTable
      label="Devices"
      rows={devices}
      keyOf={({ id }) => id}
      empty={<EmptyText hint="Register the printer, scanner and drawer of your counter.">No devices yet</EmptyText>}
      columns={[
        {
          key: "name",
          label: "Device",
          phone: "name",
          cell: ({ deviceName, deviceType, isDefault, manufacturer, model }) => {
            const Icon = icons[deviceType];
            const facts = [deviceNames[deviceType], isDefault && "Default", manufacturer, model];
            return (
              <NameCell icon={<Icon size={18} aria-hidden />} name={deviceName}>
                {facts.filter(Boolean).join(" · ")}
              </NameCell>
            );
          },
        },
        { key: "connection", label: "Connection", cell: (device) => connectionNames[device.connectionType] },
        { key: "paper", label: "Paper", phone: "hidden", cell: (device) => paperName(device.configuration.paperWidth) },
        {
          key: "counter",
          label: "Counter",
          phone: "hidden",
          cell: ({ counterId, branchId }) => placeName(counterId ?? branchId),
        },
        {
          key: "state",
          label: "State",
          phone: "badge",
          cell: (device) => <State state={isSampleDevice(device) ? "SAMPLE" : device.status} />,
        },
        {
          key: "tools",
          label: "",
          phone: "tools",
          cell: (device) =>
            device.deviceType === "CASH_DRAWER" ? (
              <RowTool label="Open" hint={`Open ${device.deviceName}`} onClick={() => onOpenDrawer(device)} />
            ) : (
              device.deviceType === "PRINTER" && (
                <RowTool label="Test" hint={`Test print on ${device.deviceName}`} onClick={() => onTestPrint(device)} />
              )
            ),
        },
      ]}
    />
  );
}

export function ProfileTable({
  profiles,
  devices,
}: {
  profiles: readonly PrinterProfile[];
  devices: readonly HardwareDevice[];
}) {
  const nameOf = (deviceId?: string) => devices.find(({ id }) => id === deviceId)?.deviceName ?? "–";
  return (
    <DataTable
      label="Printer Profiles"
      rows={profiles}
      keyOf={({ id }) => id}
      empty={<EmptyText hint="A profile says which printer prints which document.">No printer profiles yet</EmptyText>}
      columns={[
        {
          key: "name",
          label: "Profile",
          phone: "name",
          cell: ({ name, isDefault }) => <NameCell name={name}>{isDefault && "Default"}</NameCell>,
        },
        { key: "document", label: "Document", cell: ({ documentType }) => documentNames[documentType] },
        { key: "paper", label: "Paper", cell: ({ paperWidth }) => paperName(paperWidth) },
        { key: "device", label: "Device", phone: "hidden", cell: ({ deviceId }) => nameOf(deviceId) },
        {
          key: "auto",
          label: "Prints",
          phone: "hidden",
          cell: ({ autoPrint }) => (autoPrint ? "By itself" : "When asked"),
        },
        { key: "copies", label: "Copies", number: true, phone: "hidden", cell: ({ copies }) => copies },
      ]}
    />
  );
}

export const TemplateTable = ({ templates }: { templates: readonly PrintTemplate[] }) => (
  <DataTable
    label="Templates"
    rows={templates}
    keyOf={({ id }) => id}
    empty={<EmptyText>No print templates</EmptyText>}
    columns={[
      {
        key: "name",
        label: "Template",
        phone: "name",
        cell: ({ name, header }) => <NameCell name={name}>{header.invoiceTitle}</NameCell>,
      },
      { key: "type", label: "Document", cell: ({ templateType }) => documentNames[templateType] },
      { key: "paper", label: "Paper", cell: ({ paperSize }) => paperName(paperSize) },
      { key: "thanks", label: "Last line", phone: "hidden", cell: ({ footer }) => footer.thankYouMessage },
    ]}
  />
);

export const JobTable = ({ jobs }: { jobs: readonly PrintJob[] }) => (
  <DataTable
    label="Print Jobs"
    rows={jobs}
    keyOf={({ id }) => id}
    empty={<EmptyText hint="A test print of a device makes the first one.">No print jobs yet</EmptyText>}
    columns={[
      {
        key: "document",
        label: "Document",
        phone: "name",
        cell: ({ payload, documentId, errorMessage }) => (
          <NameCell name={payload.documentNumber || documentId}>{errorMessage}</NameCell>
        ),
      },
      { key: "type", label: "Type", cell: ({ printType }) => printType },
      { key: "by", label: "Asked by", phone: "hidden", cell: ({ requestedBy }) => requestedBy.name },
      { key: "time", label: "Time", tight: true, phone: "time", cell: ({ createdAt }) => dateTimeText(createdAt) },
      {
        key: "retries",
        label: "Failed runs",
        number: true,
        phone: "hidden",
        cell: ({ retryCount }) => retryCount || "–",
      },
      { key: "state", label: "State", phone: "badge", cell: ({ status }) => <State state={status} /> },
    ]}
  />
);

export const HistoryTable = ({ history }: { history: readonly PrintHistoryRecord[] }) => (
  <DataTable
    label="Print History"
    rows={history}
    keyOf={({ id }) => id}
    empty={<EmptyText>Nothing printed yet</EmptyText>}
    columns={[
      {
        key: "document",
        label: "Document",
        phone: "name",
        cell: ({ documentNumber, errorMessage }) => <NameCell name={documentNumber}>{errorMessage}</NameCell>,
      },
      { key: "printer", label: "Printer", cell: ({ printerName }) => printerName },
      { key: "paper", label: "Paper", phone: "hidden", cell: ({ paperWidth }) => paperName(paperWidth) },
      { key: "by", label: "By", phone: "hidden", cell: ({ userName }) => userName },
      { key: "time", label: "Time", tight: true, phone: "time", cell: ({ timestamp }) => dateTimeText(timestamp) },
      { key: "state", label: "State", phone: "badge", cell: ({ status }) => <State state={status} /> },
    ]}
  />
);

export const AuditTable = ({ records }: { records: readonly HardwareAuditRecord[] }) => (
  <DataTable
    label="Audit Trail"
    rows={records}
    keyOf={({ id }) => id}
    empty={<EmptyText>No changes yet</EmptyText>}
    columns={[
      { key: "details", label: "What", phone: "name", cell: ({ details }) => details },
      { key: "action", label: "Action", phone: "hidden", cell: ({ action }) => <StateBadge>{action}</StateBadge> },
      { key: "by", label: "By", cell: ({ actorName }) => actorName },
      { key: "time", label: "Time", tight: true, phone: "time", cell: ({ timestamp }) => dateTimeText(timestamp) },
    ]}
  />
);

export function DiagnosticsList({ reports, onRun }: { reports: readonly DeviceDiagnosticsReport[]; onRun(): void }) {
  if (reports.length === 0)
    return (
      <EmptyText hint="Every device is looked at, one after the other." actionLabel="Run Diagnostics" onAction={onRun}>
        No diagnostics yet
      </EmptyText>
    );
  return (
    <ol className={styles.reports}>
      {reports.map(({ deviceId, deviceName, overallStatus, checks, recommendations }) => (
        <li key={deviceId}>
          <p className={styles.reportHead}>
            <b>{deviceName}</b> <State state={overallStatus} />
          </p>
          <ul>
            {checks.map(({ id, name, message, status, latencyMs }) => (
              <li key={id}>
                <span>
                  {name}: {message}
                </span>
                <span>
                  {status} · {latencyMs} ms
                </span>
              </li>
            ))}
          </ul>
          <p>{recommendations.join(" ")}</p>
        </li>
      ))}
    </ol>
  );
}
