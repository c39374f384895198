/** What it means to work with the site, for those who cook and for those who ride. */
import { Check, Handshake, Truck, UtensilsCrossed } from "lucide-react";
import { Key } from "../../../ui/kit/fields/Light.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { type PartnerTrack, PublicWebsiteEngine } from "../../../utils/publicWebsite/index.ts";
import { PageHead, type SitePageProps } from "./PageHead.tsx";
import styles from "./Pages.module.css";

const icons: Readonly<Record<string, typeof Truck>> = { RESTAURANT: UtensilsCrossed, DELIVERY: Truck };

const facts = [
  ["24 Hours", "Automated Bank Settlements", "Direct NEFT/RTGS/UPI transfers without payment delays."],
  ["100% Tax Compliant", "GST & TDS Invoicing", "Automated B2B invoices and statutory tax deduction reports."],
  ["Zero Lock-in", "Freedom of Commerce", "Transparent agreements without restrictive long-term penalties."],
] as const;

interface PartnerTracksPageProps extends SitePageProps {
  onLaunchMerchantOnboarding?: (() => void) | undefined;
}

export function PartnerTracksPage({ onNavigate, onLaunchMerchantOnboarding }: PartnerTracksPageProps) {
  const begin = ({ targetAudience }: PartnerTrack) => {
    if (targetAudience === "RESTAURANT" && onLaunchMerchantOnboarding) onLaunchMerchantOnboarding();
    else onNavigate(targetAudience === "DELIVERY" ? "download" : "contact");
  };
  return (
    <>
      <PageHead label="Commerce Ecosystem Partnerships" title="Grow Your Business With Festiqo & Quenvo">
        Kitchens and delivery riders choose their track, with transparent attribution and fair revenue models. These
        terms are samples: they show what a partnership will look like, and none is in force yet.
      </PageHead>
      <ul className={styles.cards} data-few="">
        {PublicWebsiteEngine.getPublicPartnerTracks().map((track) => {
          const Icon = icons[track.targetAudience] ?? Handshake;
          return (
            <li key={track.trackId}>
              <p className={styles.kind}>
                <Icon size={24} aria-hidden />
                <StateBadge>{track.badge}</StateBadge>
              </p>
              <h2>{track.title}</h2>
              <p className={styles.lead}>{track.commissionSummary}</p>
              <p>{track.detailedDescription}</p>
              <div className={styles.ticks}>
                <h3>Partner Privileges:</h3>
                <ul>
                  {track.keyBenefits.map((benefit) => (
                    <li key={benefit}>
                      <Check size={16} aria-hidden /> {benefit}
                    </li>
                  ))}
                </ul>
              </div>
              <div className={styles.keys}>
                <Key onClick={() => begin(track)}>{track.ctaLabel}</Key>
              </div>
            </li>
          );
        })}
      </ul>
      <dl className={styles.facts}>
        {facts.map(([figure, title, line]) => (
          <div key={figure}>
            <dt>{figure}</dt>
            <dd>
              <b>{title}</b>
              {line}
            </dd>
          </div>
        ))}
      </dl>
    </>
  );
}
