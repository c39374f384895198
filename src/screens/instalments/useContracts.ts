/** The shop's instalment plans as both screens show them: who is late changes with the clock, without any event. */
import { useEffect, useMemo, useState } from "react";
import { EMI_UPDATED_EVENT, EmiEngine } from "../../engines/emi/index.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { useClock } from "../../ui/kit/hooks/useClock.ts";
import { useFound } from "../../ui/kit/hooks/useFound.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { type EmiContract, type EmiInstallment, isOpen } from "../../utils/emi/index.ts";

const lookAgainMs = 60_000;

export function useContracts(businessId: string): readonly EmiContract[] {
  useClock(lookAgainMs);
  return useStore(() => EmiEngine.getContracts(businessId), EMI_UPDATED_EVENT);
}

const textsOf = oncePerVersion(({ customerName, customerPhone, assetName, imeiNumber }: EmiContract) =>
  [customerName, customerPhone, assetName, imeiNumber].join("\n").toLowerCase(),
);

/** What is typed finds name, phone, item or IMEI; `isMeant` is the chosen chip, and none lets all through. */
export function useSearched(
  contracts: readonly EmiContract[],
  isMeant: ((contract: EmiContract) => boolean) | undefined,
) {
  const [search, setSearch] = useState("");
  const sought = search.trim().toLowerCase();
  // Read once the list is painted, so that the first letter finds as fast as the next one.
  useEffect(() => {
    const timer = setTimeout(() => contracts.forEach((contract) => void textsOf(contract)), 200);
    return () => clearTimeout(timer);
  }, [contracts]);
  const matches = useMemo(() => {
    if (!sought) return isMeant;
    return (contract: EmiContract) => (!isMeant || isMeant(contract)) && textsOf(contract).includes(sought);
  }, [isMeant, sought]);
  return { search, setSearch, found: useFound(contracts, matches) };
}

/** Of a plan that ended unpaid: the goods came back, or it was a mistake. */
export function endWord({ ends }: EmiContract): string | undefined {
  const end = ends?.at(-1);
  if (!end || end.undoneAt) return undefined;
  return end.reason === "BILL_VOIDED" ? "Returned" : "Cancelled";
}

/** The instalment that the customer has to pay next: the first one that is open. */
export const nextOf = ({ status, installments }: EmiContract): EmiInstallment | undefined =>
  status === "ACTIVE" ? installments.find(isOpen) : undefined;
