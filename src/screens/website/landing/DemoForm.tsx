/** A shopkeeper who wants to be called leaves a name and a number. */
import { Phone } from "lucide-react";
import { type FormEvent, useState } from "react";
import { COMPANY_CONTACT as company } from "../../../config/companyContact.ts";
import type { IndustryType } from "../../../config/industryRegistry/types.ts";
import { DEFAULT_INDUSTRY, INDUSTRY_WORDS } from "../../../config/industryRegistry/words.ts";
import { hasTenDigits } from "../../../shared/phones.ts";
import { Field, Fields, Key } from "../../../ui/kit/fields/Light.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import type { SignInPrefill } from "../../../ui/page/view.ts";
import { notAPhone, sendLead } from "../sendLead.ts";
import { type CampaignParams, describeCampaign } from "./campaign.ts";
import styles from "./Landing.module.css";

/**
 * Both the starting state and the source of the form's type: a key added here is at once accepted
 * by field(). An empty industry means that nothing was picked in this form.
 */
const blank = { ownerName: "", businessName: "", industry: "", phone: "", city: "" };
type DemoEnquiryForm = typeof blank;

interface DemoFormProps {
  campaign: CampaignParams;
  /** The kind of shop that was picked above. */
  chosen: IndustryType | undefined;
  /** Opens a shop with what has been typed here, for those who do not want to wait for the call. */
  onStart(typed: SignInPrefill): void;
}

/**
 * Typed text lives in form until a lead is accepted; then the fields are cleared and a trimmed
 * copy stays in sent, for opening a shop straight away. The error and the thanks are never shown
 * together, because each new submission clears both first.
 */
export function DemoForm({ campaign, chosen, onStart }: DemoFormProps) {
  const [form, setForm] = useState(blank);
  const [isSending, setSending] = useState(false);
  const [thanks, setThanks] = useState("");
  const [sent, setSent] = useState<SignInPrefill>({});
  const [error, setError] = useState("");
  // A choice made in this form wins over the one made above on the page, and the default comes
  // last. Since an accepted lead empties the form, the select then falls back to the choice from
  // above.
  const industry = form.industry || chosen || DEFAULT_INDUSTRY;
  // Gives an input its value and change handler in one spread. The industry select sets its value
  // again after the spread, so that it shows the fallback and not the empty string.
  const field = (name: keyof DemoEnquiryForm) => ({
    value: form[name],
    onChange: ({ currentTarget }: { currentTarget: { value: string } }) => {
      // Read before the state update, because React clears currentTarget once the handler is over
      // and the updater function may run later than that.
      const { value } = currentTarget;
      setForm((old) => ({ ...old, [name]: value }));
    },
  });

  async function submitDemoEnquiry(event: FormEvent): Promise<void> {
    event.preventDefault();
    // Pressing Enter in a field submits as well, so a second lead is held back here while the
    // first is on its way.
    if (isSending) return;
    setError("");
    setThanks("");
    const ownerName = form.ownerName.trim();
    const businessName = form.businessName.trim();
    const phone = form.phone.trim();
    // The values are trimmed by now, so a name of blanks counts as missing. City and kind of shop
    // are not asked for, as both have a fallback.
    if (!ownerName || !businessName || !phone) {
      setError("Please fill Your Name, Business / Shop Name, and Mobile Number.");
      return;
    }
    if (!hasTenDigits(phone)) return setError(notAPhone);
    setSending(true);
    // Resolves to a text when the lead was refused and to something empty when it was accepted.
    // The campaign's fields are spread last, so one with the same name as a field above would
    // replace it.
    const refusal = await sendLead(
      {
        name: ownerName,
        ownerName,
        businessName,
        category: industry,
        industry,
        phone,
        city: form.city.trim() || "India",
        planInterest: "DEMO_BOOKING",
        ...describeCampaign(campaign),
      },
      "Could not save enquiry right now.",
    );
    // Comes before the refusal is looked at, so that the form can be sent again after either
    // outcome.
    setSending(false);
    // Leaves the typed values in place, so the visitor can try again without filling in everything
    // anew.
    if (refusal) return setError(refusal);
    setForm(blank);
    // Kept apart from form, which has just been emptied, so that the key beside the thanks can
    // pass these values to onStart. The city is not among them.
    setSent({ ownerName, businessName, phone, businessCategory: industry });
    setThanks(`Thank you ${ownerName}! Your free demo request has been received by our team.`);
  }

  return (
    <section id="demo" className={styles.demo}>
      <div>
        <h2>Demo chahiye? Hum phone karte hain.</h2>
        <p>Apna naam aur number chhodein. Demo free hai.</p>
        {company.primaryPhoneDisplay && (
          <Key tone="link" href={company.primaryTelHref} icon={<Phone size={18} aria-hidden />}>
            {company.primaryPhoneDisplay}
          </Key>
        )}
      </div>
      <form noValidate onSubmit={submitDemoEnquiry}>
        <Fields>
          <Field label="Aapka naam *">
            <input autoComplete="name" {...field("ownerName")} />
          </Field>
          <Field label="Mobile number *">
            <input type="tel" inputMode="tel" autoComplete="tel-national" {...field("phone")} />
          </Field>
          <Field label="Dukaan ka naam *">
            <input autoComplete="organization" {...field("businessName")} />
          </Field>
          <Field label="Sheher">
            <input autoComplete="address-level2" {...field("city")} />
          </Field>
          <Field label="Kis tarah ki dukaan" wide>
            <select {...field("industry")} value={industry}>
              {Object.values(INDUSTRY_WORDS).map(({ id, name }) => (
                <option key={id} value={id}>
                  {name}
                </option>
              ))}
            </select>
          </Field>
        </Fields>
        {error && (
          <p className={styles.failed} role="alert">
            {error}
          </p>
        )}
        {thanks && (
          <p className={styles.done} role="status">
            {thanks}
            <Key tone="link" onClick={() => onStart(sent)}>
              Dukaan abhi kholein
            </Key>
          </p>
        )}
        <MainButton type="submit" busy={isSending}>
          Free demo mangayein
        </MainButton>
      </form>
    </section>
  );
}
