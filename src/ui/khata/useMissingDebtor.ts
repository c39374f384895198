import { useEffect, useRef } from "react";
import { hasTenDigits } from "../../shared/phones.ts";

/**
 * For the fields of name and mobile. When a bill on credit was refused because one of them is missing, that field has
 * the focus, and the cashier types on. `refused` is another value with each refusal.
 */
export function useMissingDebtor(refused: string | number | undefined, person: { name: string; phone: string }) {
  const name = useRef<HTMLInputElement>(null);
  const phone = useRef<HTMLInputElement>(null);
  const lacksName = !!refused && !person.name.trim();
  const lacksPhone = !!refused && !hasTenDigits(person.phone);
  // biome-ignore lint/correctness/useExhaustiveDependencies: at each refusal, and not with each letter
  useEffect(() => {
    if (lacksName) name.current?.focus();
    else if (lacksPhone) phone.current?.focus();
  }, [refused]);
  return {
    name: { ref: name, error: lacksName, "data-autofocus": lacksName || undefined },
    phone: { ref: phone, error: lacksPhone, "data-autofocus": (lacksPhone && !lacksName) || undefined },
  };
}
