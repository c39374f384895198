/** The login of somebody on the payroll: his rights, a new password, or his first login. */
import { PasswordInput, Select, TextInput } from "@mantine/core";
import { type PayrollStaffProfile, StaffPayrollEngine } from "../../../engines/staff/staffPayrollEngine.ts";
import { STAFF_ROLE_PRESETS, type StaffAccessLevel, type StaffModuleKey } from "../../../shared/staffModules.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { CounterStaffEngine, type StaffAccountRecord } from "../../../utils/counterStaffEngine/index.ts";
import { ModuleTicks } from "../ModuleTicks.tsx";
import { rightsAfterRoleChange } from "../roleChange.ts";
import { useStaffTrade } from "../staffTrade.ts";
import { mapPayrollRoleToAccessLevel } from "./payrollRules.ts";
import type { Payroll } from "./usePayroll.ts";

interface LoginAccessFormProps {
  payroll: Payroll;
  profile: PayrollStaffProfile;
  /**
   * Gets both records, since creating a login also changes the payroll profile.
   */
  onSaved(profile: PayrollStaffProfile, login: StaffAccountRecord): void;
  onClose(): void;
}

interface Fields {
  email: string;
  phone: string;
  password: string;
  accessLevel: StaffAccessLevel;
  staffTitle: string;
  modules: StaffModuleKey[];
}

/**
 * Counted after trimming. For an existing login it applies only if something was typed.
 */
const minimum = 4;

/**
 * One form for two cases, decided by login: with one it updates rights and perhaps the password,
 * without one it creates an account and links it to the payroll profile.
 */
export function LoginAccessForm({ payroll, profile, onSaved, onClose }: LoginAccessFormProps) {
  const { businessId, say } = payroll;
  // The match also tells whether the name was all that agreed. Such a match is used for the
  // subtitle alone, and the form then behaves as for somebody with no login.
  const found = payroll.loginOf(profile);
  // Two people can have one name: what a name alone has found is never changed from here.
  const login = found?.isByNameOnly ? undefined : found?.login;
  // An existing login's level wins over the payroll role, which is mapped to a level only for a
  // first login.
  const level = login?.accessLevel ?? mapPayrollRoleToAccessLevel(profile.roleType);
  const preset = STAFF_ROLE_PRESETS.find(({ key }) => key === level);
  // Each text takes the first value that is not empty: the login's, then the profile's. Modules
  // fall back from the login to the preset and last to two fixed keys; since ?? is used there, a
  // login with an empty list keeps it empty. The list is copied so that ticking leaves the source
  // alone.
  const form = useForm<Fields>({
    email: login?.email || profile.email || "",
    phone: login?.phoneNumber || profile.phone,
    password: "",
    accessLevel: level,
    staffTitle: login?.staffTitle || preset?.roleTitle || profile.roleLabel,
    modules: [...(login?.allowedModules ?? preset?.defaultModules ?? ["DASHBOARD", "POS_BILLING"])],
  });
  const { values, field } = form;
  const { rolesFor, offered } = useStaffTrade();

  // Returns a sentence when it refuses and nothing when it is done.
  const save = async () => {
    const { accessLevel, staffTitle, modules, email, phone } = values;
    const password = values.password.trim();
    // Built once for both branches, so an updated and a new login get their title and modules by
    // the same rules.
    const rights = { accessLevel, staffTitle: staffTitle.trim() || undefined, allowedModules: offered(modules) };
    if (login) {
      // Dropped without a word, the old one would go on opening the shop.
      if (password && password.length < minimum) return "New password must be at least 4 characters.";
      // Spreading an empty string adds no key, so with the field left blank the update carries no
      // password at all. E-mail and mobile are not sent either, matching their disabled fields.
      const changes = { ...rights, ...(password && { password }) };
      const changed = await CounterStaffEngine.updateVerifiedStaff(businessId, login.id, changes);
      say.success(`Updated login & module permissions for ${profile.name}.`);
      // void drops whatever onSaved returns, so it cannot be taken for a refusal.
      return void onSaved(profile, changed);
    }
    // Checked before anything is written: first some way to sign in, then the password. " 123 " is
    // trimmed to 3 characters and refused.
    if (!email.trim() && !phone.trim()) return "Enter Login Email or 10-digit Mobile Number.";
    if (password.length < minimum) return "Set a Password / PIN (minimum 4 characters) to create Login ID.";
    const account = { name: profile.name, email, phone, password, ...rights };
    // The account comes first because the payroll record needs its id. If this call fails, the
    // profile is left untouched.
    const made = await CounterStaffEngine.addVerifiedStaff(businessId, account);
    // Writes the link that ties the person to his login by id instead of by name. A typed mobile
    // or e-mail replaces the profile's; a blank one keeps what was there.
    const linked = StaffPayrollEngine.upsertStaffMember(businessId, {
      ...profile,
      phone: phone || profile.phone,
      email: email || profile.email,
      linkedStaffAccountId: made.id,
    });
    say.success(`Created Login ID & Module Access for ${profile.name}!`);
    return void onSaved(linked, made);
  };

  return (
    <FormDialog
      title={`${login ? "Login access" : "New login"}: ${profile.name}`}
      subtitle={found?.isByNameOnly ? `A login named ${found.login.name} exists; it is not linked to this person.` : ""}
      form={form}
      saveLabel={login ? "Save access" : "Create login"}
      columns={2}
      onSave={save}
      onClose={onClose}
    >
      <TextInput type="email" label="Login e-mail" disabled={!!login} {...field("email")} />
      <TextInput type="tel" label="Login mobile" disabled={!!login} {...field("phone")} />
      <Select
        label="Rights like"
        data={rolesFor(values.accessLevel)}
        value={values.accessLevel}
        onChange={(key) => form.set(rightsAfterRoleChange(key, values, !login))}
      />
      <TextInput label="Title" {...field("staffTitle")} />
      <PasswordInput
        label={login ? "New password / PIN" : "Password / PIN"}
        description={login ? "Khaali chhodo to purana chalega" : "Kam se kam 4 characters"}
        autoComplete="new-password"
        data-wide=""
        {...field("password")}
      />
      <ModuleTicks value={values.modules} onChange={(modules) => form.set({ modules })} withAll />
    </FormDialog>
  );
}
