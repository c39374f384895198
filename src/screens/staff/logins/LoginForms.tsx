/** The forms behind the list of logins: a new one, its rights, its password. */
import { PasswordInput, Select, TextInput } from "@mantine/core";
import { isIndianMobile } from "../../../shared/phones.ts";
import { STAFF_ROLE_PRESETS, type StaffAccessLevel, type StaffModuleKey } from "../../../shared/staffModules.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { CounterStaffEngine, type StaffAccountRecord } from "../../../utils/counterStaffEngine/index.ts";
import { ModuleTicks } from "../ModuleTicks.tsx";
import { rightsAfterRoleChange } from "../roleChange.ts";
import { useStaffTrade } from "../staffTrade.ts";

/**
 * The "!" asserts that the presets hold a CASHIER entry. Were it taken out of the list, the create
 * form would throw on reading cashier.key.
 */
const cashier = STAFF_ROLE_PRESETS.find(({ key }) => key === "CASHIER")!;
/**
 * Counted on the trimmed password in both the create and the reset form, so "  12 " counts as 2
 * and is refused. The two messages spell out the 4 by hand and have to be changed along with it.
 */
const shortest = 4;

/**
 * The fields as typed, all plain text. Trimming the password, sorting e-mail from mobile and
 * filtering the modules wait until save.
 */
interface NewLogin {
  name: string;
  email: string;
  phone: string;
  password: string;
  accessLevel: StaffAccessLevel;
  staffTitle: string;
  modules: StaffModuleKey[];
}

interface CreateLoginFormProps {
  businessId: string;
  /**
   * Gets the record the engine returns, not the typed values, so the caller has the id of the new
   * login.
   */
  onMade(member: StaffAccountRecord): void;
  onClose(): void;
}

export function CreateLoginForm({ businessId, onMade, onClose }: CreateLoginFormProps) {
  const { rolesFor, offered } = useStaffTrade();
  // The second argument gives a message for each field, or false where nothing is wrong. E-mail
  // and mobile are judged together, and the message for both being empty stands under the e-mail
  // field. Modules are judged after offered(), as in save, so ticks which that call drops do not
  // count.
  const form = useForm<NewLogin>(
    {
      name: "",
      email: "",
      phone: "",
      password: "",
      accessLevel: cashier.key,
      staffTitle: cashier.roleTitle,
      modules: [...cashier.defaultModules],
    },
    ({ name, email, phone, password, modules }) => ({
      name: !name.trim() && "Staff ka poora naam darj karein.",
      email: !email.trim() && !phone.trim() && "Kam se kam ek Login Email ID ya 10-digit Mobile Number darj karein.",
      password: password.trim().length < shortest && "Staff password kam se kam 4 characters ka rakhein.",
      modules: offered(modules).length === 0 && "Kam se kam ek module permission checkbox select karein.",
    }),
  );
  const { values, field } = form;
  // Passes true as the third argument, which the edit form leaves out. The whole set of values
  // goes in, and what comes back is merged into the form.
  const choosePreset = (key: string | null) => form.set(rightsAfterRoleChange(key, values, true));
  // Splits off the fields that need work before sending; name, accessLevel and staffTitle travel
  // on in account. With the mobile field empty and "9826000000" typed as e-mail, there is no
  // letter or @, so if isIndianMobile accepts it the pair becomes an empty e-mail and that number.
  const save = async () => {
    const { modules, password, email, phone, ...account } = values;
    // A mobile number that was typed into the first of the two fields is one all the same.
    const [address, mobile] =
      !phone.trim() && !/[a-z@]/i.test(email) && isIndianMobile(email) ? ["", email] : [email, phone];
    const login = { ...account, email: address, phone: mobile };
    // The password is sent trimmed because its length was judged trimmed. The list goes out as
    // allowedModules, the name the account record uses, not as the form's modules.
    const made = { ...login, password: password.trim(), allowedModules: offered(modules) };
    // onMade runs after the engine has answered. If the call fails, the error leaves save and
    // onMade is not reached.
    onMade(await CounterStaffEngine.addVerifiedStaff(businessId, made));
  };
  return (
    <FormDialog
      title="Create New Staff Login & Permissions"
      form={form}
      saveLabel="Create Staff Account & Save Permissions"
      columns={2}
      onSave={save}
      onClose={onClose}
    >
      <TextInput label="Staff Name" required placeholder="Sunil Kumar" data-autofocus="" {...field("name")} />
      <Select
        label="Role Preset"
        data={rolesFor(values.accessLevel)}
        value={values.accessLevel}
        onChange={choosePreset}
      />
      <TextInput
        type="email"
        label="Login Email ID (Email or Mobile required)"
        placeholder="sunil@example.in"
        {...field("email")}
      />
      <TextInput type="tel" label="Mobile Login ID (10-digit)" placeholder="98260 00000" {...field("phone")} />
      <PasswordInput
        label="Admin-Set Login Password"
        required
        placeholder="Min 4 characters"
        autoComplete="new-password"
        {...field("password")}
      />
      <TextInput
        label="Custom Role Title (Optional)"
        placeholder="e.g. Senior Waiter / Counter Cashier"
        {...field("staffTitle")}
      />
      <ModuleTicks
        value={values.modules}
        onChange={(modules) => form.set({ modules })}
        withAll
        error={form.errors.modules || undefined}
      />
    </FormDialog>
  );
}

/**
 * Shared by the edit form and the password form, which both change an existing member by id.
 */
interface MemberFormProps {
  businessId: string;
  member: StaffAccountRecord;
  onSaved(member: StaffAccountRecord): void;
  onClose(): void;
}

export function EditLoginForm({ businessId, member, onSaved, onClose }: MemberFormProps) {
  const { accessLevel, staffTitle, allowedModules } = member;
  // The module list is copied so that ticking does not touch the member's own array. A login
  // without a title starts with the label of its access level, the same words its card shows.
  const form = useForm({
    accessLevel,
    staffTitle: staffTitle || CounterStaffEngine.getAccessLevelMeta(accessLevel).label,
    modules: [...allowedModules],
  });
  const { values } = form;
  const { rolesFor, offered } = useStaffTrade();
  const chooseRole = (key: string | null) => form.set(rightsAfterRoleChange(key, values));
  const save = async () => {
    // A title of nothing but blanks becomes undefined instead of an empty string.
    const changes = { accessLevel: values.accessLevel, staffTitle: values.staffTitle.trim() || undefined };
    const allowed = { allowedModules: offered(values.modules) };
    // Sends the role, title and modules and nothing else; contact details and password have no
    // place in this form.
    onSaved(await CounterStaffEngine.updateVerifiedStaff(businessId, member.id, { ...changes, ...allowed }));
  };
  return (
    <FormDialog
      title={`Edit Staff Account & Module Access — ${member.name}`}
      subtitle="Unchecked modules are completely hidden from sidebar, dashboard & blocked on APIs."
      form={form}
      saveLabel="Save Staff Access"
      columns={2}
      onSave={save}
      onClose={onClose}
    >
      <Select label="Base Role" data={rolesFor(values.accessLevel)} value={values.accessLevel} onChange={chooseRole} />
      <TextInput label="Display Role Title" {...form.field("staffTitle")} />
      <ModuleTicks value={values.modules} onChange={(modules) => form.set({ modules })} />
    </FormDialog>
  );
}

export function PasswordForm({ businessId, member, onSaved, onClose }: MemberFormProps) {
  // Same minimum as for a new login, judged on the trimmed text.
  const form = useForm({ password: "" }, ({ password }) => ({
    password: password.trim().length < shortest && "New password must be at least 4 characters.",
  }));
  const save = async () => {
    // Trimmed again so that what is stored is what was measured: " abcd " passes with 4 characters
    // and is sent as "abcd".
    const password = form.values.password.trim();
    // The update holds the password alone, so rights and status are not part of it. The returned
    // record goes to onSaved, which the panel uses to open the share dialog.
    onSaved(await CounterStaffEngine.updateVerifiedStaff(businessId, member.id, { password }));
  };
  return (
    <FormDialog
      title={`Reset Password — ${member.name}`}
      form={form}
      saveLabel="Save New Password"
      onSave={save}
      onClose={onClose}
    >
      <PasswordInput
        label="New Password (Min 4 characters)"
        required
        placeholder="Enter new staff password"
        autoComplete="new-password"
        data-autofocus=""
        {...form.field("password")}
      />
    </FormDialog>
  );
}
