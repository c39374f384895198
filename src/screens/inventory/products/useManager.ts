import { useState } from "react";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";

/** A small form over a list: `create` answers why it refuses, and the fields are empty again after a success. */
export function useManager<Fields extends object>(start: Fields, create: (typed: Fields) => string | undefined) {
  const form = useForm(start);
  const [told, setTold] = useState({ text: "", isRefusal: false });
  const tell = (text: string, isRefusal = false) => setTold({ text, isRefusal });
  return {
    form,
    told,
    tell,
    submit: (done: string) => {
      const refusal = create(form.values);
      if (refusal) return tell(refusal, true);
      form.set(start);
      tell(done);
    },
  };
}
