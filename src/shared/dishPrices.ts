/** What a dish sells for and costs to make for as long as nobody has said so. */
import { roundRupee } from "./money.ts";

/** Half a plate's price as a share of the whole one's. */
export const halfPlateShare = 0.6;

export const usualHalfPrice = (fullPrice: number): number => roundRupee(fullPrice * halfPlateShare);
export const usualMakingCost = (fullPrice: number): number => roundRupee(fullPrice * 0.4);
