/** What partners type about their outlet, looked at before it is kept. */
import { isGstin, isValidOptionalEmail } from "../../shared/phones.ts";
import {
  DAYS_OF_WEEK,
  type DayHours,
  type PartnerValidationResult,
  type RestaurantBankDetails,
  type WeeklyBusinessHours,
} from "./types.ts";

/**
 * Checks what is typed about an outlet and changes none of it. The validate functions answer with
 * a result that carries the sentence for the first fault found; the e-mail and phone checks answer
 * with a plain yes or no. Opening hours are compared as minutes since midnight. Where a check
 * trims or changes case, it does so only for its own test, so the caller still holds the text as
 * typed.
 */
const valid: PartnerValidationResult = { isValid: true };
const invalid = (error: string): PartnerValidationResult => ({ isValid: false, error });

export function validateGstin(gstin: unknown): PartnerValidationResult {
  if (!gstin || typeof gstin !== "string") return invalid("GSTIN is required");
  return isGstin(gstin)
    ? valid
    : invalid("Invalid GSTIN format. Must be 15 alphanumeric characters (e.g. 07AAAAA0000A1Z5).");
}

export function validateIfsc(ifscCode: unknown): PartnerValidationResult {
  if (!ifscCode || typeof ifscCode !== "string") return invalid("IFSC code is required");
  // Four letters, a zero, then six letters or digits. " hdfc0000123 " passes, because spaces
  // around it and lower case are evened out first.
  return /^[A-Z]{4}0[A-Z0-9]{6}$/.test(ifscCode.trim().toUpperCase())
    ? valid
    : invalid("Invalid IFSC code format. Must be 11 characters (e.g. HDFC0000123).");
}

/**
 * The IFSC code is checked last, so its fault shows only once holder, bank and number are in
 * order.
 */
export function validateBankDetails(bank: RestaurantBankDetails): PartnerValidationResult {
  if (!bank.accountHolderName?.trim()) return invalid("Account holder name is required");
  if (!bank.bankName?.trim()) return invalid("Bank name is required");
  // Digits only, at least eight: "12345678" passes, "1234 5678" does not, as only the outer spaces
  // are trimmed.
  if (!/^\d{8,}$/.test(bank.accountNumber?.trim() ?? "")) {
    return invalid("Valid bank account number is required (min 8 digits)");
  }
  return validateIfsc(bank.ifscCode);
}

/**
 * The first half turns away a missing or blank address, whatever the shared check makes of one.
 */
export const isValidEmail = (email?: string): boolean => Boolean(email?.trim()) && isValidOptionalEmail(email);
/**
 * Signs between the digits are ignored and there is no upper limit: "+91 98765-43210" counts as 12
 * digits and passes.
 */
export const isValidPhone = (phone?: string): boolean => /^\d{10,}$/.test((phone ?? "").replace(/[\s\-+()]/g, ""));

/** "•••••••••• 4321" */
export function maskAccountNumber(accountNumber?: string): string {
  const number = accountNumber?.trim() ?? "";
  // At least four dots are shown, so a short number does not give away its length: "123456"
  // becomes four dots and "3456". Up to four characters are returned as they are.
  return number.length <= 4 ? number : `${"•".repeat(Math.max(4, number.length - 4))} ${number.slice(-4)}`;
}

/**
 * Builds new objects on each call, so one outlet's hours can be changed without touching
 * another's.
 */
export const getDefaultBusinessHours = (): WeeklyBusinessHours =>
  Object.fromEntries(
    DAYS_OF_WEEK.map((day) => [day, { day, isOpen: true, is24Hours: false, openTime: "09:00", closeTime: "23:00" }]),
  ) as WeeklyBusinessHours;

/** The first day that is not right is named. A shift past midnight has to be entered as a day of 24 hours. */
export function validateBusinessHours(hours: WeeklyBusinessHours | null | undefined): PartnerValidationResult {
  if (!hours) return invalid("Business hours configuration is required");
  for (const day of DAYS_OF_WEEK) {
    const fault = faultOfDay(day, hours[day]);
    if (fault) return invalid(fault);
  }
  return valid;
}

function faultOfDay(day: string, hours: DayHours | undefined): string | undefined {
  if (!hours) return `Missing hours for ${day}`;
  // A closed day or one of 24 hours needs no times, so whatever stands in them is not looked at.
  if (!hours.isOpen || hours.is24Hours) return undefined;
  if (!hours.openTime || !hours.closeTime) return `Open and close time required for ${day}`;
  const opens = minuteOfDay(hours.openTime);
  const closes = minuteOfDay(hours.closeTime);
  // NaN in either time makes the sum NaN, so one test covers both.
  if (Number.isNaN(opens + closes)) return `Invalid time format for ${day}`;
  // Equal times are refused too: "09:00" to "09:00" is 540 against 540.
  if (closes > opens) return undefined;
  return `Closing time must be after opening time for ${day} (unless 24-hour operation is enabled)`;
}

/** "09:30" is 570; "09:" is nine o'clock; no time at all gives NaN. */
export function minuteOfDay(time: string): number {
  // A time without a colon, such as "9", has no second part and so ends as NaN, while the empty
  // part in "09:" counts as 0.
  const [hours, minutes] = time.split(":").map(Number);
  return (hours ?? Number.NaN) * 60 + (minutes ?? Number.NaN);
}
