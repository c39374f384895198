/** A person of the payroll: name, work and pay; for a new one also the login. */
import { PasswordInput, Select, TextInput } from "@mantine/core";
import {
  type PayrollStaffProfile,
  type RateMode,
  STAFF_PAYROLL_ROLE_TYPES,
  StaffPayrollEngine,
} from "../../../engines/staff/staffPayrollEngine.ts";
import { formatInr, groupIndian, parseAmount, roundRupee } from "../../../shared/money.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import {
  ALL_STAFF_MODULE_KEYS,
  MAX_CO_ADMINS_PER_SHOP,
  STAFF_ROLE_PRESETS,
  type StaffModuleKey,
} from "../../../shared/staffModules.ts";
import { AnswerRow, AnswerRows } from "../../../ui/kit/fields/AnswerRows.tsx";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { useStaffSession } from "../../../ui/staff/useStaffSession.ts";
import { CounterStaffEngine, type StaffAccountRecord } from "../../../utils/counterStaffEngine/index.ts";
import { ModuleTicks } from "../ModuleTicks.tsx";
import { useStaffTrade } from "../staffTrade.ts";
import { mapPayrollRoleToAccessLevel } from "./payrollRules.ts";
import type { Payroll } from "./usePayroll.ts";

interface StaffFormProps {
  payroll: Payroll;
  /** None: somebody new. */
  profile?: PayrollStaffProfile;
  /** Told of a login that was really made, with the id as it was typed. */
  onLoginMade(profile: PayrollStaffProfile, login: StaffAccountRecord, typedId: string): void;
  onClose(): void;
}

interface Fields {
  name: string;
  phone: string;
  email: string;
  loginId: string;
  roleType: string;
  rateMode: RateMode;
  amount: string;
  makesLogin: boolean;
  password: string;
  modules: StaffModuleKey[];
}

const modulesOf = (level: string): StaffModuleKey[] => [
  ...(STAFF_ROLE_PRESETS.find(({ key }) => key === level)?.defaultModules ?? []),
];

const rateNames = { DAILY: "perDayRate", WEEKLY: "weeklySalary", MONTHLY: "monthlySalary" } as const;
const daysIn = { DAILY: 1, WEEKLY: 7, MONTHLY: 30 } as const;

function fieldsOf(profile: PayrollStaffProfile | undefined): Fields {
  const login = { loginId: "", password: "", modules: modulesOf("CASHIER") };
  if (!profile) {
    const person = { name: "", phone: "", email: "", roleType: "CASHIER_MANAGER", rateMode: "MONTHLY" } as const;
    return { ...person, ...login, amount: "15000", makesLogin: true };
  }
  const { name, phone, email = "", roleType, rateMode } = profile;
  const amount = String(profile[rateNames[rateMode]]);
  return { name, phone, email, roleType, rateMode, amount, makesLogin: false, ...login };
}

export function StaffForm({ payroll, profile, onLoginMade, onClose }: StaffFormProps) {
  const { businessId, say } = payroll;
  const form = useForm<Fields>(fieldsOf(profile), ({ name }) => ({ name: !name.trim() && "Staff name is required." }));
  const { values, field } = form;
  const amount = Math.max(0, parseAmount(values.amount));
  const dayRate = roundRupee(amount / daysIn[values.rateMode]);
  const roles = useRoleChoices(businessId, profile);
  const allowedModules = useStaffTrade().offered(values.modules);

  const chooseRole = (roleType: string) => {
    const isCoAdmin = roleType === "CO_ADMIN";
    const modules = isCoAdmin ? [...ALL_STAFF_MODULE_KEYS] : modulesOf(mapPayrollRoleToAccessLevel(roleType));
    form.set({ roleType, modules, ...(isCoAdmin && !profile && { amount: "0" }) });
  };

  const save = async () => {
    const { name, phone, email, loginId, roleType, rateMode, password } = values;
    const roleLabel = STAFF_PAYROLL_ROLE_TYPES.find(({ value }) => value === roleType)?.label;
    let login: StaffAccountRecord | undefined;
    let note = "";
    if (!profile && values.makesLogin && password.trim().length >= 4 && hasLoginId(values)) {
      const account = { name: name.trim(), email, phone, identifier: loginId, password, staffTitle: roleLabel };
      const accessLevel = mapPayrollRoleToAccessLevel(roleType);
      try {
        login = await CounterStaffEngine.addVerifiedStaff(businessId, {
          ...account,
          accessLevel,
          allowedModules,
        });
      } catch (error) {
        note = `Staff saved to payroll, login sync note: ${sentenceOf(error, "check credentials")}`;
      }
    }
    const saved = StaffPayrollEngine.upsertStaffMember(businessId, {
      id: profile?.id,
      name,
      phone,
      email,
      roleType,
      rateMode,
      [rateNames[rateMode]]: amount,
      linkedStaffAccountId: login?.id,
    });
    if (note) say.warning(note);
    else if (login) {
      say.success(`${saved.name} saved with Attendance, Salary (${formatInr(saved.perDayRate)}/day) & Login Access!`);
      onLoginMade(saved, login, loginId);
    } else say.success(`${saved.name} (${saved.roleLabel}) saved at ${formatInr(saved.perDayRate)}/day.`);
  };

  return (
    <FormDialog
      title={profile ? `Edit ${profile.name}` : "Add staff"}
      form={form}
      saveLabel={profile ? "Save" : "Save staff"}
      onSave={save}
      onClose={onClose}
      answers={
        <AnswerRows>
          <AnswerRow label="E-mail" value={values.email || "Nahi likha"}>
            <TextInput type="email" aria-label="E-mail" placeholder="name@example.in" {...field("email")} />
          </AnswerRow>
          {!profile && (
            <AnswerRow label="Staff login" value={loginAnswer(values, allowedModules.length)}>
              <SwitchField label="Login bhi banao" {...form.tick("makesLogin")} />
              {values.makesLogin && (
                <>
                  <TextInput
                    label="Login ID"
                    description="Mobile ya e-mail na ho to"
                    autoComplete="off"
                    {...field("loginId")}
                  />
                  <PasswordInput
                    label="Password / PIN"
                    description="Kam se kam 4 characters"
                    autoComplete="new-password"
                    {...field("password")}
                  />
                  <ModuleTicks value={values.modules} onChange={(modules) => form.set({ modules })} />
                </>
              )}
            </AnswerRow>
          )}
        </AnswerRows>
      }
    >
      <TextInput label="Name" required data-wide="" data-autofocus="" {...field("name")} />
      <TextInput type="tel" label="Mobile" placeholder="10 digit" {...field("phone")} />
      <Select label="Kaam" data={roles} value={values.roleType} onChange={(role) => role && chooseRole(role)} />
      <div data-wide="">
        <ChoiceButtons<RateMode>
          label="Salary kaise"
          items={[
            { value: "MONTHLY", label: "Per month" },
            { value: "WEEKLY", label: "Per week" },
            { value: "DAILY", label: "Per day" },
          ]}
          value={values.rateMode}
          onChange={(rateMode) => form.set({ rateMode })}
        />
      </div>
      <div data-wide="">
        <MoneyField label="Salary" suffix={`₹${groupIndian(dayRate)}/day`} {...field("amount")} />
      </div>
    </FormDialog>
  );
}

const hasLoginId = ({ email, phone, loginId }: Fields): boolean => [email, phone, loginId].some((text) => text.trim());

function loginAnswer(fields: Fields, screens: number): string {
  if (!fields.makesLogin) return "Abhi nahi";
  if (fields.password.trim().length < 4) return "Password likhne par banega";
  return hasLoginId(fields) ? `Banega, ${screens} screens ke saath` : "Mobile ya Login ID likhne par banega";
}

/** Only the first owner makes partners, and the shop has room for two. */
function useRoleChoices(businessId: string, profile: PayrollStaffProfile | undefined) {
  const { isPrimaryOwner } = useStaffSession();
  const partners = CounterStaffEngine.getCachedVerifiedStaff(businessId).filter(
    ({ roleCode, accessLevel }) => roleCode === "CO_ADMIN" || accessLevel === "CO_ADMIN",
  ).length;
  const mayAdd = isPrimaryOwner && partners < MAX_CO_ADMINS_PER_SHOP;
  return STAFF_PAYROLL_ROLE_TYPES.filter(
    ({ value }) => value !== "CO_ADMIN" || mayAdd || profile?.roleType === "CO_ADMIN",
  ).map(({ value, label }) => ({ value, label }));
}
