/**
 * The kit at `/kit`, in development only: whole screens with invented records, and every widget once.
 *
 * Hooks and rules
 *   useToast(ms)                     → success, error, warning, info (text); `quenvo:toast` events show too
 *   useNarrow()                      → lay out for a phone          useClock(everyMs) → time in ms, renewed
 *   useTheme()                       → theme, isDark, toggleTheme, setTheme
 *   useSaving()                      → isBusy, error, save(action): once at a time; a sentence given back refuses
 *   useStrip(ref), useWheelScroll(ref)  a row that scrolls sideways under the wheel; the first also fades its ends
 *   splitPayment(mode, total, cash, upi)  → parts {cash, upi, card, udhaar}, due, error?
 *   days: dayLabel, rowTime, relativeTime, inPeriod(time, period, customDay)
 *   compressDishPhoto(file)          → data URL, or fails with a sentence
 *
 * Around a page
 *   KitProvider                      widget library, theme, toaster          AppErrorBoundary {contextLabel, onBackHome}
 *   PageBar {name, onBack, children} thin bar with Back and tools
 *   PageTitle {title, badge, aside, line, children, section, ruled, compact}
 *   ActionRow {actions: {label, icon, shortcut, onClick}[]}     the first is the red one
 *   BrandLogo {variant, theme, size} PublisherBadge {variant, size}   ScreenFitControls {isMobileView, onWebZoomChange}
 *   ModulePlaceholderScreen {title, description, icon, actionText, onQuickActionClick}
 *
 * Layers
 *   Dialog {title, subtitle, mark, tools, footer, leaveLabel, error, busy, width, flush, opened, closeLabel, onClose}
 *   SidePanel {title, beside, line, icon, tools, tabs, footer, onClose}
 *   Confirm {title, message, confirmLabel, cancelLabel, danger, onConfirm, onCancel}
 *   Sheet {title, subtitle, footer, closeLabel, onClose}        for a guest's page, without the widget library
 *
 * Choosing and typing
 *   SearchBox {value, placeholder, onChange, onEnter, label, icon, autoFocus, ref}
 *   Chips {items, value, onChange, label, counts, wrap, tight}  PeriodChips {periods, value, customDay, onChange, tight}
 *   Tabs {items, value, onChange, label, grow}                  ChoiceButtons {items: {value, label, icon}[], value, onChange, label}
 *   MoneyField, QuantityField {value, onChange, label, ariaLabel, placeholder, prefix, suffix, error, required, signed, onScan}
 *   QuickNotes {notes, onAdd(note)}                             wishes for the kitchen, above the field of its note
 *   DiscountField {value, type, onChange(value, type)}          SwitchField {label, checked, onChange, framed}
 *   QtyStepper {qty, label, onStep(±1), text}                   PhotoField {value, onChange, onError, label, preview}
 *   LineRows {label, columns: {key, label, kind, options, share}[], rows, onChange(id, key, text), onAdd, onRemove(id)}
 *   Refusal {children, band}                                    why something was not done; without a sentence nothing
 *
 * Back office
 *   Directory {title, badge, line, actions, figures, list, search, filters, label, columns, rows, keyOf, onOpen, empty, pageText}
 *     of useDirectory(start, find, updatedEvents)               → criteria, choose, answer, page, refresh
 *   FormDialog {title, form, saveLabel, onSave(values, key), onClose, total, answers, columns}
 *     of useForm(start, rules)                                  → values, field(name), tick(name), set, refuse
 *   AnswerRows of AnswerRow {label, value, children}            what a form asks only now and then
 *   RecordPanel {title, beside, tabs: {value, label, content(show)}[], footer, onClose}   Details {items}
 *   CopyButton {text, label, copiedLabel, ms}
 *   ShareBar {title, shares: {name, amount, text, tone}[], note}                          Pager {page, pages, onPage}
 *
 *   EditorPage {bar, head, title, state, terms, sums, total}    a document written line by line, with Sums {items}
 *   EntryGrid {label, lines, keyOf, nameOf, columns, onChange, onRemove, totalOf, search: {placeholder, find, onPick, onScan}}
 *   MonthGrid {month, onMonth, latest, label, children}         a cell for each of monthCells(month)
 *   IconTool {label, icon, of, onClick}                         at the end of a row
 *   DayField {label, value, onChange, min, max, clearable}      a day typed as 26/12 or picked
 *
 * Reports
 *   ReportFrame {name, shopName, dates, tabs, period, filters, refusal, figures, tables, csv, tools}   prints and exports itself
 *     with reportTable({name, columns: {key, label, value, rupees, cell}[], rows, keyOf, sums, empty})
 *   PeriodBar {presets, usual, value, onChange, dates}          spanText(start, end) → "1 – 31 Dec 2026"
 *   Charts of ChartBox {title, note, legend} with Bars, TwinBars, Level or Ranks
 *   printPart(element)                                          one part of the page on paper, without the rest
 *
 * Figures and records
 *   StatStrip {label} of InkStat {label, amount, parts, onClick} and StatCard {label, value, lines, tone, onClick}
 *   DataTable {label, columns: {key, label, cell, number, tight, width, phone}[], rows, keyOf, pageSize, selectedKey, onOpen, empty, foot}
 *   nameColumn(key, label, row => [name, details])   badgeColumn(key, label, row => [word, tone])   rupeeColumn(key, label, row => amount, phone)
 *   ListRow {name, beside, details, time, icon, badge, amount, amountTone, tools, selected, onClick}   RowTool {label, hint, onClick}
 *   VirtualList {items, keyOf, children(item, index), rowHeight, label}
 *   StateBadge {tone}   VegMark {kind}   EmptyText {icon, children, hint, actionLabel, onAction}   Rupees {amount, decimals}
 *
 * Billing
 *   TileGrid {items, children(item), label, min}
 *     of ItemTile {id, name, price, veg, sub, badge, hint, selected, touched, low, onAdd(id), onRemove(id)}
 *   OrderLine {name, qty, unitPrice, details, note, paise, onStep, onPrice, onNote, onPortion}
 *   PayModes {modes, value, onChange, labels, icons}            SplitFields {total, cash, upi, onChange(cash, upi), labels}
 *   TotalsBox {total, label, note, rows, paise, inline} of MainButton, InkKey {icon, busy, disabled, onClick} and KeyRow
 *   BottomBar {summary, total, action, onOpen}                  the last child of what scrolls
 *   BillRow {bill, actions, selected, onOpen}                   VoidForm {bill, onConfirm(reason)}
 *
 * Khata
 *   UdhaarFields {accounts, query, onQuery, selectedId, onPick, name, phone, due, onNew, texts}   BalanceLine {before, due}
 *   AccountSelect {accounts, value, onChange, label, textOf}    KhataAccountForm {tags, defaults, saveLabel, onSave}
 *   CollectForm {due, cap, modes, date, note, texts, onSave}
 *
 * Restaurant
 *   DishTile {dish, half, full, blocked, layout, onAdd(dish, portion), onStep}   DishThumb {dish, size}
 *   TableCard {title, state, current, notice, figure, detail, tool, badge, children, onOpen}
 *   ReserveForm {defaults, texts, onSave               , onCancel}               AddTableForm {zones, zone, onSave}
 *
 * What floats keeps clear of everything marked `data-keep-clear`: totals, bottom bars, and the feet and refusals of dialogs are.
 */
import { type ComponentType, lazy, Suspense } from "react";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { ThemeProvider } from "../../ui/page/providers/ThemeProvider.tsx";
import styles from "./KitPage.module.css";

const plate = (load: () => Promise<ComponentType>) => lazy(async () => ({ default: await load() }));

const plates: Record<string, ComponentType> = {
  widgets: plate(async () => (await import("./WidgetsPlate.tsx")).WidgetsPlate),
  dashboard: plate(async () => (await import("./DashboardPlate.tsx")).DashboardPlate),
  "pos-fast": plate(async () => (await import("./PosFastPlate.tsx")).PosFastPlate),
  "quick-bill": plate(async () => (await import("./QuickBillPlate.tsx")).QuickBillPlate),
  restaurant: plate(async () => (await import("./RestaurantPlate.tsx")).RestaurantPlate),
  settle: plate(async () => (await import("./RestaurantPlate.tsx")).SettlePlate),
  waiter: plate(async () => (await import("./WaiterPlate.tsx")).WaiterPlate),
  report: plate(async () => (await import("./ReportPlate.tsx")).ReportPlate),
  "guest-menu": plate(async () => (await import("./GuestMenuPlate.tsx")).GuestMenuPlate),
  "sign-in": plate(async () => (await import("./SignInPlate.tsx")).SignInPlate),
};

export function KitPage() {
  const Plate = plates[location.hash.slice(1)];
  return (
    <ThemeProvider>
      <KitProvider>
        {Plate ? (
          <Suspense>
            <Plate />
          </Suspense>
        ) : (
          <nav className={styles.nav} aria-label="Kit">
            {Object.keys(plates).map((name) => (
              <a key={name} href={`#${name}`} onClick={() => setTimeout(() => location.reload())}>
                {name}
              </a>
            ))}
          </nav>
        )}
      </KitProvider>
    </ThemeProvider>
  );
}
