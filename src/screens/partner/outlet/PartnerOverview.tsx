/** An outlet at a glance: whether it is open and approved, and what the platform knows of it. */
import type { ReactNode } from "react";
import type { PartnerActor, RestaurantPartnerProfile } from "../../../engines/partner/index.ts";
import { formatInr } from "../../../shared/money.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import styles from "./outlet.module.css";
import { PartnerApprovalPanel } from "./PartnerApprovalPanel.tsx";
import { PartnerOperationalStatusPanel } from "./PartnerOperationalStatusPanel.tsx";

interface OverviewProps {
  profile: RestaurantPartnerProfile;
  actor: PartnerActor;
  title: ReactNode;
}

export default function PartnerOverview({ profile, actor, title }: OverviewProps) {
  const { gstDetails, bankDetails, address, averageCostForTwo } = profile;
  const isOpen = profile.operationalStatus === "OPEN";
  const summary = [
    ["Brand Name:", profile.restaurantName],
    ["Legal Name:", profile.legalBusinessName],
    ["Owner Contact:", `${profile.ownerName} (${profile.ownerPhone})`],
    ["Email:", profile.ownerEmail],
    ["Cuisine Types:", profile.cuisineTypes.join(", ") || "N/A"],
    ["Avg Cost for Two:", averageCostForTwo ? formatInr(averageCostForTwo) : "N/A"],
    ["Outlet Address:", addressLine(address)],
  ] as const;
  return (
    <div className={styles.form}>
      {title}
      <StatStrip label="Outlet">
        <StatCard
          label="Approval Status"
          value={<Word>{profile.approvalStatus}</Word>}
          lines={["Platform compliance state"]}
        />
        <StatCard
          label="Operational State"
          value={<Word>{profile.operationalStatus}</Word>}
          tone={isOpen ? "paid" : "due"}
          lines={["Live store availability"]}
        />
        <StatCard
          label="GST Registration"
          value={<Word>{gstDetails?.taxStatus || "UNREGISTERED"}</Word>}
          lines={[gstDetails?.gstin || "None"]}
        />
        <StatCard
          label="Settlement Bank"
          value={<Word>{bankDetails?.bankName || "Not configured"}</Word>}
          lines={[bankDetails?.ifscCode || "None"]}
        />
      </StatStrip>
      <div className={styles.panels}>
        <PartnerOperationalStatusPanel profile={profile} actor={actor} />
        <PartnerApprovalPanel profile={profile} actor={actor} />
      </div>
      <section className={styles.panel}>
        <PageTitle section title="Restaurant Profile Summary" />
        <dl className={styles.facts}>
          {summary.map(([name, value]) => (
            <div key={name} className={styles.fact}>
              <dt>{name}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      </section>
    </div>
  );
}

/** Words are longer than figures, and two cells share a phone's width. */
const Word = ({ children }: { children: string }) => <span className={styles.word}>{children}</span>;

/** A new outlet lacks most of it, and stray commas help nobody. */
const addressLine = ({ addressLine1, city, state, postalCode }: RestaurantPartnerProfile["address"]): string =>
  [[addressLine1, city, state].filter(Boolean).join(", "), postalCode].filter(Boolean).join(" - ");
