/** The question about cookies, at the foot of the window until it is answered. Saying no is as near and as large as yes. */
import { CookieConsentEngine as consent, MEASUREMENT_UPDATED_EVENT } from "../../../engines/measurement/index.ts";
import { Key } from "../../../ui/kit/fields/Light.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import styles from "./Cookies.module.css";

interface CookieConsentBannerProps {
  onOpenPreferences(): void;
  onOpenPrivacyPolicy?(): void;
}

export function CookieConsentBanner({ onOpenPreferences, onOpenPrivacyPolicy }: CookieConsentBannerProps) {
  const isUndecided = useStore(consent.isBannerActive, MEASUREMENT_UPDATED_EVENT);
  if (!isUndecided) return null;
  const { userAgent } = navigator;
  return (
    <section className={styles.banner} aria-label="Cookie and Privacy Consent" data-keep-clear="">
      <div className={styles.words}>
        <h2>
          Your Privacy Choices <StateBadge>DPDP & GDPR Compliant</StateBadge>
        </h2>
        <p>
          Strictly necessary cookies secure sign-in, session routing and fraud defence. With your consent, optional ones
          serve saved preferences, aggregate performance analytics and marketing attribution. Your personal data is
          never sold.
        </p>
        <div className={styles.links}>
          {onOpenPrivacyPolicy && (
            <>
              <Key tone="link" onClick={onOpenPrivacyPolicy}>
                Read Privacy Policy
              </Key>
              ·
            </>
          )}
          <Key tone="link" onClick={onOpenPreferences}>
            Category Details
          </Key>
        </div>
      </div>
      <div className={styles.choices}>
        <Key onClick={onOpenPreferences}>Manage Preferences</Key>
        <Key onClick={() => consent.rejectNonEssential({ userAgent })}>Reject Non-Essential</Key>
        <MainButton onClick={() => consent.acceptAll({ userAgent })}>Accept All Cookies</MainButton>
      </div>
    </section>
  );
}
