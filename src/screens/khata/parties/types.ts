import type { ReceivablesActor } from "../../../engines/receivables/index.ts";

/** The signed-in person, as every engine of the khatas wants to know them. */
export type KhataActor = ReceivablesActor;
