import { type FormEvent, useMemo, useState } from "react";
import {
  type ProfileEdits,
  type ProfileField,
  saveShopSettings,
  storedProfile,
  withEdits,
} from "../../../engines/shopSettings/index.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { BUSINESS_PROFILE_UPDATED_EVENT, getBusinessProfile } from "../../../utils/onboardingEngine/index.ts";

const isSame = (a: ProfileEdits, b: ProfileEdits, field: string): boolean =>
  a[field as ProfileField] === b[field as ProfileField];

/** The stored profile with what somebody is typing into it. */
export function useProfileEdits(businessId: string, actorEmail: string | undefined, mayEdit: boolean) {
  const known = useStore(() => getBusinessProfile(businessId), BUSINESS_PROFILE_UPDATED_EVENT);
  // A new shop's stand-in is made anew, with the time of its making, at each look.
  const stored = useMemo(() => known ?? storedProfile(businessId), [known, businessId]);
  const [edits, setEdits] = useState<ProfileEdits>({});
  const [error, setError] = useState<string>();
  const [isBusy, setBusy] = useState(false);
  const toast = useToast(3500, "settings");
  const profile = withEdits(stored, edits);
  const email = actorEmail || profile.ownerEmail;

  const change = (field: ProfileField, value: string | number | boolean) =>
    setEdits((before) => ({ ...before, [field]: value }));

  const save = async (event: FormEvent) => {
    event.preventDefault();
    if (isBusy) return;
    setError(undefined);
    if (!mayEdit) {
      setError("PERMISSION_DENIED: Only business ADMIN or SUPER_ADMIN roles may modify business settings.");
      return;
    }
    setBusy(true);
    try {
      const { isSaved, message } = await saveShopSettings(businessId, edits, email);
      // What was typed while the server took its time waits for the next save.
      setEdits((now) => Object.fromEntries(Object.entries(now).filter(([field]) => !isSame(now, edits, field))));
      if (isSaved) toast.success(message);
      else setError(message);
    } catch (failure) {
      setError(sentenceOf(failure, "Settings could not be saved."));
    } finally {
      setBusy(false);
    }
  };

  return { stored, edits, profile, email, error, isBusy, change, save };
}
