/** Everybody who has a khata with the shop, once: counter and back office keep one each, and people see their sum. */
import { khataBalance } from "../../shared/khata.ts";
import { oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import { isPlaceholderPhone, shortPhoneKey } from "../../shared/phones.ts";
import { type Customer, customerEngine } from "../../utils/customerEngine/index.ts";
import { type DukanState, DukanStoreEngine, type UdhaarAccount } from "../../utils/dukanStoreEngine/index.ts";
import { blankParty } from "../../utils/parties/master.ts";
import { duesAmong, type Filed, type Pair, pairWithOffice, statusWith } from "./pairs.ts";

/** With the balance of both khatas in `netOutstanding`, `totalReceivable` and `totalAdvance`. */
export interface Person extends Customer {
  /** The same as `netOutstanding`: below zero for an advance. */
  due: number;
  counter?: UdhaarAccount | undefined;
  /** Absent for whom only the counter knows. */
  office?: Customer | undefined;
}

// Whoever did not change stays the same object: lists of thousands are compared by it.
const ofOffice = oncePerVersion(
  (office: Customer): Person => ({ ...office, ...balanceOf(office.netOutstanding), office }),
);
const ofBoth = oncePerVersions((office: Customer, counter: UdhaarAccount): Person => {
  const due = roundPaise(office.netOutstanding + khataBalance(counter));
  return { ...office, ...balanceOf(due), status: statusWith(office.status, due), counter, office };
});

const balanceOf = (due: number) => ({
  due,
  netOutstanding: due,
  totalReceivable: Math.max(0, due),
  totalAdvance: Math.max(0, 0 - due),
});

/** Somebody whom only the counter knows, in the form of a customer. */
const ofCounter = oncePerVersions((counter: UdhaarAccount, businessId: string): Person => {
  const { id, name, phone, udhaarGivenAt } = counter;
  return {
    ...blankParty(businessId),
    id,
    name,
    mobile: isPlaceholderPhone(phone) ? "" : phone,
    customerCode: "",
    customerType: "INDIVIDUAL",
    groupId: "",
    groupName: "Udhaar Khata",
    taxRegistrationType: "UNREGISTERED",
    openingBalance: 0,
    openingBalanceType: "RECEIVABLE",
    createdAt: udhaarGivenAt,
    updatedAt: udhaarGivenAt,
    ...balanceOf(roundPaise(khataBalance(counter))),
    counter,
  };
});

const noOnes: readonly string[] = [];

interface Register {
  people: readonly Person[];
  byId: ReadonlyMap<string, Person>;
  pairs: readonly Pair<UdhaarAccount, Filed<Customer>>[];
}

const registerOf = oncePerVersions(
  (
    customers: readonly Customer[],
    accounts: DukanState["customers"],
    keptApart: readonly string[],
    businessId: string,
  ): Register => {
    const pairs = pairWithOffice(accounts, customers, keptApart);
    const counterOf = new Map(pairs.map(({ a, b }) => [b.id, a]));
    const met = new Set(pairs.map(({ a }) => a));
    const people = [
      ...customers.map((customer) => {
        const counter = counterOf.get(customer.id);
        return counter ? ofBoth(customer, counter) : ofOffice(customer);
      }),
      ...accounts.filter((account) => !met.has(account)).map((account) => ofCounter(account, businessId)),
    ];
    const byId = new Map(people.map((person) => [person.id, person]));
    for (const person of people) if (person.counter) byId.set(person.counter.id, person);
    return { people, byId, pairs };
  },
);

const read = (businessId: string): Register => {
  const { customers, keptApart = noOnes } = DukanStoreEngine.getState(businessId);
  return registerOf(customerEngine.getAllCustomers(businessId), customers, keptApart, businessId);
};

/** Archived ones too; the same list until one of them changes. */
export const peopleOf = (businessId: string): readonly Person[] => read(businessId).people;

/** By the id of either khata. */
export const findPerson = (businessId: string, id: string): Person | undefined => read(businessId).byId.get(id);

/** Who is taken for one person only because of an equal name. */
export const peopleByName = (businessId: string): Register["pairs"] =>
  read(businessId).pairs.filter(({ isByName }) => isByName);

const isPresent = ({ status }: Person): boolean => status === "ACTIVE";
const present = oncePerVersion((people: readonly Person[]) => people.filter(isPresent));

/** Everybody with a khata, one balance each; who owes nothing is among them. */
export const debtors = (businessId: string): readonly Person[] => present(peopleOf(businessId));

/** What stands for a person on bills: those of the counter name the khata, or only the mobile. */
const idsOf = ({ id, mobile, counter }: Person): ReadonlySet<string> =>
  new Set([id, counter?.id ?? id, shortPhoneKey(mobile), shortPhoneKey(counter?.phone)].filter(Boolean));

/** Who is archived has bought all the same; of two with one mobile it is the one who is present. */
const buyers = oncePerVersion((people: readonly Person[]) => {
  const archived = people.filter((person) => !isPresent(person));
  return new Map(
    [...archived, ...present(people)].flatMap((person) => Array.from(idsOf(person), (id) => [id, person.id] as const)),
  );
});

/** Bills of one person are his under one id, whether he owed something or paid at once. */
export function buyerNamed(businessId: string): (customerId: string) => string {
  const known = buyers(peopleOf(businessId));
  return (customerId) => known.get(customerId) ?? customerId;
}

/** What stands on bills for a person alone: of two with one mobile each bill counts for one. */
export function idsOnBills(businessId: string): (person: Person) => string[] {
  const buyerId = buyerNamed(businessId);
  return (person) => Array.from(idsOf(person)).filter((id) => buyerId(id) === person.id);
}

/** What the shop is still to get, and from how many. What others have paid ahead lowers nobody's due. */
export const duesOfShop = (businessId: string): { total: number; count: number } => duesAmong(debtors(businessId));
