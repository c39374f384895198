import { changeSupplier } from "../../../engines/account/changeParty.ts";
import { type Supplier, type SupplierOpeningType, supplierEngine } from "../../../engines/suppliers/index.ts";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { bookAndSave } from "../../../utils/books/bookAndSave.ts";
import type { PartyActor } from "../../../utils/parties/types.ts";
import { blankFields, fieldsOf, type PartyFields, PartyForm, type PartyFormTexts } from "../parties/PartyForm.tsx";

interface SupplierFormModalProps {
  businessId: string;
  user: PartyActor;
  /** The supplier to edit; absent for a new one. */
  supplier?: Supplier | undefined;
  onClose(): void;
}

const texts: PartyFormTexts = {
  labels: {
    kind: "Supplier Type",
    code: "Custom Supplier Code (Optional)",
    name: "Supplier Display Name",
    companyName: "Registered Company Name",
    groupId: "Supplier Group",
    mobile: "Primary Mobile",
    email: "Email Address",
    contactPerson: "Contact Person Name",
    address: "Street Address",
    city: "City",
    state: "State",
    postalCode: "Postal Code",
    country: "Country",
    alternateMobile: "Alternate Mobile",
    taxRegistrationType: "GST Registration Type",
    gstin: "GSTIN (15-digit Tax Identification)",
    creditLimit: "Credit Limit (₹)",
    creditDays: "Credit Payment Window (Days)",
    notes: "Internal Notes / Reminders",
    openingBalance: "Opening Balance Amount (₹)",
    openingBalanceType: "Balance Type",
  },
  placeholders: {
    name: "e.g. Green Meadow Dairy",
    companyName: "e.g. Green Meadow Dairy Farms Pvt Ltd",
    mobile: "e.g. 98120 00201",
    email: "e.g. orders@example.com",
    contactPerson: "e.g. Suresh Yadav",
    address: "Factory/Godown/Office Street Address...",
    city: "e.g. Karnal",
    state: "e.g. Haryana",
    postalCode: "e.g. 132001",
    alternateMobile: "e.g. 98120 00202",
    gstin: "e.g. 06AAAAA0000A1Z5",
    code: "Leave empty for auto-generated code (e.g. SUP-00001)",
    notes: "Add internal vendor notes, preferred bank account details, or delivery preferences...",
  },
  hints: {
    code: "Supplier codes are unique within your business tenant.",
    creditLimit: "Maximum approved credit balance allowed with this vendor.",
    creditDays: "Standard credit payment due period (e.g. Net 30 days).",
  },
  kinds: [
    { value: "BUSINESS", label: "Business Entity / Firm" },
    { value: "INDIVIDUAL", label: "Individual Vendor / Proprietor" },
  ],
  taxTypes: [
    { value: "REGISTERED_REGULAR", label: "Registered Regular" },
    { value: "REGISTERED_COMPOSITION", label: "Registered Composition" },
    { value: "UNREGISTERED", label: "Unregistered Vendor" },
    { value: "CONSUMER", label: "Consumer" },
    { value: "OVERSEAS", label: "Overseas Import Vendor" },
    { value: "SPECIAL_ECONOMIC_ZONE", label: "Special Economic Zone (SEZ)" },
  ],
  balanceTypes: [
    { value: "PAYABLE", label: "PAYABLE (We owe this supplier money)" },
    { value: "ADVANCE", label: "ADVANCE (We paid advance money to supplier)" },
  ],
  sections: {
    code: "Supplier Code",
    contact: "Contact & Address",
    tax: "GST & Tax Registration",
    credit: "Credit Limit & Payment Terms",
    opening: "Opening Balance",
  },
  openingNotice:
    "Entering an opening balance will automatically post an immutable OPENING_BALANCE transaction into the controlled " +
    "Supplier Ledger.",
};

const blank: PartyFields = {
  ...blankFields,
  kind: "BUSINESS",
  code: "",
  taxRegistrationType: "REGISTERED_REGULAR",
  creditLimit: "100000",
  creditDays: "30",
  openingBalanceType: "PAYABLE",
};

export function SupplierFormModal({ businessId, user, supplier, onClose }: SupplierFormModalProps) {
  const groups = supplierEngine.getActiveSupplierGroups(businessId);
  const save = ({ kind, code, openingBalance, openingBalanceType, ...details }: PartyFields) => {
    const changes = { ...details, supplierType: kind };
    return bookAndSave(businessId, undefined, () =>
      supplier
        ? changeSupplier(businessId, user, supplier.id, changes)
        : supplierEngine.createSupplier(businessId, user, {
            ...changes,
            openingBalance,
            openingBalanceType: openingBalanceType as SupplierOpeningType,
            customSupplierCode: code,
          }),
    );
  };
  return (
    <PartyForm
      title={supplier ? `Edit Supplier: ${supplier.supplierCode || supplier.name}` : "Create New Supplier"}
      subtitle={
        supplier
          ? "Update vendor details, tax info, and credit terms"
          : "Register a new vendor/supplier in your business database"
      }
      saveLabel={supplier ? "Save Supplier Updates" : "Create Supplier Record"}
      texts={texts}
      start={
        supplier ? fieldsOf(supplier, supplier.supplierType, supplier.supplierCode, supplier.openingBalanceType) : blank
      }
      groups={groups}
      isNew={!supplier}
      notice={supplier ? undefined : (typed) => <Duplicates businessId={businessId} typed={typed} />}
      onSave={save}
      onClose={onClose}
    />
  );
}

/** Says while somebody types that the vendor may be there already. It blocks nothing. */
function Duplicates({ businessId, typed }: { businessId: string; typed: PartyFields }) {
  const { name, companyName, mobile, email, gstin } = typed;
  const isWorthALook =
    mobile.length >= 10 || email.includes("@") || gstin.length >= 10 || companyName.length >= 3 || name.length >= 3;
  const matches = isWorthALook
    ? supplierEngine.findDuplicateSuppliers(businessId, { name, companyName, mobile, email, gstin }).matches
    : [];
  if (matches.length === 0) return null;
  return (
    <div data-wide className={formStyles.advice} role="status">
      <b>Potential Duplicate Suppliers Detected:</b>
      {matches.slice(0, 3).map(({ supplier, matchReasons }) => (
        <p key={supplier.id}>
          {supplier.name}: {matchReasons.join(", ")}
        </p>
      ))}
    </div>
  );
}
