/** Thirteen short steps that fill a shop's profile; each is checked and saved by itself. */
import { Button } from "@mantine/core";
import { Check } from "lucide-react";
import { useEffect, useState } from "react";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { whenSaved } from "../../../utils/documents/index.ts";
import {
  type BusinessProfile,
  buildFallbackProfile,
  completeOnboarding,
  getBusinessProfile,
  type LogoUploadRequest,
  ONBOARDING_STEPS,
  putBusinessProfile,
  removeBusinessLogo,
  saveOnboardingStep,
  saveProfileOverride,
  uploadBusinessLogo,
} from "../../../utils/onboardingEngine/index.ts";
import styles from "./OnboardingWizard.module.css";
import { profileSoFar } from "./profileSoFar.ts";
import { StepFields } from "./StepFields.tsx";
import { findMissing } from "./steps.ts";

/**
 * Steps are counted from 1, so the length of the list is also the number of its last step, while a
 * title is read at step - 1.
 */
const lastStep = ONBOARDING_STEPS.length;

/** A further business is described beside the open one and never over it. */
const newBusinessId = "new_business_draft";

/**
 * The key changes with isNew, so going from the open shop to a further business mounts a fresh
 * Wizard. Its starting values are worked out once per mount; without the key the form would go on
 * holding the other business's typed fields, step and messages.
 */
export default function OnboardingWizard(view: ViewProps<"onboarding-wizard">) {
  const isNew = !!view.openedWith.isNewBusiness;
  return <Wizard key={String(isNew)} {...view} isNew={isNew} />;
}

function Wizard({ isNew, openView, ...view }: ViewProps & { isNew: boolean }) {
  // Reads and writes in the wizard go by this id, which keeps the draft of a further business out
  // of the open shop's profile.
  const businessId = isNew ? newBusinessId : view.businessId;
  // Worked out on the first render alone, so a later change of view.shop does not overwrite what
  // is being typed.
  const [shop, setShop] = useState(() =>
    isNew ? draftOfNewBusiness() : profileSoFar(view.shop, getBusinessProfile(businessId)),
  );
  // Set-up resumes where it was left. A missing step or 0 becomes 1, and a number past the end is
  // held at the last step: with thirteen steps, 20 opens step 13.
  const [step, setStep] = useState(Math.min(Math.max(shop.currentOnboardingStep || 1, 1), lastStep));
  const [isDone, setDone] = useState(shop.onboardingStatus === "COMPLETED");
  const [error, setError] = useState("");
  const [saved, setSaved] = useState("");
  const isNarrow = useNarrow();

  // The note goes after 2.5 seconds. Saving the next step changes the text, so the old timer is
  // cleared and the new note gets its full time; leaving the wizard clears it too.
  useEffect(() => {
    if (!saved) return;
    const timer = setTimeout(() => setSaved(""), 2500);
    return () => clearTimeout(timer);
  }, [saved]);

  /** What was typed becomes the shop's profile; the engine then notes what was done with it, and it is kept. */
  const store = async (note: () => BusinessProfile): Promise<boolean> => {
    // The typed values go in before note() runs, because completeOnboarding is handed just the id
    // and an e-mail and could not learn of them otherwise.
    putBusinessProfile(businessId, shop);
    const next = note();
    // The form takes over the profile that note() gave back before the outcome is known. If saving
    // then fails, the typed values are still on screen, the step does not move on and a retry
    // sends them again.
    setShop(next);
    saveProfileOverride(businessId, next);
    const outcome = await whenSaved();
    if (!outcome.saved) setError("Abhi save nahi ho paya. Dobara try karein.");
    return outcome.saved;
  };

  // The check comes before anything is stored. On step 2 with a blank owner name, findMissing
  // returns its sentence, which is shown, and the step stays. When nothing is missing, the same
  // setError call wipes the sentence of the last try.
  const saveStep = async () => {
    const missing = findMissing(step, shop);
    setError(missing ?? "");
    if (missing) return;
    const isSaved = await store(() => saveOnboardingStep(businessId, step, shop, shop.ownerEmail));
    if (!isSaved) return;
    setSaved(`Step ${step} saved safely.`);
    // Moves on after a successful save alone, so step 4 leads to 5, and the last step is the
    // ceiling.
    setStep(Math.min(lastStep, step + 1));
  };

  // Runs the same store path as a step, with completeOnboarding as the note. The closing page
  // appears once the save has succeeded; otherwise the form stays with its error.
  const finish = async () => {
    const isSaved = await store(() => completeOnboarding(businessId, shop.ownerEmail).profile);
    if (isSaved) setDone(true);
  };

  /** A logo counts at once: nobody looks for another key after picking a picture. */
  const changeLogo = (logo: LogoUploadRequest | undefined) => {
    // A business without a profile begins with what was typed so far.
    if (!getBusinessProfile(businessId)) putBusinessProfile(businessId, shop);
    // The four logo fields alone are taken from the result and laid over the newest typed state.
    // Putting the whole returned profile in the form would drop what was typed since the last
    // save. A refusal thrown here passes to LogoStep, which shows it.
    const { logoUrl, monoLogoUrl, logoFileName, logoUploadedAt } = logo
      ? uploadBusinessLogo(businessId, logo, shop.ownerEmail)
      : removeBusinessLogo(businessId, shop.ownerEmail);
    setShop((typed) => ({ ...typed, logoUrl, monoLogoUrl, logoFileName, logoUploadedAt }));
  };

  // This return stands after the hooks, which React needs to run in the same order on each render.
  if (isDone) {
    return (
      <div className={styles.page}>
        <div className={styles.form}>
          <PageTitle
            title={isNew ? "New business noted" : "Set-up complete"}
            line={
              isNew
                ? `${shop.businessName} ka draft save hai. Billing shuru karne ke liye sign-in page par "New shop" se uska account kholein.`
                : `${shop.businessName} ka profile taiyaar hai.`
            }
          />
          <div className={styles.foot}>
            <Button
              variant="default"
              onClick={() => {
                // Finishing leaves step at the last one, so it is set back to 1 for changing
                // details. The shop itself is untouched and its fields come back filled.
                setStep(1);
                setDone(false);
              }}
            >
              Details badlein
            </Button>
            <Button onClick={() => openView("dashboard")}>Dashboard kholein</Button>
          </div>
        </div>
      </div>
    );
  }

  return (
    <div className={styles.page}>
      <ol className={styles.steps} aria-label="Steps">
        {ONBOARDING_STEPS.map((title, at) => (
          <li
            key={title}
            className={styles.step}
            aria-current={at + 1 === step ? "step" : undefined}
            data-done={shop.completedSteps.includes(at + 1) || undefined}
          >
            <span className={styles.number}>
              {shop.completedSteps.includes(at + 1) && at + 1 !== step ? <Check size={14} aria-label="done" /> : at + 1}
            </span>
            <span className={styles.name}>{title}</span>
          </li>
        ))}
      </ol>
      <form
        className={styles.form}
        onSubmit={(event) => {
          // Stops the browser from sending the form and loading the page anew. The Enter key and
          // the submit button both arrive here.
          event.preventDefault();
          if (step === lastStep) void finish();
          else void saveStep();
        }}
      >
        <PageTitle title={ONBOARDING_STEPS[step - 1]} line={`Step ${step} of ${lastStep}`} />
        <div key={step} style={{ display: "contents" }} ref={isNarrow ? undefined : beginTyping}>
          <StepFields
            step={step}
            shop={shop}
            change={(changes) => setShop((known) => ({ ...known, ...changes }))}
            changeLogo={changeLogo}
          />
        </div>
        <Refusal>{error}</Refusal>
        <div className={styles.foot}>
          {step > 1 && (
            <Button
              variant="default"
              onClick={() => {
                // The message belongs to the step being left. Going back neither checks nor saves,
                // and what was typed stays in shop.
                setError("");
                setStep(step - 1);
              }}
            >
              Back
            </Button>
          )}
          <span className={styles.saved} role="status">
            {saved}
          </span>
          <Button type="submit" size="lg">
            {step === lastStep ? "Finish set-up" : "Save & next"}
          </Button>
        </div>
      </form>
    </div>
  );
}

/** Every step can be filled and left without the mouse. On a phone the keyboard would hide what the step is about. */
function beginTyping(fields: HTMLElement | null): void {
  // The div around the fields is keyed by step, so React calls this with a new element on each
  // step and with null when the old one goes, hence the optional chaining. Being defined outside
  // the component keeps the ref the same between renders; an inline function would take the focus
  // again at each keystroke. The first match in page order wins: the chosen business type on step
  // 3, the first input on step 2. A step with no match, such as the logo step with its hidden file
  // input, puts the focus on the submit button.
  const first = fields?.querySelector<HTMLElement>("[aria-pressed=true], input:not([hidden]), select:enabled");
  (first ?? fields?.closest("form")?.querySelector<HTMLElement>("[type=submit]"))?.focus();
}

/**
 * A draft already stored under the fixed id is carried on. Otherwise the fallback profile is the
 * base, and the later spreads blank its three names, so that step 2 asks for them, and set a
 * starting trade.
 */
function draftOfNewBusiness(): BusinessProfile {
  const draft = getBusinessProfile(newBusinessId);
  const untold = { businessName: "", legalBusinessName: "", ownerName: "" };
  const trade = { businessType: "RETAIL", businessCategory: "KIRANA_GENERAL_RETAIL" };
  return draft ?? { ...buildFallbackProfile(newBusinessId), ...untold, ...trade };
}
