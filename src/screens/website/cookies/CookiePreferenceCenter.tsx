/** Each kind of cookie with its switch and everything that it keeps. Nothing counts before a button below is pressed. */
import { ChevronDown } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import {
  type CookieCategoryDefinition,
  type CookieChoices,
  CookieConsentEngine as consent,
  MEASUREMENT_UPDATED_EVENT,
} from "../../../engines/measurement/index.ts";
import { Key, Toggle } from "../../../ui/kit/fields/Light.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Sheet } from "../../../ui/kit/layers/Sheet.tsx";
import styles from "./Cookies.module.css";

interface CookiePreferenceCenterProps {
  isOpen: boolean;
  onClose(): void;
  onOpenPrivacyPolicy?(): void;
}

/** Read afresh at each opening. */
export const CookiePreferenceCenter = ({ isOpen, ...center }: CookiePreferenceCenterProps) =>
  isOpen ? <OpenCenter {...center} /> : null;

const all: CookieChoices = { PREFERENCES: true, ANALYTICS: true, MARKETING: true };
const none: CookieChoices = { PREFERENCES: false, ANALYTICS: false, MARKETING: false };

function OpenCenter({ onClose, onOpenPrivacyPolicy }: Omit<CookiePreferenceCenterProps, "isOpen">) {
  const record = useStore(consent.getConsentRecord, MEASUREMENT_UPDATED_EVENT);
  const [choices, setChoices] = useState<CookieChoices>(record.categories);
  const [said, setSaid] = useState("");
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(closing.current), []);

  /** What was done is read first, then the dialog goes by itself. */
  const done = (next: CookieChoices, sentence: string, closesAfterMs?: number) => {
    setChoices(next);
    setSaid(sentence);
    clearTimeout(closing.current);
    if (closesAfterMs) closing.current = setTimeout(onClose, closesAfterMs);
  };
  const save = () => {
    consent.savePreferences(choices);
    done(choices, "Your privacy preferences have been securely saved and applied.", 1200);
  };
  const accept = () => {
    consent.acceptAll();
    done(all, "All cookie categories accepted.", 1000);
  };
  const reject = () => {
    consent.rejectNonEssential();
    done(none, "All optional cookies rejected. Only strictly necessary cookies remain active.", 1000);
  };
  const withdraw = () => {
    consent.withdrawConsent();
    done(none, "Consent has been withdrawn. Optional cookies and tracking cleared.");
  };

  return (
    <Sheet
      title="Cookie & Privacy Preference Center"
      subtitle="Manage your granular consent choices under DPDP Act 2023 & GDPR"
      closeLabel="Close dialog"
      onClose={onClose}
      footer={
        <div className={styles.foot}>
          <Key onClick={reject}>Reject Non-Essential</Key>
          <Key onClick={accept}>Accept All</Key>
          <MainButton onClick={save}>Save My Preferences</MainButton>
        </div>
      }
    >
      {said && (
        <p className={styles.said} role="status">
          {said}
        </p>
      )}
      <h3>How Festiqo Uses Cookies & Local Storage</h3>
      <p className={styles.note}>
        Small data tokens are stored on your device while you browse storefronts, restaurant menus or partner portals,
        to keep the session secure and responsive. You fully control the optional categories and may withdraw or change
        consent at any time.
      </p>
      <ul className={styles.categories}>
        {consent.getCategoryDefinitions().map((definition) => (
          <Category
            key={definition.category}
            definition={definition}
            isOn={definition.category === "NECESSARY" || choices[definition.category]}
            onSwitch={(isOn) => setChoices({ ...choices, [definition.category]: isOn })}
          />
        ))}
      </ul>
      {record.status !== "UNDECIDED" && (
        <div className={styles.status}>
          <p>
            <b>Current Status: {record.status}</b>
            {record.consentedAt && (
              <>
                <br />
                Last updated: {new Date(record.consentedAt).toLocaleDateString()} at{" "}
                {new Date(record.consentedAt).toLocaleTimeString()}
              </>
            )}
          </p>
          <Key onClick={withdraw}>Withdraw All Consent</Key>
        </div>
      )}
      {onOpenPrivacyPolicy && (
        <Key tone="link" onClick={onOpenPrivacyPolicy}>
          View Full Privacy Policy
        </Key>
      )}
    </Sheet>
  );
}

interface CategoryProps {
  definition: CookieCategoryDefinition;
  isOn: boolean;
  onSwitch(isOn: boolean): void;
}

const Category = ({ definition, isOn, onSwitch }: CategoryProps) => (
  <li>
    <div className={styles.name}>
      <h4>{definition.name}</h4>
      <StateBadge>{definition.isRequired ? "Always Active (Required)" : "Optional"}</StateBadge>
      <Toggle label={definition.name} checked={isOn} disabled={definition.isRequired} onChange={onSwitch} />
    </div>
    <p>{definition.description}</p>
    <details>
      <summary>
        {definition.cookiesUsed.length} Cookies & Tokens used <ChevronDown size={16} aria-hidden />
      </summary>
      <dl>
        {definition.cookiesUsed.map(({ name, purpose, retention }) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>
              {purpose}
              <br />
              Retention: {retention}
            </dd>
          </div>
        ))}
      </dl>
    </details>
    <small>Purpose: {definition.purpose}</small>
  </li>
);
