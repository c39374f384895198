/*
 * Draws one card per domain with its score, its healthy checks and its status. A card is a single
 * button, and a click passes its domain to `onOpen`; what opens then is the parent's choice. No
 * state is kept here, and the figures are shown as the summary gives them.
 */
import {
  Building2,
  Cookie,
  Globe,
  HeartHandshake,
  Layers,
  type LucideIcon,
  Plug,
  Scale,
  ShieldCheck,
} from "lucide-react";
import type { DomainSummary, OperationalDomain } from "../../../engines/operations/index.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { toneOf, wordOf } from "../tones.ts";
import styles from "./Governance.module.css";

/**
 * `Partial` makes a lookup possibly undefined, so the compiler insists on handling a domain
 * without an icon.
 */
const icons: Partial<Record<string, LucideIcon>> = {
  CORE_PLATFORM: Building2,
  LEGAL_COMPLIANCE: Scale,
  CUSTOMER_TRUST: HeartHandshake,
  WEBSITE_SEO: Globe,
  COOKIE_ANALYTICS: Cookie,
  INTEGRATIONS: Plug,
  SECURITY_AUDIT: ShieldCheck,
};

interface DomainCardsProps {
  domains: readonly DomainSummary[];
  onOpen(domain: OperationalDomain): void;
}

export const DomainCards = ({ domains, onOpen }: DomainCardsProps) => (
  <Sheet>
    <div className={styles.cards}>
      {domains.map((summary) => (
        <DomainCard key={summary.domain} summary={summary} onOpen={() => onOpen(summary.domain)} />
      ))}
    </div>
  </Sheet>
);

/**
 * The bar's tone changes at 90 and 70: a score of 90 gives "paid", 89 gives "warn" and 69 gives
 * "due". The score is also the bar's width in percent, so it should lie between 0 and 100. The
 * badge follows `status` instead, so bar and badge needn't agree. The parts are spans because a
 * button may not hold block elements such as a div.
 */
function DomainCard({ summary, onOpen }: { summary: DomainSummary; onOpen(): void }) {
  const { domain, title, description, score, healthyCount, totalChecks, status } = summary;
  // A domain missing from `icons` still gets a card, with the layers icon.
  const Icon = icons[domain] ?? Layers;
  return (
    <button type="button" className={styles.card} onClick={onOpen}>
      <span className={styles.head}>
        <Icon size={20} aria-hidden />
        <span>
          <b>{title}</b>
          <small>{domain}</small>
        </span>
        <strong>{score}%</strong>
      </span>
      <span className={styles.description}>{description}</span>
      <span className={styles.line}>
        <span>Readiness Health</span>
        <span>
          {healthyCount}/{totalChecks} Checks OK
        </span>
      </span>
      <span className={styles.bar}>
        <i data-tone={score >= 90 ? "paid" : score >= 70 ? "warn" : "due"} style={{ width: `${score}%` }} />
      </span>
      <span className={styles.line}>
        <StateBadge tone={toneOf(status)}>{wordOf(status)}</StateBadge>
        <span className={styles.link}>Inspect Checks</span>
      </span>
    </button>
  );
}
