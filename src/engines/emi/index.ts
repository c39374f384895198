/**
 * The shop's instalment contracts on this device. `EmiEngine` reads and changes the register; what a person does at a
 * screen goes through `collectInstallmentAndSave` and its sisters, which also ask the server and write down the money.
 */
export {
  billOfCredit,
  changeBillWithPlan,
  creditToTakeOver,
  endPlanAndSave,
  type PaidBackBy,
  planFromBill,
  planOfBill,
  whyNotCorrected,
} from "./billPlans.ts";
export { collectInstallmentAndSave, createContractAndSave, lockAndSave, unlockAndSave } from "./collectAndSave.ts";
export { EMI_UPDATED_EVENT, EmiEngine } from "./register.ts";
