/** The shop's instalment plans as both screens show them: who is late changes with the clock, without any event. */
import { useMemo, useState } from "react";
import { EMI_UPDATED_EVENT, EmiEngine } from "../../engines/emi/index.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { useClock } from "../../ui/kit/hooks/useClock.ts";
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

/** What is typed finds name, phone, item or IMEI; `isMeant` is the chosen chip. */
export function useSearched(contracts: readonly EmiContract[], isMeant: (contract: EmiContract) => boolean) {
  const [search, setSearch] = useState("");
  const sought = search.trim().toLowerCase();
  const found = useMemo(
    () => contracts.filter((contract) => isMeant(contract) && textsOf(contract).includes(sought)),
    [contracts, isMeant, sought],
  );
  return { search, setSearch, found };
}

/** The instalment that the customer has to pay next: the first one that is open. */
export const nextOf = ({ installments }: EmiContract): EmiInstallment | undefined => installments.find(isOpen);
