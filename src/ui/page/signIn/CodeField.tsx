import { TextInput } from "@mantine/core";

/** The six digits of an e-mailed code; anything else that is typed or pasted falls away. */
export function CodeField({ value, onChange }: { value: string; onChange(code: string): void }) {
  return (
    <TextInput
      label="6-digit code"
      placeholder="······"
      inputMode="numeric"
      autoComplete="one-time-code"
      autoFocus
      required
      withAsterisk={false}
      value={value}
      onChange={(event) => onChange(event.currentTarget.value.replace(/\D/g, "").slice(0, 6))}
    />
  );
}
