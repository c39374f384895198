/** Who a customer or supplier is: what is typed each time at the left, the rest as answers at the right. */
import { Select, Textarea, TextInput } from "@mantine/core";
import type { ReactNode } from "react";
import { creditLimitText } from "../../../shared/khata.ts";
import { formatInr, parseAmount } from "../../../shared/money.ts";
import { isValidMobileNumber, isValidOptionalEmail, isValidOptionalGstin } from "../../../shared/phones.ts";
import { AnswerRow, AnswerRows } from "../../../ui/kit/fields/AnswerRows.tsx";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { NumberField } from "../../../ui/kit/fields/NumberField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import type { SaveResult } from "../../../ui/kit/hooks/useSaving.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import type { Party, PartyGroup, PartyType, TaxRegistrationType } from "../../../utils/parties/types.ts";

/** Everything as typed; the engine trims texts and reads amounts. */
export interface PartyFields {
  name: string;
  companyName: string;
  kind: PartyType;
  groupId: string;
  code: string;
  contactPerson: string;
  mobile: string;
  alternateMobile: string;
  email: string;
  address: string;
  city: string;
  state: string;
  postalCode: string;
  country: string;
  gstin: string;
  taxRegistrationType: TaxRegistrationType;
  creditLimit: string;
  creditDays: string;
  openingBalance: string;
  openingBalanceType: string;
  notes: string;
}

type Worded = { [Field in keyof PartyFields]: string };

export interface PartyFormTexts {
  labels: Worded;
  placeholders: Partial<Worded>;
  hints: Partial<Worded>;
  kinds: readonly { value: PartyType; label: string }[];
  taxTypes: readonly { value: TaxRegistrationType; label: string }[];
  balanceTypes: readonly { value: string; label: string }[];
  /** What the answers are about. */
  sections: { code: string; contact: string; tax: string; credit: string; opening: string };
  openingNotice: string;
}

interface PartyFormProps {
  title: string;
  subtitle: string;
  saveLabel: string;
  texts: PartyFormTexts;
  start: PartyFields;
  groups: readonly PartyGroup[];
  /** A changed party keeps its code and its opening balance. */
  isNew: boolean;
  /** A person has no company name. */
  hidesCompanyOfPerson?: boolean;
  /** Stands above the fields, such as a warning about who is there already. */
  notice?(typed: PartyFields): ReactNode;
  onSave(typed: PartyFields): SaveResult;
  onClose(): void;
}

/** What a new one begins with, whether customer or supplier. */
export const blankFields = {
  name: "",
  companyName: "",
  groupId: "",
  contactPerson: "",
  mobile: "",
  alternateMobile: "",
  email: "",
  address: "",
  city: "",
  state: "",
  postalCode: "",
  country: "India",
  gstin: "",
  openingBalance: "0",
  notes: "",
};

export const fieldsOf = (party: Party, kind: PartyType, code: string, openingBalanceType: string): PartyFields => ({
  name: party.name,
  companyName: party.companyName,
  kind,
  groupId: party.groupId,
  code,
  contactPerson: party.contactPerson,
  mobile: party.mobile,
  alternateMobile: party.alternateMobile,
  email: party.email,
  address: party.address,
  city: party.city,
  state: party.state,
  postalCode: party.postalCode,
  country: party.country || "India",
  gstin: party.gstin,
  taxRegistrationType: party.taxRegistrationType || "UNREGISTERED",
  creditLimit: String(party.creditLimit),
  creditDays: String(party.creditDays),
  openingBalance: String(party.openingBalance),
  openingBalanceType,
  notes: party.notes,
});

export function PartyForm(props: PartyFormProps) {
  const { texts, start, isNew, groups } = props;
  const { labels, placeholders, hints, sections } = texts;
  const form = useForm({ ...start, groupId: start.groupId || (groups[0]?.id ?? "") }, (typed) => ({
    name: !typed.name.trim() && "Naam likhein.",
    mobile: !isValidMobileNumber(typed.mobile) && "10 ankon ka mobile number likhein.",
    email: !isValidOptionalEmail(typed.email) && "E-mail aise likhein: naam@example.com",
    gstin: !isValidOptionalGstin(typed.gstin) && "GSTIN mein 15 akshar hote hain, jaise 07AAAAA0000A1Z5.",
    creditDays: parseAmount(typed.creditDays) > 365 && "365 din se zyada nahi.",
  }));
  const { values } = form;
  const text = (name: keyof PartyFields) => ({
    label: labels[name],
    placeholder: placeholders[name],
    description: hints[name],
    ...form.field(name),
  });
  // A new shop has none to choose from.
  const hasGroups = groups.length > 0;
  const hasCompany = !props.hidesCompanyOfPerson || values.kind === "BUSINESS";
  const written = (...parts: string[]) => parts.filter((part) => part.trim()).join(", ") || "Nahi likha";

  return (
    <FormDialog
      title={props.title}
      subtitle={props.subtitle}
      form={form}
      saveLabel={props.saveLabel}
      onSave={props.onSave}
      onClose={props.onClose}
      answers={
        <AnswerRows>
          <AnswerRow
            label={sections.contact}
            value={written(values.email, values.address, values.city, values.state, values.postalCode)}
          >
            <TextInput type="email" {...text("email")} />
            <Textarea autosize minRows={2} {...text("address")} />
            <TextInput {...text("city")} />
            <TextInput {...text("state")} />
            <TextInput inputMode="numeric" {...text("postalCode")} />
            <TextInput {...text("country")} />
            <TextInput type="tel" inputMode="tel" {...text("alternateMobile")} />
          </AnswerRow>
          <AnswerRow
            label={sections.tax}
            value={
              values.gstin || texts.taxTypes.find(({ value }) => value === values.taxRegistrationType)?.label || "GSTIN"
            }
          >
            <TextInput
              {...text("gstin")}
              maxLength={15}
              onChange={(event) => form.set({ gstin: event.currentTarget.value.toUpperCase() })}
            />
            <Select allowDeselect={false} data={texts.taxTypes} {...text("taxRegistrationType")} />
          </AnswerRow>
          <AnswerRow
            label={sections.credit}
            value={[
              creditLimitText(parseAmount(values.creditLimit)),
              `${parseAmount(values.creditDays)} din`,
              ...(values.notes.trim() ? [values.notes] : []),
            ].join(" · ")}
          >
            <MoneyField label={labels.creditLimit} {...form.field("creditLimit")} />
            <Hint text={hints.creditLimit} />
            <NumberField decimals={0} label={labels.creditDays} {...form.field("creditDays")} />
            <Hint text={hints.creditDays} />
            <Textarea autosize minRows={2} {...text("notes")} />
          </AnswerRow>
          {isNew && (
            <AnswerRow
              label={sections.opening}
              value={
                parseAmount(values.openingBalance) > 0
                  ? `${formatInr(parseAmount(values.openingBalance))} ${values.openingBalanceType}`
                  : "Kuch baaki nahi"
              }
            >
              <Hint text={texts.openingNotice} />
              <MoneyField label={labels.openingBalance} {...form.field("openingBalance")} />
              <Select allowDeselect={false} data={texts.balanceTypes} {...text("openingBalanceType")} />
            </AnswerRow>
          )}
          {isNew && (
            <AnswerRow label={sections.code} value={values.code || "Apne aap banega"}>
              <TextInput
                {...text("code")}
                onChange={(event) => form.set({ code: event.currentTarget.value.toUpperCase() })}
              />
            </AnswerRow>
          )}
        </AnswerRows>
      }
    >
      {props.notice?.(values)}
      <div data-wide>
        <ChoiceButtons
          label={labels.kind}
          items={texts.kinds}
          value={values.kind}
          onChange={form.field("kind").onChange}
        />
      </div>
      <TextInput data-wide data-autofocus withAsterisk {...text("name")} />
      {hasCompany && <TextInput data-wide {...text("companyName")} />}
      <TextInput type="tel" inputMode="tel" withAsterisk data-wide={hasGroups ? undefined : ""} {...text("mobile")} />
      {hasGroups && (
        <Select
          allowDeselect={false}
          data={groups.map(({ id, name }) => ({ value: id, label: name }))}
          {...text("groupId")}
          value={values.groupId || null}
        />
      )}
      <TextInput data-wide {...text("contactPerson")} />
    </FormDialog>
  );
}

const Hint = ({ text }: { text: string | undefined }) => (text ? <small>{text}</small> : null);
