/** The questions of a shop, one report each: on the screen, on paper and as a file. */
import { ActionIcon, Select } from "@mantine/core";
import { X } from "lucide-react";
import { useDeferredValue, useMemo, useState } from "react";
import { expenseEngine } from "../../engines/expenses/index.ts";
import {
  exportReportCsv,
  type PeriodPreset,
  REPORT_PERIOD_OPTIONS,
  type ReportFilter,
  resolveReportPeriod,
} from "../../engines/reports/index.ts";
import { nowIso, nowMs } from "../../shared/clock.ts";
import { addDays, type DayKey, todayKey } from "../../shared/days.ts";
import type { OpenedWith } from "../../shared/views.ts";
import { waysToPay } from "../../shared/waysToPay.ts";
import { DayField } from "../../ui/kit/fields/DayField.tsx";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { spanText } from "../../ui/kit/hooks/days.ts";
import { useBusinessDay } from "../../ui/kit/hooks/useBusinessDay.ts";
import { showToast } from "../../ui/kit/hooks/useToast.ts";
import { SelfTest } from "../../ui/kit/layers/SelfTest.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import { downloadText } from "../../ui/page/download.ts";
import type { OpenView } from "../../ui/page/view.ts";
import { type ChosenPeriod, PeriodBar } from "../../ui/reports/PeriodBar.tsx";
import { ReportFrame } from "../../ui/reports/ReportFrame.tsx";
import { type AnyReportTable, plainTable } from "../../ui/reports/reportTable.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { analyticsSheet } from "./business/analyticsSheet.tsx";
import styles from "./business/Business.module.css";
import { daySheet } from "./business/daySheet.tsx";
import { expenseSheet, ledgerSheet, paymentSheet } from "./business/moneySheets.tsx";
import { methodName } from "./business/parts.tsx";
import { customerSheet, payablesSheet, receivablesSheet, supplierSheet } from "./business/partySheets.tsx";
import type { Ask, Only, Sheet } from "./business/sheet.ts";
import { stockSheet } from "./business/stockSheet.tsx";
import { purchaseSheet, salesSheet } from "./business/tradeSheets.tsx";

interface Report {
  label: string;
  sheet(ask: Ask): Sheet;
  /** It speaks of days that can be chosen, and not of now. */
  hasPeriod?: true;
  /** It speaks of one day that can be chosen. */
  hasDay?: true;
  search?: string;
  methods?: readonly string[];
  categories?(businessId: string): { value: string; label: string }[];
}

const stockCategories = (businessId: string) =>
  [...new Set(productCatalogEngine.getBusinessProducts(businessId).map(({ categoryName }) => categoryName))]
    .filter(Boolean)
    .sort()
    .map((name) => ({ value: name, label: name }));

const expenseCategories = (businessId: string) =>
  expenseEngine.listExpenseCategories(businessId).map(({ id, name }) => ({ value: id, label: name }));

const reports = {
  DAILY_SUMMARY: { label: "Day Summary", sheet: daySheet, hasDay: true },
  SALES: {
    label: "Sales",
    sheet: salesSheet,
    hasPeriod: true,
    search: "Bill, customer, mobile",
    methods: [...Object.keys(waysToPay), "STORE_CREDIT"],
  },
  PURCHASES: { label: "Purchases", sheet: purchaseSheet, hasPeriod: true, search: "Purchase, supplier" },
  INVENTORY: { label: "Stock", sheet: stockSheet, search: "Product, SKU", categories: stockCategories },
  EXPENSES: {
    label: "Kharcha",
    sheet: expenseSheet,
    hasPeriod: true,
    search: "Voucher, payee",
    methods: [...Object.keys(waysToPay), "CREDIT", "OTHER"],
    categories: expenseCategories,
  },
  PAYMENTS: { label: "Payments", sheet: paymentSheet, hasPeriod: true },
  CUSTOMERS: { label: "Customers", sheet: customerSheet, search: "Name, code, mobile" },
  RECEIVABLES: { label: "Lena baaki", sheet: receivablesSheet, search: "Name, code, mobile" },
  SUPPLIERS: { label: "Suppliers", sheet: supplierSheet, search: "Name, code, mobile" },
  PAYABLES: { label: "Dena baaki", sheet: payablesSheet, search: "Name, code, mobile" },
  LEDGER: { label: "Cash book", sheet: ledgerSheet, hasPeriod: true },
  ANALYTICS: { label: "Analytics", sheet: analyticsSheet, hasPeriod: true },
} as const satisfies Record<string, Report>;

/** The usual periods stand first, the others behind "More". */
const usual: readonly PeriodPreset[] = ["TODAY", "YESTERDAY", "THIS_WEEK", "THIS_MONTH", "LAST_MONTH"];
const periods = [
  ...REPORT_PERIOD_OPTIONS.filter(({ value }) => usual.includes(value)),
  ...REPORT_PERIOD_OPTIONS.filter(({ value }) => !usual.includes(value)),
];

type ReportType = keyof typeof reports;
const reportTypes = Object.keys(reports) as ReportType[];

interface CoreReportsScreenProps {
  businessId: string;
  businessName: string;
  userRole?: string;
  onOpenTestRunner(): void;
  openView?: OpenView;
  /** The report and the days on which it opens. */
  first?: OpenedWith<"reports">;
}

export function CoreReportsScreen(props: CoreReportsScreenProps) {
  const { businessId, businessName, userRole: role = "CLIENT_ADMIN" } = props;
  const [type, setType] = useState(() => reportTypes.find((known) => known === props.first?.report) ?? "DAILY_SUMMARY");
  const [chosen, choose] = useState<ChosenPeriod<PeriodPreset>>(() => ({
    preset: periods.find(({ value }) => value === props.first?.period)?.value ?? "THIS_MONTH",
    startDate: "",
    endDate: "",
  }));
  const [search, setSearch] = useState("");
  const [category, setCategory] = useState("ALL");
  const [method, setMethod] = useState("ALL");
  const [only, setOnly] = useState<Only>();
  const report: Report = reports[type];
  const { today, selected: day, select } = useBusinessDay();

  const open = (next: ReportType, ofDay?: DayKey) => {
    setType(next);
    if (ofDay) choose({ preset: nameOfDay(ofDay, today) ?? "CUSTOM", startDate: ofDay, endDate: ofDay });
    // Each report has categories and payments of its own.
    setCategory("ALL");
    setMethod("ALL");
    setSearch("");
    setOnly(undefined);
  };

  const asked = useMemo(() => {
    if ("hasDay" in reports[type]) {
      const filter: ReportFilter = { businessId, preset: "CUSTOM", startDate: day, endDate: day };
      return { type, role, filter, today, isNarrowed: false };
    }
    const { preset, startDate, endDate } = chosen;
    const filter: ReportFilter = {
      businessId,
      preset,
      ...(startDate && { startDate }),
      ...(endDate && { endDate }),
      ...(category !== "ALL" && { categoryId: category }),
      ...(method !== "ALL" && { paymentMethod: method }),
      search,
      ...only?.filter,
    };
    return { type, role, filter, today, isNarrowed: only !== undefined };
  }, [businessId, role, type, today, day, chosen, category, method, search, only]);
  // The chip that was tapped answers at once, and a year of bills is added up right after.
  const answered = useDeferredValue(asked);
  // biome-ignore lint/correctness/useExhaustiveDependencies: opening another report only sets what was chosen
  const drawn = useMemo(() => drawUp(answered, { narrow: setOnly, open }), [answered]);

  const isDated = (shown: ReportType) => "hasPeriod" in reports[shown] || "hasDay" in reports[shown];
  const { startDate: from, endDate: to } = isDated(answered.type)
    ? daysOf(answered.filter)
    : { startDate: todayKey(), endDate: todayKey() };
  const chosenDays = daysOf(asked.filter);

  const exportCsv = (shown: AnyReportTable | undefined) => {
    const found = drawn.sheet?.tables.find(({ table }) => table.name === shown?.name) ?? drawn.sheet?.file;
    if (!found) return;
    const { file, title, table } = found;
    const data = file
      ? { headers: file.headers, rows: table.rows.map((row) => file.cells(row as never)) }
      : plainTable(table);
    const text = exportReportCsv({
      reportTitle: title,
      businessName,
      generatedAt: nowIso(),
      ...data,
      dateRange: from === to ? from : `${from} to ${to}`,
    });
    downloadText(`${title.toLowerCase().replace(/\s+/g, "_")}_${nowMs()}.csv`, text);
    showToast("CSV report generated and downloaded successfully!", "success");
  };

  return (
    <ReportFrame<ReportType>
      name={reports[answered.type].label}
      shopName={businessName}
      dates={spanText(from, to)}
      tabs={{
        items: reportTypes.map((value) => ({ value, label: reports[value].label })),
        value: type,
        onChange: (next) => open(next),
      }}
      tools={<SelfTest businessId={businessId} label="Test" onClick={props.onOpenTestRunner} />}
      period={
        <>
          {report.hasDay && <DayChoice day={day} today={today} onChoose={select} />}
          {report.hasPeriod && !only?.filter.preset && (
            <PeriodBar
              presets={periods}
              usual={usual.length}
              value={chosen}
              onChange={choose}
              dates={spanText(chosenDays.startDate, chosenDays.endDate)}
            />
          )}
          {only && <OnlyThis name={only.name} onClear={() => setOnly(undefined)} />}
        </>
      }
      filters={
        !only &&
        (report.search || report.methods || report.categories) && (
          <>
            {report.categories && (
              <Select
                aria-label="Category"
                data={[{ value: "ALL", label: "All categories" }, ...report.categories(businessId)]}
                value={category}
                onChange={(value) => setCategory(value ?? "ALL")}
              />
            )}
            {report.methods && (
              <Select
                aria-label="Payment"
                data={[
                  { value: "ALL", label: "All payments" },
                  ...report.methods.map((value) => ({ value, label: methodName(value) })),
                ]}
                value={method}
                onChange={(value) => setMethod(value ?? "ALL")}
              />
            )}
            {report.search && <SearchBox value={search} onChange={setSearch} placeholder={report.search} />}
          </>
        )
      }
      refusal={drawn.refusal}
      figures={drawn.sheet?.figures}
      tables={drawn.sheet?.tables.map(({ table }) => table) ?? []}
      csv={exportCsv}
    >
      {drawn.sheet?.drawing}
    </ReportFrame>
  );
}

const daysOf = ({ preset, startDate, endDate }: ReportFilter) => resolveReportPeriod(preset, startDate, endDate);

const nameOfDay = (day: DayKey, today: DayKey) =>
  day === today ? "TODAY" : day === addDays(today, -1) ? "YESTERDAY" : undefined;

function DayChoice({ day, today, onChoose }: { day: DayKey; today: DayKey; onChoose(day: DayKey): void }) {
  return (
    <div className={styles.day}>
      <Chips
        label="Day"
        items={[
          { value: "TODAY", label: "Today" },
          { value: "YESTERDAY", label: "Yesterday" },
        ]}
        value={nameOfDay(day, today) as "TODAY"}
        onChange={(chosen: "TODAY" | "YESTERDAY") => onChoose(chosen === "TODAY" ? today : addDays(today, -1))}
      />
      <DayField ariaLabel="Date" value={day} max={today} onChange={(chosen) => chosen && onChoose(chosen)} />
    </div>
  );
}

function OnlyThis({ name, onClear }: { name: string; onClear(): void }) {
  return (
    <span className={styles.only}>
      Sirf <b>{name}</b>
      <ActionIcon variant="subtle" color="gray" aria-label="Show all again" onClick={onClear}>
        <X size={18} aria-hidden />
      </ActionIcon>
    </span>
  );
}

function drawUp(
  { type, ...asked }: { type: ReportType } & Pick<Ask, "role" | "filter" | "isNarrowed">,
  ways: Pick<Ask, "narrow" | "open">,
): { sheet?: Sheet; refusal?: string } {
  try {
    return { sheet: reports[type].sheet({ ...asked, ...ways }) };
  } catch (error) {
    // A role that may not see this report may still see others.
    if (!String(error).includes("PERMISSION_DENIED")) throw error;
    return { refusal: "Is report ke liye aapko ijazat nahi hai. Owner se kahein." };
  }
}
