/** One corner of the shop: who may ask about it, what is read there, and which report has the same figures. */
import type { ReportPeriod } from "../../reports/periods.ts";
import type { AiRequestContext, AiSourceRef } from "../types.ts";

export interface Ask {
  businessId: string;
  period: ReportPeriod;
  request: AiRequestContext;
  /** The chosen branch; nothing for the whole business. */
  branchId: string | undefined;
  /** As it was typed: whoever or whatever it names comes first. */
  question: string;
}

export interface Group<Metrics extends object = object> {
  /** Any of them lets in. */
  rights: readonly string[];
  refusal: string;
  source: Pick<AiSourceRef, "sourceEngine" | "sourceMetric" | "reportLink">;
  /** Said in place of the period by figures that stand now. */
  standing?: string;
  /** It can tell one branch from the others; every other figure is the whole business's. */
  isByBranch?: true;
  /** Its figures are those of the analytics, which let in by role. */
  isReport?: true;
  read(ask: Ask): Metrics;
}

/** A group of figures as its answer reads them: a foreign or older context may lack any of them. */
export type Figures<Read extends Group> = Partial<ReturnType<Read["read"]>>;
