const tabs = ["READY_MENU", "KACHHA_MAAL", "SUPPLIER_KHATA"] as const;
export type MenuTab = (typeof tabs)[number];

/** An unknown tab changes nothing, nor does the vendors' one for somebody who may not see what they are paid. */
export function tabToOpen(wanted: string | undefined, hidesSuppliers: boolean, current: MenuTab): MenuTab {
  const tab = tabs.find((known) => known === wanted) ?? current;
  if (tab !== "SUPPLIER_KHATA" || !hidesSuppliers) return tab;
  return current === "SUPPLIER_KHATA" ? "READY_MENU" : current;
}
