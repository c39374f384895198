import { Button } from "@mantine/core";
import { useState } from "react";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { History } from "../../../ui/kit/layers/Console.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { PolicyReader, policyDay } from "../../../ui/legal/PolicyReader.tsx";
import {
  type LegalPolicy,
  LegalPolicyEngine,
  POLICY_AUDIENCES,
  type TrustActor,
} from "../../../utils/customerTrust/index.ts";
import { Desk } from "../Desk.tsx";
import { asWords, toneOf } from "../states.ts";
import { useSteps } from "../useSteps.ts";

interface PoliciesTabProps {
  policies: readonly LegalPolicy[];
  actor: TrustActor;
  onEdit(draft: LegalPolicy): void;
}

const everybody = "ALL";

export function PoliciesTab({ policies, actor, onEdit }: PoliciesTabProps) {
  const [audience, setAudience] = useState<string>(everybody);
  const [openId, open] = useState<string>();
  const step = useSteps();
  const shown =
    audience === everybody ? policies : policies.filter((policy) => (policy.audience as string[]).includes(audience));

  const publish = ({ policyId }: LegalPolicy) => step(() => LegalPolicyEngine.publishPolicy(policyId, actor));
  const archive = ({ policyId }: LegalPolicy) => step(() => LegalPolicyEngine.archivePolicy(policyId, actor));
  const revise = ({ policyId }: LegalPolicy) =>
    step(() => {
      const draft = LegalPolicyEngine.createNewVersion(policyId, {}, actor);
      open(draft.policyId);
      onEdit(draft);
    });

  return (
    <Desk<LegalPolicy>
      label="Policies"
      records={shown}
      idOf={({ policyId }) => policyId}
      isWaiting={({ status }) => status === "DRAFT"}
      groups={["Drafts", "Published and archived"]}
      textOf={({ title, slug, policyType }) => `${title}\n${slug}\n${policyType}`}
      filters={
        <Chips
          items={[
            { value: everybody, label: "All" },
            ...POLICY_AUDIENCES.map((value) => ({ value, label: asWords(value) })),
          ]}
          value={audience}
          onChange={setAudience}
          label="Audience"
        />
      }
      row={({ title, version, slug, status }) => ({
        name: title,
        details: `v${version} · /${slug}`,
        badge: <StateBadge tone={toneOf(status)}>{status}</StateBadge>,
      })}
      detail={(policy) => <Document policy={policy} />}
      actions={(policy) => {
        const { status, publishedAt } = policy;
        return (
          <>
            {status !== "ARCHIVED" && (
              <Button variant="subtle" color="gray" onClick={() => archive(policy)}>
                Archive
              </Button>
            )}
            {/* What people have agreed to is never edited. */}
            {publishedAt ? (
              <Button variant="default" onClick={() => revise(policy)}>
                New version
              </Button>
            ) : (
              <Button variant="default" onClick={() => onEdit(policy)}>
                Edit
              </Button>
            )}
            {status !== "PUBLISHED" && <Button onClick={() => publish(policy)}>Publish</Button>}
          </>
        );
      }}
      empty="No policy speaks to this audience."
      openId={openId}
      onOpen={open}
    />
  );
}

function Document({ policy }: { policy: LegalPolicy }) {
  const versions = LegalPolicyEngine.getVersionHistory(policy.policyType);
  return (
    <PolicyReader
      policy={policy}
      facts={
        <>
          <StateBadge tone={toneOf(policy.status)}>{policy.status}</StateBadge> Version {policy.version} · Effective{" "}
          {policyDay(policy.effectiveDate)}
        </>
      }
    >
      <p>{policy.summary}</p>
      <Details
        items={[
          ["Type", asWords(policy.policyType)],
          ["Page", `/${policy.slug}`],
          ["For", policy.audience.map(asWords).join(", ") || "–"],
          ["Acceptance", policy.isRequired ? "Required" : "Not required"],
        ]}
      />
      {versions.length > 1 && (
        <History
          items={versions.map(({ version, status, changeNotes, effectiveDate }) => [
            `v${version}`,
            `${asWords(status)}, effective ${policyDay(effectiveDate)}: ${changeNotes || "Standard statutory revision"}`,
          ])}
        />
      )}
    </PolicyReader>
  );
}
