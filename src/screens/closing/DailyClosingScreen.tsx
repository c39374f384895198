/** The evening's hisab: what came in, what went out, what must lie in the drawer, and the day-book for the owner. */
import { ActionIcon, Button } from "@mantine/core";
import { CalendarDays, Download, FileText, Printer } from "lucide-react";
import { useRef, useState } from "react";
import { addDays, dmy } from "../../shared/days.ts";
import { DayField } from "../../ui/kit/fields/DayField.tsx";
import { spanText } from "../../ui/kit/hooks/days.ts";
import { useBusinessDay } from "../../ui/kit/hooks/useBusinessDay.ts";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { printPart } from "../../ui/kit/hooks/usePrinting.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { PageTools } from "../../ui/kit/layers/PageTools.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import styles from "./Closing.module.css";
import { ClosingCalendar } from "./ClosingCalendar.tsx";
import { DayBookPreview } from "./DayBookPreview.tsx";
import { Figures } from "./Figures.tsx";
import { Registers } from "./Registers.tsx";
import { SendReport } from "./SendReport.tsx";
import { useClosing } from "./useClosing.ts";
import { type Outcome, useDayBook } from "./useDayBook.ts";

export default function DailyClosingScreen({ businessId, shop, industry }: ViewProps<"daily-closing">) {
  const isRestaurant = industry === "RESTAURANT_CAFE_KESTRAVA";
  const isNarrow = useNarrow();
  const { today, selected: day, select } = useBusinessDay();
  const { closing, savedDays } = useClosing(businessId, day, today, isRestaurant);
  const dayBook = useDayBook(businessId, shop.businessName);
  const [isCalendarOpen, setCalendarOpen] = useState(true);
  const sheet = useRef<HTMLDivElement>(null);
  const side = useRef<HTMLElement>(null);

  const choose = (chosen: string) => {
    select(chosen);
    if (dayBook.preview && chosen !== day) void dayBook.openPreview(chosen);
  };
  /** On a phone it stands below the figures. */
  const showCalendar = () => {
    setCalendarOpen(true);
    side.current?.scrollIntoView({ behavior: "smooth" });
  };
  const yesterday = addDays(today, -1);
  const quick = day === today ? "today" : day === yesterday ? "yesterday" : "other";

  return (
    <>
      <ClosingTools
        dayBook={isRestaurant ? dayBook : undefined}
        day={day}
        onCalendar={showCalendar}
        onPrint={() => printPart(sheet.current)}
      />
      <div className={styles.screen}>
        <div ref={sheet} className={styles.sheet}>
          <PageTitle
            title={`${shop.businessName} · Daily Hisab-Kitab & 12:00 AM Midnight Settlement`}
            line={
              isRestaurant
                ? "4-Page Branded DayBook PDF (Charts, Channel Split, Galla Cash-In & Bill Register) · Auto-Sent at 12:00 AM to Email & WhatsApp"
                : "Is counter ki apni books se"
            }
          />
          <p data-print-only="">{dmy(day)}</p>
          <div className={styles.days} data-screen-only="">
            <Chips
              label="Day"
              items={[
                { value: "today", label: "Today" },
                { value: "yesterday", label: "Yesterday" },
              ]}
              value={quick as "today" | "yesterday"}
              onChange={(chosen) => choose(chosen === "today" ? today : yesterday)}
            />
            <DayField ariaLabel="Date" value={day} onChange={(chosen) => chosen && choose(chosen)} />
            {!isNarrow && (
              <Button
                variant="subtle"
                color="gray"
                aria-pressed={isCalendarOpen}
                leftSection={<CalendarDays size={18} aria-hidden />}
                onClick={() => setCalendarOpen(!isCalendarOpen)}
              >
                Date Calendar
              </Button>
            )}
          </div>
          {dayBook.outcome && <OutcomeLine {...dayBook.outcome} />}
          <Figures closing={closing} day={day} isRestaurant={isRestaurant} />
          <Registers closing={closing} day={day} isRestaurant={isRestaurant} />
        </div>
        <aside ref={side} className={styles.side}>
          {isCalendarOpen && (
            <ClosingCalendar
              businessId={businessId}
              isRestaurant={isRestaurant}
              today={today}
              day={day}
              savedDays={savedDays}
              onChoose={choose}
            />
          )}
          {isRestaurant ? (
            <>
              {savedDays.length > 0 && (
                <section>
                  <h2 className={styles.sideTitle}>Saved Old Date Reports:</h2>
                  <div className={styles.saved}>
                    {savedDays.slice(0, 6).map((saved) => (
                      <Button
                        key={saved}
                        variant="default"
                        onClick={() => {
                          choose(saved);
                          void dayBook.download(saved);
                        }}
                      >
                        {spanText(saved, saved)}
                      </Button>
                    ))}
                  </div>
                </section>
              )}
              <SendReport
                email={shop.ownerEmail}
                phone={shop.ownerMobile}
                isBusy={dayBook.isBusy("send")}
                onSend={(email, phone) => void dayBook.send(day, email, phone)}
              />
            </>
          ) : (
            <p className={styles.hint}>
              Is dukan ke bill isi device par rehte hain, isliye server inka PDF ya raat ka message nahi banata. Print
              Sheet se hisab nikal sakte hain.
            </p>
          )}
        </aside>
      </div>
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
      {isNarrow && tool("Date Calendar", CalendarDays, onCalendar)}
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
