import { ChevronRight, ShieldCheck } from "lucide-react";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import styles from "./Assistant.module.css";
import { onlyPrepared, quickQuestions } from "./quickQuestions.ts";
import type { useCopilot } from "./useCopilot.ts";

interface AsideProps {
  businessId: string;
  shopName: string;
  limits: ReturnType<typeof useCopilot>["limits"];
  isBusy: boolean;
  onAsk(question: string): void;
}

/** What can be asked with one tap, and where the answers come from. */
export function Aside({ businessId, shopName, limits, isBusy, onAsk }: AsideProps) {
  return (
    <aside className={styles.side}>
      <PageTitle
        section
        title="Tolvenu AI Copilot"
        badge={
          <>
            {isDemonstrationBusiness(businessId) && <StateBadge>Phase 21</StateBadge>}{" "}
            <StateBadge tone="green">
              <ShieldCheck size={12} aria-hidden /> Authoritative
            </StateBadge>
          </>
        }
        line={`${shopName} • Multi-Tenant & Branch Scoped`}
      />
      <h3>Quick Ask:</h3>
      {quickQuestions.map(([name, question]) => (
        <button key={name} type="button" className={styles.quick} disabled={isBusy} onClick={() => onAsk(question)}>
          <span>
            <b>{name}</b>
            {question}
          </span>
          <ChevronRight size={18} aria-hidden />
        </button>
      ))}
      <div className={styles.foot}>
        <p>{onlyPrepared}</p>
        <p>
          🔒 Zero financial hallucinations •{" "}
          {isDemonstrationBusiness(businessId)
            ? "All figures cross-verified with Phase 13A/13B"
            : "Har figure isi dukan ki books se"}
        </p>
        <p>
          Rate Limit: {limits.requestsThisMinute}/{limits.maxRequestsPerMinute} req/min
        </p>
      </div>
    </aside>
  );
}
