import { type FormEvent, useEffect, useRef } from "react";
import { isMuchTyped } from "../../ui/kit/fields/isMuchTyped.ts";

/** Whether much stands in the shown form that would be lost with it. What is saved changes the record, and counts no more. */
export function useTypedFields(record: unknown) {
  const fields = useRef(new Set<EventTarget>());
  // biome-ignore lint/correctness/useExhaustiveDependencies: begins anew with each state of the record
  useEffect(() => fields.current.clear(), [record]);
  return {
    onInput: ({ target }: FormEvent) => void fields.current.add(target),
    isMuchTyped: () => isMuchTyped(fields.current.size),
    forget: () => fields.current.clear(),
  };
}
