/*
 * Lists the data fields the system keeps, narrowed by a search text and a classification, and
 * explains the chosen field. The detail ends with a preview that sends one sample value through
 * the engine's masking twice, as a clerk and as the officer, to show what each would see. Nothing
 * here changes the inventory; the only state is the two filters and the sample text.
 */
import { TextInput } from "@mantine/core";
import { useState } from "react";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import {
  CLASSIFICATIONS,
  type DataInventoryEntry,
  DataGovernanceEngine as engine,
} from "../../../engines/operations/index.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { toneOf, wordOf } from "../tones.ts";
import { says, WorkList } from "../WorkList.tsx";

/** Shows how a field looks to people at the counter. */
const clerk: PlatformActor = {
  id: "usr_staff_ui",
  name: "Staff Clerk",
  role: "CASHIER",
  permissions: ["sales.pos.access"],
};

interface InventoryTabProps {
  inventory: readonly DataInventoryEntry[];
  /**
   * Used only for the "Compliance sees" line of the preview.
   */
  officer: PlatformActor;
}

/**
 * The detail is keyed by field, so picking another field mounts a new `FieldDetail` and its sample
 * goes back to the starting value. Without the key, text typed for one field would carry over to
 * the next.
 */
export function InventoryTab({ inventory, officer }: InventoryTabProps) {
  const [search, setSearch] = useState("");
  // Either "ALL" or one of `CLASSIFICATIONS`. A classification added to that list gets its chip
  // without a change here.
  const [classification, setClassification] = useState<string>("ALL");
  // An entry must pass both tests, so a search hit in another classification stays hidden until
  // the chip is changed. The search covers key, purpose and domain; owner and storage places,
  // though shown in the detail, aren't searched.
  const shown = inventory.filter(
    (entry) =>
      (classification === "ALL" || entry.classification === classification) &&
      says(search, entry.fieldKey, entry.purpose, entry.domain),
  );
  return (
    <WorkList
      label="Data inventory"
      keyOf={({ fieldKey }) => fieldKey}
      groups={[["", shown]]}
      empty="No field matches this search."
      filters={
        <>
          <SearchBox value={search} placeholder="Search field, purpose or domain" onChange={setSearch} />
          <Chips
            items={["ALL", ...CLASSIFICATIONS]}
            value={classification}
            onChange={setClassification}
            label="Classification"
          />
        </>
      }
      row={(entry) => ({
        name: entry.fieldKey,
        details: entry.purpose,
        badge: <StateBadge tone={toneOf(entry.classification)}>{entry.classification}</StateBadge>,
      })}
      detail={(entry) => <FieldDetail key={entry.fieldKey} entry={entry} officer={officer} />}
    />
  );
}

/**
 * The stored facts come straight from the entry. The preview below them depends on the typed
 * sample, the field's key and the actor, so the same text can come out differently for another
 * field.
 */
function FieldDetail({ entry, officer }: { entry: DataInventoryEntry; officer: PlatformActor }) {
  // Only a starting text for the preview. What is typed stays in this component and goes nowhere
  // but to `maskField`.
  const [sample, setSample] = useState("27ABCDE1234F1Z5");
  // Called while rendering, so both lines follow each keystroke. An empty result, as an emptied
  // sample may give, shows as a dash.
  const shownTo = (actor: PlatformActor) => engine.maskField(entry.fieldKey, sample, actor) || "–";
  return (
    <>
      <PageTitle
        section
        title={entry.fieldKey}
        badge={<StateBadge tone={toneOf(entry.classification)}>{entry.classification}</StateBadge>}
        line={`${wordOf(entry.domain)} · ${entry.owner}`}
      />
      <p>{entry.purpose}</p>
      <Details
        items={[
          ["Stored as", wordOf(entry.encryptionStatus)],
          ["Sensitivity", entry.sensitivity],
          ["Export", wordOf(entry.exportRestriction)],
          ["Deletion", wordOf(entry.deletionEligibility)],
          ["Retention policy", entry.retentionPolicyId],
          ["Kept in", entry.storageLocations.join(", ")],
        ]}
      />
      <PageTitle section title="Masking preview" />
      <TextInput label="Sample value" value={sample} onChange={({ currentTarget }) => setSample(currentTarget.value)} />
      <Details
        items={[
          [`${clerk.name} sees`, shownTo(clerk)],
          ["Compliance sees", shownTo(officer)],
        ]}
      />
    </>
  );
}
