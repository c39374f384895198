import { useEffect, useState } from "react";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { DUKAN_STORE_UPDATED_EVENT } from "../../utils/dukanStoreEngine/index.ts";

type Account = typeof import("../../engines/account/index.ts");

/** Those of the other books are named here, since their code comes after the first screen. */
const events = [
  DUKAN_STORE_UPDATED_EVENT,
  "zr-restaurant-omni-updated",
  "tolvenu:expenses-updated",
  "tolvenu:customers-updated",
  "zr-staff-payroll-updated",
  "quenvo:emi-updated",
];

let loaded: Account | undefined;

/** A figure of the whole shop; nothing until the books that it is worked out from are there. */
export function useAccount<Figure>(read: (account: Account) => Figure): Figure | undefined {
  const [account, setAccount] = useState(loaded);
  useEffect(() => {
    if (loaded) return;
    void import("../../engines/account/index.ts").then((module) => {
      loaded = module;
      setAccount(module);
    });
  }, []);
  return useStore(() => account && read(account), events);
}
