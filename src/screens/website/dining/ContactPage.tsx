/** Whom to write to, and a form that reaches the platform's people. */
import { CircleCheck } from "lucide-react";
import { type FormEvent, useState } from "react";
import { DEFAULT_LEGAL_ENTITY_CONFIG as company, legalNameOr } from "../../../config/legalEntity.ts";
import { hasTenDigits, isValidOptionalEmail } from "../../../shared/phones.ts";
import { Field, Fields, Key } from "../../../ui/kit/fields/Light.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { FESTIQO_BRAND_CONFIG as brand } from "../../../utils/publicWebsite/index.ts";
import { notAPhone, sendLead } from "../sendLead.ts";
import { PageHead } from "./PageHead.tsx";
import styles from "./Pages.module.css";

/**
 * Shows the company's contact details and sends a visitor's message as a lead. The address cards
 * read the shared company and brand configuration, while the form keeps its own state, checks it,
 * passes it to sendLead and then shows either the refusal or a thank-you panel in place of the
 * form. The block with the grievance contact is exported, since the legal directory draws it too.
 * The keys of this table are the values of the select box and end up in the lead, the labels are
 * for reading only.
 */
const categories = {
  GENERAL: "General Customer Support",
  RESTAURANT_PARTNERSHIP: "Restaurant Onboarding & POS Setup",
  DELIVERY_FLEET: "Delivery Rider Opportunities",
  LEGAL_PRIVACY: "Legal & Data Privacy Inquiries",
} as const;

/** The server cuts off what is beyond. */
const longestMessage = 2000;

/**
 * Both the starting state and what the form returns to after a sent message. Its keys are the only
 * names that field accepts, and its category has to be a key of categories for the select box to
 * show it.
 */
const blank = { name: "", email: "", phone: "", category: "GENERAL", message: "" };

/**
 * The helpline link keeps only digits and plus signs, while the visible text stays as configured:
 * "+91 98111 00000" would dial +919811100000. Rows for the registered address and the helpline are
 * left out when the configuration has none.
 */
export const ContactPage = () => (
  <>
    <PageHead label="Official Corporate & Public Communications" title={`Contact Festiqo & ${legalNameOr("Vornaxa")}`}>
      Operations, partnership, enterprise sales and the legal grievance team read what you write here.
    </PageHead>
    <div className={styles.columns}>
      <div>
        <address className={styles.card}>
          <h2>Registered Corporate Office</h2>
          <b>{company.legalEntityName}</b>
          {company.registeredAddress && <span>{company.registeredAddress}</span>}
          <span>
            General Support: <a href={`mailto:${brand.supportEmail}`}>{brand.supportEmail}</a>
          </span>
          {brand.supportPhone && (
            <span>
              Customer Helpline: <a href={`tel:${brand.supportPhone.replace(/[^\d+]/g, "")}`}>{brand.supportPhone}</a>
            </span>
          )}
          <span>Operating Hours: Mon – Sun, 9:00 AM – 11:00 PM IST</span>
        </address>
        <section className={styles.card}>
          <h2>Statutory Grievance Officer</h2>
          <p>
            Named in compliance with Rule 3(2) of the Information Technology (Intermediary Guidelines and Digital Media
            Ethics Code) Rules, 2021 and the Digital Personal Data Protection Act, 2023.
          </p>
          <GrievanceDetails
            designation="Legal & Grievance Redressal Officer"
            email="Email"
            phone="Phone"
            line="Acknowledgment SLA: Within 48 hours | Resolution: Within 15 days"
          />
        </section>
      </div>
      <section>
        <h2>Send Us a Direct Message</h2>
        <p className={styles.quiet}>
          Our customer operations and partnership desk typically replies within 4 business hours.
        </p>
        <ContactForm />
      </section>
    </div>
  </>
);

/**
 * Only wording and the optional rows come from the caller; name, mail address and telephone number
 * are read from the company configuration, so the pages cannot disagree on them.
 */
interface GrievanceDetailsProps {
  designation: string;
  /** How this page calls the two. */
  email: string;
  /**
   * The label in front of the number, not the number itself.
   */
  phone: string;
  /**
   * Without it the address row is not drawn; the same holds for line.
   */
  address?: string;
  line?: string;
}

/**
 * The telephone row depends on the configuration rather than on the props: with no grievancePhone
 * the label passed in is not used.
 */
export const GrievanceDetails = ({ designation, email, phone, address, line }: GrievanceDetailsProps) => (
  <address className={styles.officer}>
    <b>{company.grievanceContactName}</b>
    <span>Designation: {designation}</span>
    {address && <span>Address: {address}</span>}
    <span>
      {email}: <a href={`mailto:${company.grievanceEmail}`}>{company.grievanceEmail}</a>
    </span>
    {company.grievancePhone && (
      <span>
        {phone}: {company.grievancePhone}
      </span>
    )}
    {line && <span>{line}</span>}
  </address>
);

/**
 * Moves between two views, the form and the thank-you panel, and isSent decides which. The typed
 * text stays in state through a refusal, so the visitor can try again without writing it anew.
 */
function ContactForm() {
  const [form, setForm] = useState(blank);
  const [isSending, setSending] = useState(false);
  const [isSent, setSent] = useState(false);
  const [error, setError] = useState("");
  // Spread into an input, this ties it to one entry of the form: field("email") gives the current
  // email and a handler that changes only that.
  const field = (name: keyof typeof blank) => ({
    value: form[name],
    onChange: ({ currentTarget }: { currentTarget: { value: string } }) => {
      // Read before the update is queued, because React clears currentTarget after the handler and
      // the function given to setForm may run later.
      const { value } = currentTarget;
      // Builds on the latest state, so the other fields keep what was typed into them.
      setForm((old) => ({ ...old, [name]: value }));
    },
  });

  // The form carries noValidate, so the browser's own checks are off and the ones here decide and
  // word the errors. They stop at the first failure, and nothing is sent until all have passed.
  async function transmit(event: FormEvent): Promise<void> {
    event.preventDefault();
    // A second submit while the first is under way ends here, so one message does not become two
    // leads.
    if (isSending) return;
    const phone = form.phone.trim();
    // Trimming makes a field of mere spaces count as empty.
    if (!form.name.trim() || !form.email.trim() || !form.message.trim())
      return setError("Please fill Your Full Name, Email Address and Your Message.");
    // The line above has already turned away an empty address, so only its form is in question
    // here.
    if (!isValidOptionalEmail(form.email)) return setError("Enter an Email Address like asha@example.com.");
    // The phone is optional: left blank it skips this check and goes out as "Not Provided".
    if (phone && !hasTenDigits(phone)) return setError(notAPhone);
    setSending(true);
    setError("");
    // Gives back a sentence when the lead was refused and nothing when it went through. The
    // category travels in planRequested, so GENERAL becomes CONTACT_GENERAL.
    const refusal = await sendLead(
      {
        ownerName: form.name,
        email: form.email,
        phone: phone || "Not Provided",
        notes: form.message,
        planRequested: `CONTACT_${form.category}`,
      },
      "Could not send your message right now.",
    );
    setSending(false);
    // A refusal fills the error and leaves isSent false, so the form stays; without one the error
    // is emptied and the panel takes over.
    setError(refusal ?? "");
    setSent(!refusal);
  }

  // The panel still reads the name and category from the form, which is why transmit does not
  // blank it after sending.
  if (isSent) {
    return (
      <div className={styles.sent} role="status">
        <CircleCheck size={28} aria-hidden />
        <h3>Inquiry Successfully Submitted!</h3>
        <p>
          Thank you for reaching out, {form.name}. Your inquiry has been forwarded to our {form.category.toLowerCase()}{" "}
          team. A confirmation reference has been recorded.
        </p>
        <Key
          onClick={() => {
            // Emptied only now, together with isSent, so the next inquiry starts from a fresh
            // form.
            setForm(blank);
            setSent(false);
          }}
        >
          Send Another Inquiry
        </Key>
      </div>
    );
  }
  return (
    <form className={styles.form} noValidate onSubmit={transmit}>
      <Fields>
        <Field label="Your Full Name *">
          <input required autoComplete="name" placeholder="e.g. Asha Verma" {...field("name")} />
        </Field>
        <Field label="Email Address *">
          <input required type="email" autoComplete="email" placeholder="asha@example.com" {...field("email")} />
        </Field>
        <Field label="Phone Number">
          <input type="tel" autoComplete="tel" placeholder="+91 98111 00000" {...field("phone")} />
        </Field>
        <Field label="Inquiry Category *">
          <select {...field("category")}>
            {Object.entries(categories).map(([code, label]) => (
              <option key={code} value={code}>
                {label}
              </option>
            ))}
          </select>
        </Field>
        <Field label="Your Message *" wide>
          <textarea
            required
            rows={4}
            maxLength={longestMessage}
            placeholder="Provide details about your query or restaurant profile..."
            {...field("message")}
          />
        </Field>
      </Fields>
      <Refusal band>{error}</Refusal>
      <MainButton type="submit" busy={isSending}>
        Transmit Inquiry
      </MainButton>
    </form>
  );
}
