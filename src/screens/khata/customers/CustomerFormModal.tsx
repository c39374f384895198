import { changeCustomer } from "../../../engines/account/changeParty.ts";
import { bookAndSave } from "../../../utils/books/bookAndSave.ts";
import { type Customer, customerEngine, type OpeningBalanceType } from "../../../utils/customerEngine/index.ts";
import type { PartyActor } from "../../../utils/parties/types.ts";
import { blankFields, fieldsOf, type PartyFields, PartyForm, type PartyFormTexts } from "../parties/PartyForm.tsx";

interface CustomerFormModalProps {
  businessId: string;
  user: PartyActor;
  /** The customer to change; absent for a new one. */
  initialCustomer?: Customer | undefined;
  onClose(): void;
  onCustomerSaved?(customer: Customer): void;
}

const texts: PartyFormTexts = {
  labels: {
    kind: "Customer Category",
    code: "Customer Code",
    name: "Customer Name",
    companyName: "Company / Legal Name",
    groupId: "Customer Group",
    mobile: "Primary Mobile",
    email: "Email Address",
    contactPerson: "Contact Person (For Business)",
    address: "Street Address",
    city: "City",
    state: "State",
    postalCode: "Postal Code",
    country: "Country",
    alternateMobile: "Alternate Phone / WhatsApp",
    taxRegistrationType: "Tax Registration Type",
    gstin: "GSTIN (15 Digits)",
    creditLimit: "Credit Limit (₹ INR)",
    creditDays: "Credit Days",
    notes: "Customer Internal Notes",
    openingBalance: "Opening Balance Amount (₹)",
    openingBalanceType: "Balance Type",
  },
  placeholders: {
    name: "e.g. Mahesh Joshi",
    companyName: "e.g. Mahesh Tiffin Service",
    mobile: "e.g. 98260 41200",
    email: "e.g. mahesh@example.com",
    contactPerson: "e.g. Accounts Manager Name",
    address: "Door no, street name, locality...",
    city: "e.g. New Delhi",
    state: "e.g. Delhi",
    postalCode: "e.g. 110001",
    alternateMobile: "e.g. 98260 41201",
    gstin: "e.g. 07AAAAA0000A1Z5",
    notes: "Internal reference notes, special discount instructions or billing preferences...",
  },
  hints: {
    code: "Unique code scoped to your business store",
    gstin: "Used for B2B tax invoice reporting",
    creditLimit: "Maximum allowed unpaid outstanding balance (0 = Unlimited)",
    creditDays: "Payment due duration from invoice date (e.g. 30 days)",
  },
  kinds: [
    { value: "INDIVIDUAL", label: "Individual Person" },
    { value: "BUSINESS", label: "Business / Company" },
  ],
  taxTypes: [
    { value: "UNREGISTERED", label: "Unregistered Business / Individual" },
    { value: "REGISTERED_REGULAR", label: "Registered Regular GST" },
    { value: "REGISTERED_COMPOSITION", label: "Registered Composition GST" },
    { value: "CONSUMER", label: "Consumer / End-User" },
    { value: "OVERSEAS", label: "Overseas / Export" },
    { value: "SPECIAL_ECONOMIC_ZONE", label: "SEZ Unit" },
  ],
  balanceTypes: [
    { value: "RECEIVABLE", label: "RECEIVABLE (Customer owes us money)" },
    { value: "ADVANCE", label: "ADVANCE (Customer deposited advance with us)" },
  ],
  sections: {
    code: "Customer Code",
    contact: "Address & Contact",
    tax: "Tax & GST",
    credit: "Credit Terms",
    opening: "Opening Balance",
  },
  openingNotice:
    "Record any existing balance from previous offline accounts before migrating to Tolvenu OS. " +
    "An immutable ledger opening balance entry will be generated.",
};

const blank = (businessId: string): PartyFields => ({
  ...blankFields,
  kind: "INDIVIDUAL",
  code: customerEngine.generateCustomerCode(businessId),
  taxRegistrationType: "UNREGISTERED",
  creditLimit: "0",
  creditDays: "0",
  openingBalanceType: "RECEIVABLE",
});

export function CustomerFormModal({ businessId, user, initialCustomer: customer, ...props }: CustomerFormModalProps) {
  const groups = customerEngine.getActiveCustomerGroups(businessId);
  const save = async ({ kind, code, openingBalance, openingBalanceType, ...details }: PartyFields) => {
    const changes = { ...details, customerType: kind };
    const outcome = await bookAndSave(businessId, undefined, () =>
      customer
        ? changeCustomer(businessId, user, customer.id, changes)
        : customerEngine.createCustomer(businessId, user, {
            ...changes,
            openingBalance,
            openingBalanceType: openingBalanceType as OpeningBalanceType,
            customCustomerCode: code,
          }),
    );
    if (!outcome.success) return outcome;
    props.onCustomerSaved?.(outcome.customer);
    return undefined;
  };
  return (
    <PartyForm
      title={customer ? `Edit Customer: ${customer.customerCode || customer.name}` : "Create New Customer"}
      subtitle={
        customer ? "Modify profile, contact info or credit limits" : "Add customer details, GST & opening balance"
      }
      saveLabel={customer ? "Save Changes" : "Create Customer"}
      texts={texts}
      start={
        customer
          ? fieldsOf(customer, customer.customerType, customer.customerCode, customer.openingBalanceType)
          : blank(businessId)
      }
      groups={groups}
      isNew={!customer}
      hidesCompanyOfPerson
      onSave={save}
      onClose={props.onClose}
    />
  );
}
