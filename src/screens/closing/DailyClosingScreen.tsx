/** The evening's hisab: what came in, what went out, what must lie in the drawer, and the day-book for the owner. */
import { ActionIcon, Button } from "@mantine/core";
import { CalendarDays, Download, FileText, Printer } from "lucide-react";
import { useRef, useState } from "react";
import { DayField } from "../../ui/kit/fields/DayField.tsx";
import { spanText } from "../../ui/kit/hooks/days.ts";
import { useBusinessDay } from "../../ui/kit/hooks/useBusinessDay.ts";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { printPart } from "../../ui/kit/hooks/usePrinting.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { PageTools } from "../../ui/kit/layers/PageTools.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { DayBars } from "../../ui/reports/DayBars.tsx";
import { BillRegister } from "./BillRegister.tsx";
import styles from "./Closing.module.css";
import { ClosingCalendar } from "./ClosingCalendar.tsx";
import { DayBookPreview } from "./DayBookPreview.tsx";
import { Figures } from "./Figures.tsx";
import { SendReport } from "./SendReport.tsx";
import { useClosing } from "./useClosing.ts";
import { type Outcome, useDayBook } from "./useDayBook.ts";

export default function DailyClosingScreen({ businessId, shop, industry }: ViewProps<"daily-closing">) {
  const isRestaurant = industry === "RESTAURANT_CAFE_KESTRAVA";
  const { today, selected: day, select } = useBusinessDay();
  const { closing, days, savedDays } = useClosing(businessId, day, today, isRestaurant);
  const dayBook = useDayBook(businessId, shop.businessName);
  const [isCalendarOpen, setCalendarOpen] = useState(false);
  const sheet = useRef<HTMLDivElement>(null);

  const choose = (chosen: string) => {
    select(chosen);
    if (dayBook.preview && chosen !== day) void dayBook.openPreview(chosen);
  };
  const outcome = dayBook.outcome && <OutcomeLine {...dayBook.outcome} />;

  return (
    <>
      <ClosingTools
        dayBook={isRestaurant ? dayBook : undefined}
        day={day}
        onCalendar={() => setCalendarOpen(true)}
        onPrint={() => printPart(sheet.current)}
      />
      <div ref={sheet} className={styles.sheet}>
        <PageTitle
          title={
            <>
              <span translate="no">{shop.businessName}</span> · <span className={styles.whole}>Daily Hisab-Kitab</span>
            </>
          }
          line={isRestaurant ? "Sabhi counter aur tables ki books se" : "Is counter ki apni books se"}
        >
          <div className={styles.date}>
            <DayField ariaLabel="Date" value={day} onChange={(chosen) => chosen && choose(chosen)} />
          </div>
        </PageTitle>
        <DayBars label="Total Sales" days={days} value={day} onChange={choose} />
        {dayBook.outcome?.of !== "send" && outcome}
        <Figures closing={closing} day={day} isRestaurant={isRestaurant} />
        {isRestaurant && (
          <SendReport
            email={shop.ownerEmail}
            phone={shop.ownerMobile}
            isBusy={dayBook.isBusy("send")}
            onSend={(email, phone) => void dayBook.send(day, email, phone)}
          >
            {dayBook.outcome?.of === "send" && outcome}
          </SendReport>
        )}
        <BillRegister closing={closing} day={day} />
        {!isRestaurant && (
          <p className={styles.hint} data-screen-only="">
            Is dukan ke bill isi device par rehte hain, isliye server inka PDF ya raat ka message nahi banata. Print
            Sheet se hisab nikal sakte hain.
          </p>
        )}
      </div>
      {isCalendarOpen && (
        <ClosingCalendar
          businessId={businessId}
          isRestaurant={isRestaurant}
          today={today}
          day={day}
          savedDays={savedDays}
          onChoose={choose}
          onOpenSaved={(saved) => void dayBook.download(saved)}
          onClose={() => setCalendarOpen(false)}
        />
      )}
      {dayBook.preview && (
        <DayBookPreview
          day={dayBook.preview.day}
          address={dayBook.preview.address}
          onSave={() => void dayBook.download(day)}
          onClose={dayBook.closePreview}
        />
      )}
    </>
  );
}

interface ClosingToolsProps {
  /** None where the books stay on this device. */
  dayBook: ReturnType<typeof useDayBook> | undefined;
  day: string;
  onCalendar(): void;
  onPrint(): void;
}

function ClosingTools({ dayBook, day, onCalendar, onPrint }: ClosingToolsProps) {
  const isNarrow = useNarrow();
  const tool = (label: string, Icon: typeof Printer, act: () => void, isBusy = false) =>
    isNarrow ? (
      <ActionIcon key={label} aria-label={label} loading={isBusy} onClick={act}>
        <Icon size={20} aria-hidden />
      </ActionIcon>
    ) : (
      <Button
        key={label}
        variant="subtle"
        color="gray"
        loading={isBusy}
        leftSection={<Icon size={18} aria-hidden />}
        onClick={act}
      >
        {label}
      </Button>
    );

  return (
    <PageTools>
      {dayBook && [
        tool(
          `View PDF (${spanText(day, day)})`,
          FileText,
          () => void dayBook.openPreview(day),
          dayBook.isBusy("preview"),
        ),
        tool(
          dayBook.isBusy("download") ? "Building PDF..." : "Download 4-Page DayBook PDF",
          Download,
          () => void dayBook.download(day),
          dayBook.isBusy("download"),
        ),
      ]}
      {tool("Date Calendar", CalendarDays, onCalendar)}
      {tool("Print Sheet", Printer, onPrint)}
    </PageTools>
  );
}

const OutcomeLine = ({ isGood, text, chatLink }: Outcome) => (
  <p className={styles.outcome} data-bad={isGood ? undefined : ""} data-screen-only="" role="status">
    {text}{" "}
    {chatLink && (
      <a href={chatLink} target="_blank" rel="noopener">
        Open WhatsApp Report →
      </a>
    )}
  </p>
);
