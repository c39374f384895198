import { type ChangeEvent, useState } from "react";

type TypedInto = ChangeEvent<HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement>;

/** A sentence for each field that is not right yet; nothing, or `false`, for the others. */
export type FieldErrors<V> = { readonly [Name in keyof V]?: string | false | undefined };

export interface Form<V extends object> {
  values: V;
  errors: FieldErrors<V>;
  /** Fills several fields at once, as when a chosen product brings its price along. */
  set(changes: Partial<V>): void;
  /** `<TextInput label="Name" {...form.field("name")} />`; fits the library's fields as well as the kit's. */
  field<Name extends keyof V>(
    name: Name,
  ): { value: V[Name]; error: string | undefined; onChange(typed: V[Name] | string | null | TypedInto): void };
  /** `<SwitchField label="GST included" {...form.tick("isInclusive")} />` */
  tick(name: keyof V): { checked: boolean; onChange(checked: boolean): void };
  /** Whether everything is right; what is not says so under its field. */
  check(): boolean;
  /** Puts an engine's refusal under the fields that it speaks of. */
  refuse(errors: FieldErrors<V>): void;
}

/**
 * What a form holds while somebody fills it in. `start` counts once, when the form opens; `rules` are asked when it is
 * sent, and a field's sentence goes as soon as the field changes.
 */
export function useForm<V extends object>(start: V, rules?: (values: V) => FieldErrors<V>): Form<V> {
  const [values, setValues] = useState(start);
  const [errors, setErrors] = useState<FieldErrors<V>>({});
  const set = (changes: Partial<V>) => {
    setValues((before) => ({ ...before, ...changes }));
    setErrors((before) => ({ ...before, ...Object.fromEntries(Object.keys(changes).map((name) => [name, false])) }));
  };
  return {
    values,
    errors,
    set,
    field: (name) => ({
      value: values[name],
      error: errors[name] || undefined,
      onChange: (typed) => set({ [name]: typedText(typed) } as Partial<V>),
    }),
    tick: (name) => ({
      checked: Boolean(values[name]),
      onChange: (checked) => set({ [name]: checked } as Partial<V>),
    }),
    check: () => {
      const found = rules?.(values) ?? {};
      setErrors(found);
      return !Object.values(found).some(Boolean);
    },
    refuse: setErrors,
  };
}

/** Fields tell of a change by an event or by the new value; a choice that was cleared is an empty text. */
function typedText(typed: unknown): unknown {
  if (typeof typed === "object" && typed && "currentTarget" in typed) return (typed as TypedInto).currentTarget.value;
  return typed ?? "";
}
