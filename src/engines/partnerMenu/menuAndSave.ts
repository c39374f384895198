import { savePartner } from "../partner/savePartner.ts";

/** A change of the menu for a person at a screen: "saved" means on disk. */
export const menuAndSave = <Result>(change: () => Result) => savePartner(change);
