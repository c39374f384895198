/** Where the printer is: on the network, on Bluetooth, or on a cable. */
import { Button, Select, TextInput } from "@mantine/core";
import { Bluetooth, Cable, Printer, ScanSearch, Wifi, Wrench } from "lucide-react";
import { useEffect, useState } from "react";
import type { DetectedPrinter, ThermalPrinterPrefs } from "../../../engines/printing/index.ts";
import { NumberField } from "../../kit/fields/NumberField.tsx";
import { SwitchField } from "../../kit/fields/SwitchField.tsx";
import { StateBadge } from "../../kit/figures/StateBadge.tsx";
import { Chips } from "../../kit/lists/Chips.tsx";
import { ListRow } from "../../kit/lists/ListRow.tsx";
import styles from "./PrinterSetup.module.css";
import { isBluetooth, labelOf, type PrinterSetup, widthOf } from "./usePrinterSetup.ts";

const modes = [
  { value: "WIFI", label: "Wi-Fi / LAN", icon: Wifi },
  { value: "BLUETOOTH", label: "Bluetooth", icon: Bluetooth },
  { value: "USB", label: "USB", icon: Cable },
] as const;

export function ConnectPrinter({ setup }: { setup: PrinterSetup }) {
  const { prefs, change, task } = setup;
  // Bluetooth devices stand in their own list already.
  const detected = setup.detected.filter((device) => prefs.mode !== "BLUETOOTH" || !isBluetooth(device));
  return (
    <section className={styles.band} aria-label="Connect printer">
      <div className={styles.modes} role="group" aria-label="Printer connection">
        {modes.map(({ value, label, icon: Icon }) => (
          <button
            key={value}
            type="button"
            className={styles.mode}
            aria-pressed={prefs.mode === value}
            onClick={() => {
              setup.clearMessage();
              change({ mode: value });
            }}
          >
            <Icon size={18} aria-hidden />
            {label}
          </button>
        ))}
      </div>

      {prefs.mode === "WIFI" && <LanPrinter setup={setup} />}
      {prefs.mode === "BLUETOOTH" && <BluetoothPrinter setup={setup} />}
      {prefs.mode === "USB" && <CablePrinter setup={setup} />}

      {detected.length > 0 && (
        <div>
          <h3 className={styles.listTitle}>Detected printers</h3>
          {detected.map((device) => (
            <ListRow
              key={device.id}
              name={labelOf(device)}
              details={[device.transport.replaceAll("_", " "), device.port, device.vendor, widthOf(device)]
                .filter(Boolean)
                .join(" · ")}
              onClick={() => void setup.choose(device)}
            />
          ))}
        </div>
      )}

      <div className={styles.tools}>
        <Button
          variant="default"
          leftSection={<ScanSearch size={18} aria-hidden />}
          loading={task === "SCAN"}
          onClick={setup.autoDetect}
        >
          Auto-Detect Printer
        </Button>
        {setup.isDesktop && (
          <Button
            variant="default"
            leftSection={<Wrench size={18} aria-hidden />}
            loading={task === "DRIVER_INSTALL"}
            onClick={setup.installDriver}
          >
            Install Printer Driver
          </Button>
        )}
      </div>
    </section>
  );
}

function LanPrinter({ setup: { prefs, change, isLanPrinterChosen } }: { setup: PrinterSetup }) {
  const address = useTypedPref(prefs.wifiIp, (wifiIp) => change({ wifiIp }));
  const port = useTypedPref(String(prefs.wifiPort), (text) => change({ wifiPort: Number(text) || 9100 }));
  return (
    <div className={styles.address}>
      <TextInput
        label="Printer IP address"
        placeholder="192.168.1.100"
        inputMode="decimal"
        autoComplete="off"
        {...address}
        onChange={(event) => address.onChange(event.currentTarget.value)}
      />
      <NumberField label="Port" decimals={0} {...port} />
      {!isLanPrinterChosen && (
        <p className={styles.hint}>
          No network printer yet: bills open the print dialog. Enter the address from the printer's own test page, then
          print a test slip.
        </p>
      )}
    </div>
  );
}

/** A text field saves when the person is done with it, not half an address at a time. */
function useTypedPref(stored: string, save: (text: string) => void) {
  const [text, setText] = useState(stored);
  useEffect(() => setText(stored), [stored]);
  return { value: text, onChange: setText, onBlur: () => text !== stored && save(text) };
}

function BluetoothPrinter({ setup }: { setup: PrinterSetup }) {
  const { prefs, change, connectedLabel, bluetoothDevices } = setup;
  const comPort = useTypedPref(prefs.bluetoothPort, (bluetoothPort) => change({ bluetoothPort }));
  return (
    <>
      {!bluetoothDevices.some((device) => isChosen(device, prefs)) && (
        <ListRow
          icon={<Bluetooth size={20} aria-hidden />}
          name={connectedLabel || prefs.bluetoothDeviceName || "No Bluetooth printer yet"}
          details={connectedLabel ? "Ready to print" : "Switch the printer on, then scan"}
          badge={
            connectedLabel ? <StateBadge tone="green">Connected</StateBadge> : <StateBadge>Not connected</StateBadge>
          }
        />
      )}
      {bluetoothDevices.map((device) => (
        <BluetoothDevice key={device.id} device={device} setup={setup} />
      ))}
      <div className={styles.tools}>
        <Button variant="default" loading={setup.task === "BT_SCAN"} onClick={setup.scanBluetooth}>
          {setup.isDesktop ? "Scan Bluetooth Printers" : "Choose Bluetooth Printer"}
        </Button>
      </div>
      {setup.isDesktop && (
        <div className={styles.address}>
          <TextInput
            label="COM port"
            placeholder="COM5"
            {...comPort}
            onChange={(event) => comPort.onChange(event.currentTarget.value.toUpperCase())}
          />
          <SwitchField
            label="Connect by itself"
            checked={prefs.bluetoothAutoConnect}
            onChange={(bluetoothAutoConnect) => change({ bluetoothAutoConnect })}
          />
        </div>
      )}
    </>
  );
}

function isChosen(device: DetectedPrinter, prefs: ThermalPrinterPrefs): boolean {
  return (
    prefs.bluetoothDeviceId === device.id ||
    prefs.bluetoothDeviceName === device.name ||
    (!!device.port && device.port === prefs.bluetoothPort)
  );
}

function BluetoothDevice({ device, setup }: { device: DetectedPrinter; setup: PrinterSetup }) {
  const isConnected = !!setup.connectedLabel && isChosen(device, setup.prefs);
  const facts = [
    device.paired && "Paired",
    device.isLikelyPrinter && "Thermal Printer",
    `${device.transport.replaceAll("_", " ")} · Status: ${device.status}`,
  ];
  return (
    <ListRow
      name={labelOf(device)}
      beside={device.port}
      details={facts.filter(Boolean).join(" · ")}
      badge={isConnected && <StateBadge tone="green">Connected</StateBadge>}
      tools={
        !isConnected && (
          <Button variant="default" loading={setup.pairingId === device.id} onClick={() => void setup.pair(device)}>
            Connect & Pair
          </Button>
        )
      }
    />
  );
}

const usbWays = [
  { value: "SYSTEM_DESKTOP", label: "Windows printer" },
  { value: "WEB_SERIAL", label: "Serial cable" },
  { value: "BROWSER_PRINT", label: "Print dialog" },
] as const;

function CablePrinter({ setup }: { setup: PrinterSetup }) {
  const { prefs, change, queues, isDesktop } = setup;
  const names = [...new Set([prefs.usbDeviceName, ...queues.map((queue) => queue.name)].filter(Boolean))];
  const ways = isDesktop ? usbWays : usbWays.filter((way) => way.value !== "SYSTEM_DESKTOP");
  // In a browser the Windows queues are behind the print dialog.
  const way = !isDesktop && prefs.usbTransport === "SYSTEM_DESKTOP" ? "BROWSER_PRINT" : prefs.usbTransport;
  return (
    <>
      <Chips
        label="How to print"
        items={ways}
        value={way}
        onChange={(usbTransport) =>
          change({ usbTransport, usbDeviceName: usbTransport === "BROWSER_PRINT" ? "System Print Dialog" : "" })
        }
      />
      {way === "SYSTEM_DESKTOP" && (
        <Select
          label="Windows printer"
          placeholder="Found by itself at the first print"
          data={names}
          value={prefs.usbDeviceName || null}
          onChange={(usbDeviceName) => change({ usbDeviceName: usbDeviceName ?? "" })}
        />
      )}
      {way === "WEB_SERIAL" && (
        <ListRow
          icon={<Cable size={20} aria-hidden />}
          name={prefs.usbDeviceName || "No serial printer yet"}
          details={'Plug the printer in and tap "Auto-Detect Printer"'}
        />
      )}
      {way === "BROWSER_PRINT" && (
        <ListRow
          icon={<Printer size={20} aria-hidden />}
          name="The print dialog opens for every slip"
          details="Choose the thermal printer there once; the page is as wide as its paper"
        />
      )}
    </>
  );
}
