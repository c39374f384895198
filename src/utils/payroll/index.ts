/** The rules of a payroll register, for the owner's page and the server. */
export { getAttendanceMultiplier, type PayrollFigures, payrollFigures } from "./figures.ts";
export { mergePayrolls } from "./merge.ts";
export { profileOf, type SignedInPerson } from "./person.ts";
export * from "./types.ts";
