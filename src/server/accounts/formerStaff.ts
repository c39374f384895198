/** Whoever has left a shop gets none of its reports any more, wherever in its settings their address still stands. */
import { shopDocuments } from "../shopDocuments.ts";
import { isSamePhone } from "./identifiers.ts";

const contacts = shopDocuments<string[]>("former_staff", () => []);
const mostKept = 200;

const isSameContact = (one: string) => (other: string) =>
  one.trim().toLowerCase() === other.trim().toLowerCase() || isSamePhone(one, other);

type Given = readonly unknown[];
const textsOf = (given: Given): string[] =>
  given.filter((contact): contact is string => typeof contact === "string" && contact.trim() !== "");

export async function endReportsTo(tenantId: string, given: Given): Promise<void> {
  await contacts.change(tenantId, (known) => [...new Set([...known, ...textsOf(given)])].slice(-mostKept));
}

/** The owner has hired them again, or names them as the receiver himself. */
export async function welcomeBackToReports(tenantId: string, given: Given): Promise<void> {
  const isBack = (contact: string) => textsOf(given).some(isSameContact(contact));
  await contacts.change(tenantId, (known) => (known.some(isBack) ? known.filter((each) => !isBack(each)) : known));
}

/** Answers who of these may still hear about the shop. */
export async function whoStillBelongs(tenantId: string): Promise<(contact: string | null | undefined) => boolean> {
  const gone = await contacts.read(tenantId);
  return (contact) => !contact || !gone.some(isSameContact(contact));
}
