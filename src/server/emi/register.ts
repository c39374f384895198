/**
 * The server's register of each shop's instalment contracts. The database also gets a copy in tables, for whoever adds up
 * figures there; a copy that fails is logged, and the register holds what happened.
 */
import { isDatabaseConfigured } from "../../db/client.ts";
import { reportOf } from "../../db/failures.ts";
import { allOrNothing, PostgresRepositoryAdapter } from "../../db/repositories/index.ts";
import { nowMs } from "../../shared/clock.ts";
import { prepend, replaced } from "../../shared/lists.ts";
import { type EmiContract, type EmiReceipt, refreshed } from "../../utils/emi/index.ts";
import { shopDocuments } from "../shopDocuments.ts";

type Contracts = readonly EmiContract[];

const files = shopDocuments<Contracts>("emi_contracts", () => []);

/** As they stand now, newest first. */
export async function readContracts(tenantId: string): Promise<Contracts> {
  const now = nowMs();
  return (await files.read(tenantId)).map((contract) => refreshed(contract, now));
}

export const removeContracts = (tenantId: string): Promise<void> => files.remove(tenantId);

/** One that was sent before is answered as it is. */
export async function addContract(contract: EmiContract): Promise<EmiContract> {
  const { tenantId, id } = contract;
  const isSame = (other: EmiContract) => other.id === id;
  let isNew = false;
  const contracts = await files.change(tenantId, (before) => {
    isNew = !before.some(isSame);
    return isNew ? prepend(contract, before) : before;
  });
  if (isNew) await copy(() => copyContract(contract), "[EMI Router] Database sync error (fallback active):");
  return contracts.find(isSame)!;
}

/** `step` takes the contract that is meant, if the shop has it; what it throws changes nothing. */
export async function changeContract<Answer extends { contract: EmiContract }>(
  tenantId: string,
  isMeant: (contract: EmiContract) => boolean,
  step: (contract: EmiContract | undefined) => Answer,
): Promise<Answer> {
  let answer: Answer | undefined;
  await files.change(tenantId, (contracts) => {
    const found = contracts.find(isMeant);
    answer = step(found);
    return found ? replaced(contracts, found, answer.contract) : contracts;
  });
  return answer!;
}

const contractRows = new PostgresRepositoryAdapter("customerEmiContract");
const installmentRows = new PostgresRepositoryAdapter("customerEmiInstallment");

const copyContract = (contract: EmiContract): Promise<void> =>
  allOrNothing(contract.tenantId, async () => {
    await contractRows.create(contract, contract.tenantId);
    await installmentRows.createMany(contract.installments, contract.tenantId);
  });

/** All instalments on which a payment has left something. */
export const copyPayment = ({ tenantId, installments }: EmiContract, { id }: Pick<EmiReceipt, "id">): Promise<void> =>
  copy(
    () =>
      allOrNothing(tenantId, async () => {
        for (const part of installments.filter(({ receiptNumber }) => receiptNumber === id)) {
          const { paidAmount, lateFineApplied, paymentDate, paymentMethod, status, receiptNumber } = part;
          const paid = { paidAmount, lateFineApplied, paymentDate, paymentMethod, status, receiptNumber };
          await installmentRows.update(part.id, paid, tenantId);
        }
      }),
    "[EMI Router] DB update installment sync error:",
  );

async function copy(write: () => Promise<void>, failed: string): Promise<void> {
  if (!isDatabaseConfigured) return;
  await write().catch((error) => console.error(failed, reportOf(error).message));
}
