/*
 * Plays EMI plans through from sale to settlement and checks them against worked figures and a
 * second reckoning. `sell` makes a contract, `pay` books money on it through `collectOn`, and as
 * the answer is a new contract, a test can pay on from an earlier one. A plan becomes late by
 * being given a later moment. The last test draws random plans and compares them after each
 * payment with `ledgerOf`, which keeps a state of its own.
 */
import { expect, test } from "vitest";
import { toLocalDateKey } from "../../shared/days.ts";
import { diceOf, seedsOf } from "../../shared/testDice.ts";
import {
  collectOn,
  computeInstallmentOverdue,
  type EmiContract,
  type EmiContractInput,
  type EmiPayment,
  fineOpenOn,
  lockDevice,
  metricsOf,
  newContract,
  openOn,
  openOnPlan,
  overdueOf,
  refreshed,
  spanOfMonth,
  unlockDevice,
} from "./index.ts";

const dayMs = 86_400_000;
const start = Date.parse("2026-01-05T10:00:00.000Z");
const afterDays = (days: number) => start + days * dayMs;

/**
 * With the defaults of 2 % a month, a fee of 500 and ten months this finances 30,000, adds 6000
 * interest and comes to 36,500, or 3650 an instalment.
 */
const phone: EmiContractInput = {
  tenantId: "shop",
  customerId: "c1",
  customerName: " Deepak ",
  customerPhone: "98260 11876",
  assetName: "Phone 256 GB",
  assetTotalAmount: 40_000,
  downPayment: 10_000,
};
const sell = (changes: Partial<EmiContractInput> = {}) => newContract({ ...phone, ...changes }, start, toLocalDateKey);

/**
 * Counts up because a receipt number that is already known books nothing. A test that wants a
 * repeat gives its own number in `terms`, which is spread last.
 */
let receipts = 0;
function pay(contract: EmiContract, number: number, paidAmount: number, now = start, terms: Partial<EmiPayment> = {}) {
  const installmentId = contract.installments[number - 1]!.id;
  const receiptNumber = `R${++receipts}`;
  const answer = collectOn(
    contract,
    { installmentId, paidAmount, paymentMethod: "CASH", receiptNumber, ...terms },
    now,
  );
  if (!answer.success) throw new Error(answer.message);
  return answer;
}

// Figures are the sum financed, the interest, the total and one instalment. Two rows do not divide
// evenly: 6 × 6546.67 is two paise above 39,280, 3 × 33.33 one paisa below 100.
test.each([
  [{}, [30_000, 6000, 36_500, 3650], 10],
  [{ assetTotalAmount: 45_000, interestRatePercentage: 1.8, tenureMonths: 6 }, [35_000, 3780, 39_280, 6546.67], 6],
  [{ assetTotalAmount: 10_100, interestRatePercentage: 0, processingFee: 0, tenureMonths: 3 }, [100, 0, 100, 33.33], 3],
])("a contract of %o comes to %o", (input, figures, months) => {
  const contract = sell(input);
  const { principalFinanced, interestAmountTotal, totalPayable, monthlyInstallmentEmi, installments } = contract;
  expect([principalFinanced, interestAmountTotal, totalPayable, monthlyInstallmentEmi]).toEqual(figures);
  expect(installments).toHaveLength(months);
  const closed = installments.reduce((now, _, at) => pay(now, at + 1, monthlyInstallmentEmi).contract, contract);
  expect(closed).toMatchObject({ status: "CLOSED", remainingBalance: 0 });

  const toTheLast = installments
    .slice(1)
    .reduce((now, _, at) => pay(now, at + 1, monthlyInstallmentEmi).contract, contract);
  // Pays the true rest instead of the rounded instalment: 33.34 for the plan of 100. For 39,280 it
  // is 6546.65, two paise short of the last instalment, which closes all the same because the
  // plan's balance is 0.
  const settled = pay(toTheLast, months, openOnPlan(toTheLast, true)).contract;
  expect(settled).toMatchObject({ status: "CLOSED", totalPaid: totalPayable });
});

test("instalments fall due on one day of each month, or on its last", () => {
  const dues = (input: Partial<EmiContractInput>) =>
    newContract({ ...phone, tenureMonths: 3, ...input }, start, (time) => time.slice(0, 10)).installments.map(
      ({ dueDate }) => dueDate.slice(0, 10),
    );
  const startDate = "2026-01-31T10:00:00.000Z";
  // The 31st stays the wanted day: months are counted from the start and not from the date before,
  // so March does not keep February's 28th.
  expect(dues({ startDate })).toEqual(["2026-02-28", "2026-03-31", "2026-04-30"]);
  expect(dues({ startDate, dueDayOfMonth: 5 })).toEqual(["2026-02-05", "2026-03-05", "2026-04-05"]);
  expect(dues({ firstDueDate: "2026-04-05" })).toEqual(["2026-04-05", "2026-05-05", "2026-06-05"]);
});

// With three days of grace the third day is free, the fourth costs 50 and the tenth 7 × 50 = 350.
// Before the due date the days stop at 0.
test.each([
  [3, { daysOverdue: 3, calculatedLateFine: 0, isOverdue: false }],
  [4, { daysOverdue: 4, calculatedLateFine: 50, isOverdue: true }],
  [10, { daysOverdue: 10, calculatedLateFine: 350, isOverdue: true }],
  [-2, { daysOverdue: 0, calculatedLateFine: 0, isOverdue: false }],
])("%d days after the due date", (days, expected) => {
  expect(computeInstallmentOverdue("2026-01-05T10:00:00.000Z", 3, 50, afterDays(days))).toEqual(expected);
});

test("a fine lowers no balance, and what is more goes to the next instalments under the same receipt", () => {
  const contract = sell();
  const late = Date.parse(contract.installments[0]!.dueDate) + 10 * dayMs;
  const withFine = pay(contract, 1, 4000, late, { applyLateFine: true });
  // Of the 4000, 350 is the fine and 3650 repays the instalment, so the balance falls to 36,500 −
  // 3650 and not to 32,500.
  expect(withFine.contract).toMatchObject({ totalPaid: 4000, remainingBalance: 32_850 });
  expect(withFine.installment).toMatchObject({ status: "PAID", lateFineApplied: 350, paidAmount: 4000 });

  // `waiveFine` wins over `applyLateFine`, so the whole 7400 repays: 3650, 3650 and 100.
  const double = pay(contract, 1, 7400, late, { applyLateFine: true, waiveFine: true }).contract;
  expect(double.installments.map(({ paidAmount }) => paidAmount).slice(0, 3)).toEqual([3650, 3650, 100]);
  expect(new Set(double.installments.slice(0, 3).map(({ receiptNumber }) => receiptNumber)).size).toBe(1);
  expect(double.remainingBalance).toBe(29_100);

  // Who pays the second one with all that is late has nothing late any more.
  const soon = Date.parse(contract.installments[1]!.dueDate) + 10 * dayMs;
  const paidUp = refreshed(pay(contract, 2, 7300, soon).contract, soon);
  expect(paidUp.installments.slice(0, 3).map(({ status }) => status)).toEqual(["PAID", "PAID", "PENDING"]);

  expect(() => pay(double, 4, 29_100.01)).toThrow("sirf ₹29,100 baaki");
  expect(pay(double, 4, 29_100).contract.status).toBe("CLOSED");
});

test("a fine is paid by the payment that charges it, and what was repaid before stays repaid", () => {
  const contract = sell();
  const late = Date.parse(contract.installments[0]!.dueDate) + 33 * dayMs;
  const inPart = pay(contract, 1, 2000, late).contract;
  const withFine = pay(inPart, 1, 100, late, { applyLateFine: true }).contract;
  // The fine is 30 × 50 = 1500 by now. The new 100 goes to it alone, while the 2000 taken without
  // a fine still counts as repaid: 36,500 − 2000.
  expect(withFine).toMatchObject({ totalPaid: 2100, remainingBalance: 34_500 });
  expect(withFine.receipts!.at(-1)).toMatchObject({ amount: 100, fine: 100 });
  const [first] = withFine.installments;
  // Open are 3650 + 1500 − 2100 = 3050, of which 1400 is fine. Letting that off leaves 1650, since
  // the 100 taken as a fine does not turn into repayment.
  expect([openOn(first!), fineOpenOn(first!)]).toEqual([3050, 1400]);
  const letOff = pay(withFine, 1, 1650, late, { waiveFine: true });
  expect(letOff).toMatchObject({ installment: { status: "PAID" }, contract: { remainingBalance: 32_850 } });
});

test("a receipt that is sent again changes nothing, and never stands for another amount", () => {
  const first = pay(sell(), 1, 1000, start, { receiptNumber: "R" });
  const second = pay(first.contract, 1, 500).contract;
  // Another payment lies between, so the number has to be found among all receipts and not just as
  // the latest. Refreshing at the same moment changes nothing, hence the same object.
  const again = pay(second, 1, 1000, start, { receiptNumber: "R" });
  expect(again).toMatchObject({ isRepeated: true, receiptNumber: "R" });
  expect(again.contract).toBe(second);
  expect(() => pay(second, 1, 900, start, { receiptNumber: "R" })).toThrow("₹1,000 pehle se jama");
});

test("a device is unlocked when nothing is late any more, and a settled one is never locked", () => {
  const contract = sell({ tenureMonths: 2 });
  const late = Date.parse(contract.installments[0]!.dueDate) + 5 * dayMs;
  const locked = lockDevice(contract, { shopName: " " }, late);
  if (!locked.success) throw new Error(locked.message);
  expect(locked.contract.lockPayload).toMatchObject({
    shopName: "Quenvo Authorized Store",
    shopkeeperPhone: "",
    balanceDue: contract.monthlyInstallmentEmi + 100,
  });
  // One rupee leaves the instalment late, so the lock stays and its payload asks for the new rest,
  // fine included.
  const afterOne = pay(locked.contract, 1, 1, late);
  expect(afterOne).toMatchObject({ isUnlocked: false, contract: { deviceRestrictionState: "LOCKED" } });
  expect(afterOne.contract.lockPayload?.balanceDue).toBe(contract.monthlyInstallmentEmi + 99);
  // No fine is charged here, so this completes the instalment. The second is not due yet, and a
  // fine left uncharged does not hold the lock.
  const enough = pay(afterOne.contract, 1, contract.monthlyInstallmentEmi - 1, late);
  expect(enough).toMatchObject({ isUnlocked: true, contract: { deviceRestrictionState: "ACTIVE" } });
  expect(enough.contract).not.toHaveProperty("lockPayload");

  const settled = pay(enough.contract, 2, enough.contract.remainingBalance, late).contract;
  expect(lockDevice(settled, {}, late)).toMatchObject({ message: "EMI contract is already settled." });
  // Opened by hand while the first instalment is still beyond its grace, so the state becomes
  // OVERDUE and not ACTIVE.
  const opened = unlockDevice({ ...locked.contract, notes: "VIP" }, "Promised", late).contract;
  expect(opened).toMatchObject({ deviceRestrictionState: "OVERDUE", notes: "VIP | Unlocked: Promised" });
});

test("a month counts what is due and earned in it once, and what earlier months have left beside it", () => {
  const first = sell();
  const now = Date.parse(first.installments[1]!.dueDate) + 5 * dayMs;
  const contract = refreshed(pay(first, 2, 1000, now).contract, now);
  const month = toLocalDateKey(first.installments[1]!.dueDate).slice(0, 7);
  // Fines stay out of these sums: 2650 + 3650 = 6300. Interest and fees are the shares of the 1000
  // received: 1000 × 6000 / 36,500 = 164.38 and 1000 × 500 / 36,500 = 13.70.
  expect(metricsOf([contract], spanOfMonth(month))).toMatchObject({
    monthlyEmiExpectedThisMonth: 3650,
    openThisMonth: 2650,
    overdueOfEarlierMonths: 3650,
    totalOverdueAmount: 6300,
    overdueInstallmentsCount: 2,
    interestEarnedThisMonth: 164.38,
    feesEarnedThisMonth: 13.7,
  });
  expect(
    overdueOf([contract]).map(({ installmentNumber, totalDueWithFine }) => [installmentNumber, totalDueWithFine]),
  ).toEqual([
    [1, 3650 + contract.installments[0]!.calculatedLateFine],
    [2, 2750],
  ]);
});

/** The same rules in whole paise, with what was repaid and what was paid as a fine in two columns. */
function ledgerOf(contract: EmiContract) {
  const paise = (rupees: number) => Math.round(rupees * 100);
  const parts = contract.installments.map((part) => ({
    base: paise(part.baseEmiAmount),
    due: Date.parse(part.dueDate),
    repaid: 0,
    fine: 0,
    isDone: false,
  }));
  type Part = (typeof parts)[number];
  const payable = paise(contract.totalPayable);
  // The whole fine up to `now`, less what was already paid of it. Up to the end of the grace
  // `days` is not above 0, which gives no fine.
  const openFine = ({ due, fine }: Part, now: number, withFine: boolean) => {
    const days = Math.floor((now - due) / dayMs) - contract.graceDays;
    return withFine ? Math.max(0, days * paise(contract.lateFinePerDay) - fine) : 0;
  };
  const open = () => parts.filter(({ isDone }) => !isDone);
  const sum = (of: (part: Part) => number) => parts.reduce((all, part) => all + of(part), 0);
  return {
    open,
    paid: () => sum(({ repaid, fine }) => repaid + fine),
    fines: () => sum(({ fine }) => fine),
    owed(now: number, withFine: boolean) {
      // What rounding down took from the instalments is still owed, as one paisa for 3 × 33.33 of
      // 100. Where rounding went up there is no gap.
      const gap = Math.max(0, payable - sum(({ base }) => base));
      return open().reduce((all, part) => all + part.base - part.repaid + openFine(part, now, withFine), gap);
    },
    /** The one that was chosen is paid first, then the oldest; on each of them its fine comes first. */
    pay(amount: number, now: number, withFine: boolean, chosen: number) {
      // The chosen one has to be open, as it is put in front without being filtered.
      const reached = [parts[chosen - 1]!, ...open().filter((part) => part !== parts[chosen - 1])];
      for (const part of reached) {
        if (amount <= 0) break;
        const wanted = openFine(part, now, withFine);
        const fine = Math.min(amount, wanted);
        // The last one reached takes all that is left, or the paise of `gap` would find no place.
        const repaid = part === reached.at(-1) ? amount - fine : Math.min(amount - fine, part.base - part.repaid);
        part.fine += fine;
        part.repaid += repaid;
        amount -= fine + repaid;
        part.isDone = part.base - part.repaid + wanted - fine <= 1;
      }
      // Where rounding went up, a plan of 39,280 can be repaid in full with its last instalment
      // two paise short; the balance closes it then. As `this` is used, `pay` must be called on
      // the ledger.
      if (this.balance() <= 1) for (const part of open()) part.isDone = true;
    },
    balance() {
      if (open().length === 0) return 0;
      // One that is done counts with its full base, even if a paisa was missing, so that paisa
      // does not come back as balance.
      return Math.max(0, payable - sum(({ base, repaid, isDone }) => (isDone ? base : Math.min(base, repaid))));
    },
  };
}

test("2,000 plans paid in parts, early, late and at once are right to the paisa and end at nothing", () => {
  const [seed] = seedsOf(1);
  const { upTo, pick } = diceOf(seed!);
  for (let plan = 0; plan < 2000; plan++) {
    let now = start;
    let contract = sell({
      assetTotalAmount: 10_000 + (1 + upTo(5_000_000)) / 100,
      interestRatePercentage: upTo(40) / 10,
      processingFee: upTo(100_000) / 100,
      tenureMonths: 1 + upTo(23),
      lateFinePerDay: upTo(100),
    });
    const ledger = ledgerOf(contract);
    // After turn 60 all that is owed is paid at once, so that the loop comes to an end.
    for (let turn = 0; contract.status === "ACTIVE"; turn++) {
      now += upTo(45) * dayMs;
      const applyLateFine = upTo(1) === 1;
      // The amount comes from the ledger and not from the contract: if it were above what
      // `collectOn` finds owed, the payment would be refused and `pay` would throw.
      const owed = ledger.owed(now, applyLateFine);
      const amount = turn > 60 ? owed : pick([owed, 1 + upTo(owed - 1), Math.min(owed, 50_000)])!;
      const number = pick(contract.installments.filter(({ status }) => status !== "PAID"))!.installmentNumber;
      contract = pay(contract, number, amount / 100, now, { applyLateFine }).contract;
      ledger.pay(amount, now, applyLateFine, number);
      const seen = refreshed(contract, now);
      const where = `seed ${seed}, plan ${plan}, turn ${turn}`;
      expect([seen.totalPaid, seen.remainingBalance], where).toEqual([ledger.paid() / 100, ledger.balance() / 100]);
      expect(seen.status, where).toBe(seen.remainingBalance === 0 ? "CLOSED" : "ACTIVE");
      // A single paisa left over counts as repaid, so it must not show up as a balance.
      expect(seen.remainingBalance, where).not.toBe(0.01);
    }
    // A closed plan does not become late, however far its due dates lie behind.
    expect(refreshed(contract, now + 400 * dayMs)).toMatchObject({ deviceRestrictionState: "ACTIVE" });
  }
});
