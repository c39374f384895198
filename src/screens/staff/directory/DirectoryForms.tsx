/** The forms of the staff directory. */
import { Checkbox, MultiSelect, Select, TextInput } from "@mantine/core";
import {
  type EmployeeProfile,
  PERMISSION_CATALOGUE,
  type StaffActor,
  StaffRbacEngine as staff,
} from "../../../engines/staffRoles/index.ts";
import { groupedBy } from "../../../shared/lists.ts";
import { AnswerRow, AnswerRows } from "../../../ui/kit/fields/AnswerRows.tsx";
import { type Form, useForm } from "../../../ui/kit/hooks/useForm.ts";
import type { Toasts } from "../../../ui/kit/hooks/useToast.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import styles from "./Directory.module.css";

interface FormProps {
  businessId: string;
  actor: StaffActor;
  say: Toasts;
  onClose(): void;
}

/**
 * What a form must hold to use PlaceRows. An empty string means that nothing was chosen.
 */
interface Place {
  departmentId: string;
  branchId: string;
  counterId: string;
}

/**
 * Leaves out the fields without a value: { branchId: "", counterId: "C1" } becomes { counterId:
 * "C1" }. A new record is thus sent without empty strings. The cast brings back the key names that
 * Object.fromEntries loses.
 */
const filled = <V extends object>(fields: V): Partial<V> =>
  Object.fromEntries(Object.entries(fields).filter(([, text]) => text)) as Partial<V>;

/**
 * Read from the engine whenever a form renders, in the value and label shape that the selects
 * need.
 */
const roleChoices = (businessId: string) =>
  staff.getRoles(businessId).map(({ roleId, name }) => ({ value: roleId, label: name }));

/**
 * Shared by the employee and the invitation form, whose other fields differ; V lets it take any
 * form that has the three place fields. The select speaks of null where the form holds "", so the
 * value is turned one way for showing and the other way when the choice is cleared.
 */
function PlaceRows<V extends Place>({ businessId, form }: { businessId: string; form: Form<V> }) {
  const { departmentId, branchId, counterId } = form.values;
  const departments = staff.getDepartments(businessId);
  // With no department chosen, or an id that the list does not hold, this is undefined and the row
  // reads "General Operations".
  const department = departments.find((known) => known.departmentId === departmentId);
  return (
    <>
      <AnswerRow label="Department" value={department?.name ?? "General Operations"}>
        <Select
          aria-label="Department"
          clearable
          data={departments.map((known) => ({ value: known.departmentId, label: known.name }))}
          value={departmentId || null}
          onChange={(chosen) => form.set({ departmentId: chosen ?? "" } as Partial<V>)}
        />
      </AnswerRow>
      <AnswerRow label="Branch & counter" value={[branchId || "All Branches", counterId || "All Counters"].join(", ")}>
        <TextInput label="Branch" {...form.field("branchId")} value={branchId} />
        <TextInput label="Counter" {...form.field("counterId")} value={counterId} />
      </AnswerRow>
    </>
  );
}

/**
 * One form for both jobs: with an employee it starts from his values and updates him, without one
 * it starts blank and creates.
 */
export function EmployeeForm({
  businessId,
  actor,
  employee,
  say,
  onClose,
}: FormProps & { employee?: EmployeeProfile }) {
  // Absent details become empty strings, so the text fields have a value from the start; save
  // turns them back into absent ones in its own way for each job.
  const form = useForm({
    firstName: employee?.firstName ?? "",
    lastName: employee?.lastName ?? "",
    phone: employee?.phone ?? "",
    email: employee?.email ?? "",
    employeeCode: employee?.employeeCode ?? "",
    designationTitle: employee?.designationTitle ?? "",
    employmentType: employee?.employmentType ?? "FULL_TIME",
    departmentId: employee?.departmentId ?? "",
    branchId: employee?.branchId ?? "",
    counterId: employee?.counterId ?? "",
    assignedRoleIds: employee?.assignedRoleIds ?? ([] as string[]),
  });
  const { values, field } = form;
  const save = () => {
    // The first six are required or have a preset choice. The rest, namely code, designation,
    // department, branch and counter, may be left empty and are gathered in others for separate
    // treatment.
    const { firstName, lastName, email, phone, employmentType, assignedRoleIds, ...others } = values;
    // Any empty text among the four stops the save: a sentence is returned before the engine is
    // called. After a save nothing is returned.
    if (![firstName, lastName, email, phone].every(Boolean)) {
      return "Please provide first name, last name, email and phone.";
    }
    // An empty list counts as true in JavaScript, so the test above would let it through; the
    // roles need this look at their length.
    if (assignedRoleIds.length === 0) return "Please assign at least one role.";
    const named = { firstName, lastName, email, phone, employmentType, assignedRoleIds };
    if (employee) {
      // What was emptied is taken away, or a branch once given would hold for good.
      const places = Object.fromEntries(Object.entries(others).map(([name, text]) => [name, text || undefined]));
      // An emptied counter arrives as counterId: undefined with its key still there, which tells
      // the engine about the change. Using filled() here would drop the key, and the update would
      // not mention the counter.
      staff.updateEmployee(businessId, employee.employeeId, { ...named, ...places }, actor);
      say.success("Employee profile updated.");
    } else {
      // For a new employee there is nothing to take away, so empty fields are left out altogether.
      // A blank code is one of them; the form shows it as "Apne aap".
      staff.createEmployee(businessId, { ...named, ...filled(others) }, actor);
      say.success("Employee profile created successfully.");
    }
  };
  return (
    <FormDialog
      title={employee ? `Edit ${employee.displayName}` : "New employee"}
      form={form}
      saveLabel="Save employee"
      onSave={save}
      onClose={onClose}
      answers={
        <AnswerRows>
          <PlaceRows businessId={businessId} form={form} />
          <AnswerRow label="Code & employment" value={`${values.employeeCode || "Apne aap"}, ${values.employmentType}`}>
            <TextInput label="Employee code" {...field("employeeCode")} />
            <Select
              label="Employment"
              data={["FULL_TIME", "PART_TIME", "CONTRACT", "TRAINEE"]}
              {...field("employmentType")}
            />
          </AnswerRow>
        </AnswerRows>
      }
    >
      <TextInput label="First name" required data-autofocus="" {...field("firstName")} />
      <TextInput label="Last name" required {...field("lastName")} />
      <TextInput type="tel" label="Phone" required {...field("phone")} />
      <TextInput type="email" label="E-mail" required {...field("email")} />
      <MultiSelect
        label="Roles"
        required
        data={roleChoices(businessId)}
        value={values.assignedRoleIds}
        onChange={(assignedRoleIds) => form.set({ assignedRoleIds })}
      />
      <TextInput label="Designation" {...field("designationTitle")} />
    </FormDialog>
  );
}

/**
 * Grouped once when the module loads, as the catalogue is the same for each business. Spreading
 * gives a list of category and permissions pairs, which the form can map over.
 */
const byCategory = [...groupedBy(PERMISSION_CATALOGUE, ({ category }) => category)];

/**
 * The ticked permissions are held as a list of ids in the form's values, so the count on the save
 * button follows each tick.
 */
export function RoleForm({ businessId, actor, say, onClose }: FormProps) {
  const form = useForm({ name: "", description: "", permissions: [] as string[] });
  const { values, field } = form;
  const toggle = (id: string) => {
    const { permissions } = values;
    const isHeld = permissions.includes(id);
    // Builds a new list and leaves the old one as it was. From ["a", "b"], toggling "a" gives
    // ["b"]; toggling it again gives ["b", "a"], so the order is that of ticking.
    form.set({ permissions: isHeld ? permissions.filter((held) => held !== id) : [...permissions, id] });
  };
  const save = () => {
    const { name, description, permissions } = values;
    // A name of spaces alone counts as missing, and a role needs at least one permission; either
    // gap returns the sentence before the engine is called.
    if (!name.trim() || permissions.length === 0) return "Provide role name and select at least one permission.";
    staff.createCustomRole(businessId, name, description, permissions, actor);
    say.success("Custom role created successfully.");
  };
  return (
    <FormDialog
      title="New custom role"
      form={form}
      saveLabel={`Create role (${values.permissions.length})`}
      columns={2}
      onSave={save}
      onClose={onClose}
    >
      <TextInput label="Role name" required data-autofocus="" {...field("name")} />
      <TextInput label="Description" {...field("description")} />
      <div className={styles.choices} data-wide="">
        {byCategory.map(([category, permissions]) => (
          <fieldset key={category}>
            <legend>{category}</legend>
            <div className={styles.ticks}>
              {permissions.map(({ id, name, description, isDangerous }) => (
                <Checkbox
                  key={id}
                  label={isDangerous ? `${name} (sensitive)` : name}
                  description={description}
                  checked={values.permissions.includes(id)}
                  onChange={() => toggle(id)}
                />
              ))}
            </div>
          </fieldset>
        ))}
      </div>
    </FormDialog>
  );
}

/**
 * Collects a person's name, contact, roles and place, and hands them to inviteStaffMember;
 * createEmployee is not called here.
 */
export function InvitationForm({ businessId, actor, say, onClose }: FormProps) {
  const form = useForm({
    fullName: "",
    email: "",
    phone: "",
    roleIds: [] as string[],
    departmentId: "",
    branchId: "",
    counterId: "",
  });
  const { values, field } = form;
  const save = () => {
    // Splits off the three required fields. Phone, department, branch and counter remain in
    // others, and filled() drops those left empty.
    const { fullName, email, roleIds, ...others } = values;
    // Spaces alone do not pass for a name or an e-mail. The roles are a list and are judged by
    // their length.
    if (!fullName.trim() || !email.trim() || roleIds.length === 0)
      return "Name, email and at least one role are required.";
    staff.inviteStaffMember(businessId, { fullName, email, roleIds, ...filled(others) }, actor);
    say.success(`Staff invitation dispatched to ${email}`);
  };
  return (
    <FormDialog
      title="Staff invitation"
      subtitle="Only recorded here; no message is sent."
      form={form}
      saveLabel="Record invitation"
      onSave={save}
      onClose={onClose}
      answers={
        <AnswerRows>
          <PlaceRows businessId={businessId} form={form} />
        </AnswerRows>
      }
    >
      <TextInput label="Full name" required data-autofocus="" {...field("fullName")} />
      <TextInput type="email" label="E-mail" required {...field("email")} />
      <TextInput type="tel" label="Phone" {...field("phone")} />
      <MultiSelect
        label="Roles"
        required
        data={roleChoices(businessId)}
        value={values.roleIds}
        onChange={(roleIds) => form.set({ roleIds })}
      />
    </FormDialog>
  );
}

/**
 * Goes without an actor, since createDepartment is not given one.
 */
export function DepartmentForm({ businessId, say, onClose }: Omit<FormProps, "actor">) {
  // The second argument holds a rule for each required field. A rule gives false when the field is
  // fine and its sentence when it is blank, so a code of two spaces yields the sentence about the
  // code. The save below has no check of its own and depends on these rules.
  const form = useForm({ name: "", code: "", description: "" }, ({ name, code }) => ({
    name: !name.trim() && "Department ka naam likhein.",
    code: !code.trim() && "Ek chhota code likhein.",
  }));
  const save = () => {
    const { name, code, description } = form.values;
    // Spaces around the texts are cut off here, so " BAKERY " is stored as "BAKERY". The form's
    // own values keep them, which is why the message below trims the name again.
    staff.createDepartment(businessId, name.trim(), code.trim(), description.trim());
    say.success(`Department ${name.trim()} added.`);
  };
  return (
    <FormDialog title="Add department" form={form} saveLabel="Add department" onSave={save} onClose={onClose}>
      <TextInput label="Name" required data-autofocus="" {...form.field("name")} />
      <TextInput label="Code" required placeholder="BAKERY" {...form.field("code")} />
      <TextInput label="Description" {...form.field("description")} />
    </FormDialog>
  );
}
