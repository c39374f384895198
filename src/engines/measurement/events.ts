/** Raised after every change of a visitor's choice, of the events' log, of the campaign or of the tag's settings. */
export const MEASUREMENT_UPDATED_EVENT = "festiqo:measurement-updated";
