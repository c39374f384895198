/** Every published document of the platform, whole, and who hears complaints. */

import { useState } from "react";
import { DEFAULT_LEGAL_ENTITY_CONFIG as company } from "../../../config/legalEntity.ts";
import { dmy } from "../../../shared/days.ts";
import { Key } from "../../../ui/kit/fields/Light.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PolicySheet } from "../../../ui/legal/PolicyReader.tsx";
import { LEGAL_RECORDS_UPDATED_EVENT, LegalPolicyEngine } from "../../../utils/legal/index.ts";
import { PublicWebsiteEngine } from "../../../utils/publicWebsite/index.ts";
import { GrievanceDetails } from "./ContactPage.tsx";
import { PageHead } from "./PageHead.tsx";
import styles from "./Pages.module.css";

/**
 * Lists the public legal policies as cards and opens the chosen one whole in a sheet above the
 * page. A card's key stores the policy's type, a second lookup fetches the published policy of
 * that type, and the sheet is drawn as long as that lookup finds one. Closing clears the stored
 * type. The grievance section below takes its contact details from the component shared with the
 * contact page and adds the registered address to them.
 */
export function LegalDirectoryPage() {
  // The heading's count is the length of this same list, so it matches the cards shown.
  const policies = useStore(PublicWebsiteEngine.getPublicLegalPolicies, LEGAL_RECORDS_UPDATED_EVENT);
  // Keeps the type and not the policy itself, so an open sheet shows what the lookup finds rather
  // than a copy taken at the click.
  const [readType, setReadType] = useState("");
  // The getter closes over readType and is a new function on each render; the lookup has to use
  // the current one, or the sheet would show the earlier choice. It is tied to the same event as
  // the list, so that both follow changes to the legal records.
  const read = useStore(() => LegalPolicyEngine.getPublishedPolicyByType(readType), LEGAL_RECORDS_UPDATED_EVENT);
  return (
    <>
      <PageHead label="Statutory Compliance & Legal Foundation" title="Festiqo Legal & Consumer Trust Directory">
        The agreements, terms, consumer notices and privacy disclosures listed here govern the dining platform and the
        merchant product.
      </PageHead>
      <h2 className={styles.section}>Published Legal Policies ({policies.length})</h2>
      <ul className={styles.cards}>
        {policies.map((policy) => (
          <li key={policy.policyType}>
            <p className={styles.kind}>
              <span>Version v{policy.version}</span>
              <span>Effective: {dmy(policy.effectiveDate)}</span>
            </p>
            <h2>{policy.title}</h2>
            <p className={styles.twoLines}>{policy.summary}</p>
            <p className={styles.badges}>
              <StateBadge tone="green">PUBLISHED & ACTIVE</StateBadge>
            </p>
            <div className={styles.keys}>
              <Key label={`Read Full Policy: ${policy.title}`} onClick={() => setReadType(policy.policyType)}>
                Read Full Policy
              </Key>
            </div>
          </li>
        ))}
      </ul>
      <section className={styles.grievance}>
        <div>
          <p>Statutory Governance & DPDP Act 2023 Compliance</p>
          <h2>Designated Grievance Redressal Mechanism</h2>
          <p>
            Under the Information Technology (Intermediary Guidelines and Digital Media Ethics Code) Rules, 2021 and the
            Digital Personal Data Protection Act, 2023 all grievances, data correction requests and statutory notices go
            to the appointed Grievance Officer.
          </p>
        </div>
        <div>
          <GrievanceDetails
            designation="Head of Legal & Statutory Grievance Officer"
            address={company.registeredAddress}
            email="Direct Email"
            phone="Direct Telephone"
          />
          <small>
            All complaints are acknowledged within 48 hours and disposed of within the statutory 15-day resolution
            window.
          </small>
        </div>
      </section>
      {read && (
        <PolicySheet
          policy={read}
          subtitle={`Version v${read.version} · Effective: ${dmy(read.effectiveDate)} · Audience: ${read.audience.join(", ")}`}
          summary={read.summary}
          aside={`Jurisdiction: ${LegalPolicyEngine.getEntityConfig().jurisdiction}`}
          closeLabel="Close Viewer"
          onClose={() => setReadType("")}
        />
      )}
    </>
  );
}
