/*
 * Lists the legal documents with their versions and moves them between draft, published and
 * archived. The audience chips narrow the list before the desk searches it. Every change goes
 * through the policy engine by way of `step`, and the new state returns through the `policies`
 * prop. Text is edited in the parent's editor, reached by `onEdit`.
 */
import { Button } from "@mantine/core";
import { useState } from "react";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { History } from "../../../ui/kit/layers/Console.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { PolicyReader, policyDay } from "../../../ui/legal/PolicyReader.tsx";
import {
  CHECKOUT_REQUIRED_CONSENTS,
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

/**
 * Stands beside the real audiences in the chips, so it must differ from every value in
 * POLICY_AUDIENCES.
 */
const everybody = "ALL";

/** A checkout asks for agreement to the published text, and takes no order where there is none. */
const isNeededForOrders = ({ policyId, policyType, status }: LegalPolicy): boolean =>
  status === "PUBLISHED" &&
  CHECKOUT_REQUIRED_CONSENTS.some((needed) => needed.policyType === policyType) &&
  LegalPolicyEngine.getPolicies({ policyType, status }).every((other) => other.policyId === policyId);

export function PoliciesTab({ policies, actor, onEdit }: PoliciesTabProps) {
  const [audience, setAudience] = useState<string>(everybody);
  const [openId, open] = useState<string>();
  // Set only while the question about stopping orders is open; it holds the policy that would be
  // archived.
  const [stopsOrders, askAbout] = useState<LegalPolicy>();
  const step = useSteps();
  // The cast is there because `audience` is a plain string that may also be "ALL", which the
  // narrower element type would not accept in `includes`.
  const shown =
    audience === everybody ? policies : policies.filter((policy) => (policy.audience as string[]).includes(audience));

  const publish = ({ policyId }: LegalPolicy) => step(() => LegalPolicyEngine.publishPolicy(policyId, actor));
  const archive = ({ policyId }: LegalPolicy) => step(() => LegalPolicyEngine.archivePolicy(policyId, actor));
  // A published text is changed by way of a copy. All three actions sit inside the step, so if the
  // engine throws, no record is opened and no editor appears.
  const revise = ({ policyId }: LegalPolicy) =>
    step(() => {
      // The empty object means no changes yet; they are made in the editor.
      const draft = LegalPolicyEngine.createNewVersion(policyId, {}, actor);
      // Chooses the new draft, so the desk shows it beside the list and not the version it came
      // from. An audience filter that leaves the draft out still hides it.
      open(draft.policyId);
      onEdit(draft);
    });

  return (
    <>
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
          // `publishedAt` and not the status decides between Edit and New version. A draft that
          // was archived unpublished can still be edited, while a text that was once published
          // stays closed to edits even when archived.
          const { status, publishedAt } = policy;
          // A draft offers Archive, Edit and Publish; a published policy Archive and New version;
          // an archived one has no Archive but can be published again. Archiving goes straight
          // ahead unless it would remove the last published text of a type the checkout requires.
          // With two published versions of that type no question is asked, with one it is.
          return (
            <>
              {status !== "ARCHIVED" && (
                <Button
                  variant="subtle"
                  color="gray"
                  onClick={() => (isNeededForOrders(policy) ? askAbout(policy) : archive(policy))}
                >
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
      {stopsOrders && (
        <Confirm
          danger
          title={`Archive "${stopsOrders.title}"?`}
          message="Customers must agree to this document before they order, and no other version is published. The online stores take no orders until you publish one."
          confirmLabel="Archive and stop orders"
          onConfirm={() => {
            // Calls `archive` directly, as going through the button's test again would only bring
            // back the same question.
            archive(stopsOrders);
            askAbout(undefined);
          }}
          onCancel={() => askAbout(undefined)}
        />
      )}
    </>
  );
}

/**
 * Within this module the name hides the browser's global Document type.
 */
function Document({ policy }: { policy: LegalPolicy }) {
  // Gets every version of this policy's type, the shown one included, so the history appears only
  // from two versions on.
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
