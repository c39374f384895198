/** Instalment contracts of a shop. The page's device-lock screen writes here what its own register holds as well. */

import { PostgresRepositoryAdapter } from "../../db/repositories/index.ts";
import { nowMs } from "../../shared/clock.ts";
import { istDayKey } from "../../shared/days.ts";
import { randomNumber } from "../../shared/ids.ts";
import type { Refusal } from "../../shared/refused.ts";
import { type KhataWay, waysToPay } from "../../shared/waysToPay.ts";
import {
  collectOn,
  type EmiContract,
  type EmiContractInput,
  emiMessages,
  lockDevice,
  longestTenure,
  metricsOf,
  newContract,
  overdueOf,
  spanOfMonth,
  unlockDevice,
} from "../../utils/emi/index.ts";
import { addContract, changeContract, copyPayment, readContracts } from "../emi/register.ts";
import { type Call, created, type Route, refuse, routesOf } from "../http/route.ts";
import { isEmpty, largestNumber, unreadable } from "../records/fields.ts";

const route = routesOf("/api/emi", { modules: ["CUSTOMERS_KHATA"] });

export const emiRoutes: Route[] = [
  route("GET /metrics", "SERVER_ERROR", readMetrics),
  route("GET /contracts", "SERVER_ERROR", listContracts),
  route("GET /contracts/:id", "SERVER_ERROR", readContract),
  route("GET /customer/:customerId", "SERVER_ERROR", listContractsOfCustomer),
  route("GET /overdue-list", "SERVER_ERROR", listOverdue),
  route("POST /contracts", "CREATION_FAILED", handleCreateContract),
  route("POST /create-contract", "CREATION_FAILED", handleCreateContract),
  route("POST /trigger-kiosk-lock", "LOCK_TRIGGER_FAILED", triggerKioskLock),
  route("POST /trigger-unlock", "UNLOCK_TRIGGER_FAILED", triggerUnlock),
  route("POST /collect-installment", "COLLECT_FAILED", collectInstallment),
];

async function readMetrics({ tenant }: Call) {
  const contracts = await readContracts(tenant.tenantId);
  return { metrics: metricsOf(contracts, spanOfMonth(istDayKey().slice(0, 7), "+05:30")) };
}

async function listContracts({ tenant, query: { search = "", status = "ALL" } }: Call) {
  const sought = search.trim().toLowerCase();
  const contracts = (await readContracts(tenant.tenantId)).filter(
    (contract) =>
      [contract.customerName, contract.customerPhone, contract.assetName].some((text) =>
        text.toLowerCase().includes(sought),
      ) &&
      (!status || status === "ALL" || contract.status === status),
  );
  return { count: contracts.length, contracts };
}

async function readContract({ tenant, params }: Call) {
  const contract = (await readContracts(tenant.tenantId)).find(({ id }) => id === params.id);
  return { contract: contract ?? refuse(404, "NOT_FOUND", "EMI contract not found.") };
}

async function listContractsOfCustomer({ tenant, params }: Call) {
  const contracts = (await readContracts(tenant.tenantId)).filter(({ customerId }) => customerId === params.customerId);
  return { count: contracts.length, contracts };
}

async function listOverdue({ tenant }: Call) {
  const overdueList = overdueOf(await readContracts(tenant.tenantId));
  return { count: overdueList.length, overdueList };
}

async function handleCreateContract({ tenant, body }: Call) {
  const input = readContractInput(tenant.tenantId, body);
  const contract = await addContract(newContract(input, nowMs(), istDayKey));
  const { assetName, tenureMonths, monthlyInstallmentEmi } = contract;
  return created({
    message: `EMI contract for ${assetName} created with ${tenureMonths} installments of ₹${monthlyInstallmentEmi}/mo.`,
    contract,
  });
}

function readContractInput(tenantId: string, body: Call["body"]): EmiContractInput {
  const text = (...names: string[]) => firstOf(body, names, readText);
  const amount = (...names: string[]) => firstOf(body, names, readAmount);
  const time = (name: string) => firstOf(body, [name], readTime);

  const customerName = text("customerName") ?? refuse(400, "VALIDATION_ERROR", "customerName is required.");
  const imeiNumber = text("imeiNumber", "imei");
  const downPayment = amount("downPayment") ?? 0;
  const tenureMonths = readWhole(body, "tenureMonths", longestTenure) || 10;
  const financed = amount("financedBalance") || amount("principal");
  const monthlyEmi = amount("monthlyEmi");
  const given = amount("assetTotalAmount") || amount("totalAmount") || (financed ? downPayment + financed : undefined);
  const fromMonthly = !given && monthlyEmi && body.tenureMonths ? downPayment + monthlyEmi * tenureMonths : undefined;
  const assetTotalAmount =
    given || fromMonthly || refuse(400, "VALIDATION_ERROR", "assetTotalAmount, or what is financed, is required.");
  if (downPayment >= assetTotalAmount)
    refuse(400, "VALIDATION_ERROR", "Down payment total amount se kam honi chahiye.");
  // A monthly amount that was agreed has its interest and fee within it.
  const standard = fromMonthly ? { rate: 0, fee: 0 } : { rate: 2, fee: 500 };
  const startDate = time("startDate");
  const id = text("id");
  if (id && !/^emi_cnt_\w{1,60}$/.test(id)) unreadable("id", "a contract's id");
  return {
    id,
    tenantId,
    customerId: text("customerId") ?? `cust_${String(nowMs()).slice(-6)}`,
    customerName,
    customerPhone: text("customerPhone", "phone") ?? "",
    imeiNumber,
    deviceType: body.deviceType === "AUTO" ? "AUTO" : "MOBILE",
    invoiceId: text("invoiceId"),
    assetName: text("assetName") ?? (imeiNumber ? `Mobile Device (IMEI: ${imeiNumber})` : "Financed Product"),
    assetTotalAmount,
    downPayment,
    interestRatePercentage: amount("interestRatePercentage", "rate") ?? standard.rate,
    processingFee: amount("processingFee") ?? standard.fee,
    tenureMonths,
    startDate,
    firstDueDate: startDate ? undefined : time("dueDate"),
    dueDayOfMonth: readWhole(body, "dueDayOfMonth", 31) || undefined,
    lateFinePerDay: amount("lateFinePerDay"),
    graceDays: readWhole(body, "graceDays", 365),
    notes: text("notes"),
  };
}

/** The first of some fields that is there and filled in. */
function firstOf<Value>(
  body: Call["body"],
  names: readonly string[],
  read: (value: unknown, name: string) => Value,
): Value | undefined {
  const name = names.find((each) => !isEmpty(body[each]));
  return name ? read(body[name], name) : undefined;
}

const longestText = 500;

function readText(value: unknown, name: string): string {
  if (typeof value !== "string" && typeof value !== "number") unreadable(name, "a text");
  const text = String(value).trim();
  return text.length > longestText ? unreadable(name, `a text of at most ${longestText} characters`) : text;
}

function readAmount(value: unknown, name: string): number {
  const number = typeof value === "string" || typeof value === "number" ? Number(value) : Number.NaN;
  return number >= 0 && number <= largestNumber ? number : unreadable(name, "a number that is not below 0");
}

function readTime(value: unknown, name: string): string {
  const time = new Date(typeof value === "string" || typeof value === "number" ? value : Number.NaN);
  const year = time.getUTCFullYear();
  return year >= 1990 && year <= 2200 ? time.toISOString() : unreadable(name, "a date");
}

function readWhole(body: Call["body"], name: string, most: number): number | undefined {
  const number = firstOf(body, [name], readAmount);
  if (number === undefined || (Number.isInteger(number) && number <= most)) return number;
  return unreadable(name, `a whole number up to ${most}`);
}

const shops = new PostgresRepositoryAdapter("tenant");

async function triggerKioskLock({ tenant, body }: Call) {
  const contractId =
    firstOf(body, ["contractId"], readText) ??
    refuse(400, "VALIDATION_ERROR", "contractId is required to trigger kiosk lock.");
  const lock = {
    shopName: firstOf(body, ["shopName"], readText),
    shopPhone: firstOf(body, ["shopPhone"], readText) ?? (await shops.findById(tenant.tenantId))?.phone ?? undefined,
    message: firstOf(body, ["message"], readText),
    customBalanceDue: firstOf(body, ["customBalanceDue"], readAmount),
  };
  const code = "LOCK_TRIGGER_FAILED";
  const { contract } = await changeContract(tenant.tenantId, isCalled(contractId), (found) =>
    done(code, lockDevice(found ?? refuseUnknown(code, emiMessages.noContract(contractId)), lock, nowMs())),
  );
  return {
    message: `Device kiosk lock triggered successfully for ${contract.customerName}.`,
    contract,
    lockPayload: contract.lockPayload,
  };
}

async function triggerUnlock({ tenant, body }: Call) {
  const contractId =
    firstOf(body, ["contractId"], readText) ??
    refuse(400, "VALIDATION_ERROR", "contractId is required to unlock device.");
  const reason = firstOf(body, ["reason"], readText);
  const code = "UNLOCK_TRIGGER_FAILED";
  const { contract } = await changeContract(tenant.tenantId, isCalled(contractId), (found) =>
    unlockDevice(found ?? refuseUnknown(code, emiMessages.noContract(contractId)), reason, nowMs()),
  );
  return {
    message: `Device unlocked successfully for ${contract.customerName}. Normal usage restored.`,
    contract,
  };
}

const methods: readonly unknown[] = Object.values(waysToPay).map(({ inKhata }) => inKhata);

async function collectInstallment({ tenant, body }: Call) {
  const installmentId = firstOf(body, ["installmentId"], readText);
  const paidAmount = firstOf(body, ["paidAmount"], readAmount);
  if (!installmentId || !paidAmount || !methods.includes(body.paymentMethod)) {
    const message = "installmentId, paidAmount, and paymentMethod (CASH, UPI, BANK) are required.";
    refuse(400, "VALIDATION_ERROR", message);
  }
  const paymentMethod = body.paymentMethod as KhataWay;
  const terms = {
    applyLateFine: Boolean(body.applyLateFine),
    waiveFine: Boolean(body.waiveFine),
    notes: firstOf(body, ["notes"], readText),
  };
  const givenReceipt = firstOf(body, ["receiptNumber"], readText);
  const code = "COLLECT_FAILED";
  const { contract, installment, receiptNumber } = await changeContract(
    tenant.tenantId,
    ({ installments }) => installments.some(({ id }) => id === installmentId),
    (found) => {
      const meant = found ?? refuseUnknown(code, emiMessages.noInstallment(installmentId));
      const isUsed = (number: string) => !!meant.receipts?.some(({ id }) => id === number);
      const receiptNumber = givenReceipt ?? randomNumber("RCP-EMI-", isUsed);
      return done(
        code,
        collectOn(meant, { installmentId, paidAmount, paymentMethod, ...terms, receiptNumber }, nowMs()),
      );
    },
  );
  await copyPayment(contract, { id: receiptNumber });
  return {
    message: `EMI Installment #${installment.installmentNumber} payment of ₹${paidAmount} recorded via ${paymentMethod}.`,
    receiptNumber,
    installment,
    contract,
  };
}

const isCalled =
  (contractId: string) =>
  ({ id }: EmiContract): boolean =>
    id === contractId;

/** `isUnknown` tells the page that this register never had it, so that its own may go on alone. */
const refuseUnknown = (code: string, message: string): never => refuse(400, code, message, { isUnknown: true });

function done<Answer extends { success: true }>(code: string, answer: Answer | Refusal): Answer {
  return answer.success ? answer : refuse(400, code, answer.message);
}
