import { DateInput, type DateInputProps } from "@mantine/dates";
import { CalendarDays } from "lucide-react";
import { type ReactNode, useState } from "react";
import { type DayKey, todayKey } from "../../../shared/days.ts";
import { readDay } from "../hooks/days.ts";

interface DayFieldProps
  extends Pick<DateInputProps, "description" | "inputWrapperOrder" | "withAsterisk" | "onFocus" | "onBlur"> {
  label?: ReactNode;
  ariaLabel?: string;
  /** `YYYY-MM-DD`, or empty. */
  value: DayKey;
  onChange(day: DayKey): void;
  /** First and last day that may be chosen. */
  min?: DayKey;
  max?: DayKey;
  required?: boolean;
  /** A cross empties the field. */
  clearable?: boolean;
  error?: string | undefined;
  placeholder?: string;
}

/** A day, typed as 26/12 or picked, and always read back as "26 Dec 2026": no browser turns day and month round. */
export function DayField({ value, onChange, min, max, ariaLabel, clearable, ...field }: DayFieldProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <DateInput
      {...field}
      aria-label={ariaLabel}
      value={value || null}
      onChange={(day) => onChange(day ?? "")}
      valueFormat="D MMM YYYY"
      dateParser={(typed) => readDay(typed, todayKey(), { min, max }) ?? null}
      minDate={min}
      maxDate={max}
      clearable={clearable ?? false}
      // Keys empty the field itself.
      clearButtonProps={{ tabIndex: -1 }}
      rightSection={value && clearable ? undefined : <CalendarDays size={18} aria-hidden />}
      rightSectionPointerEvents={value && clearable ? "all" : "none"}
      popoverProps={{ onOpen: () => setOpen(true), onClose: () => setOpen(false) }}
      // Esc closes the calendar, and not the form around it with all that was typed.
      data-mantine-stop-propagation={isOpen || undefined}
    />
  );
}
