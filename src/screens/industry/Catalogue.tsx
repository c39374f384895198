/*
 * Narrows the module definitions by search text, category and status, and draws a card for each
 * one left. The three filters live here as state, while a module's status is asked of `modules` at
 * every render, so a card can leave the list as soon as its status no longer fits. Configuring and
 * suspending are passed up to the caller, which opens the dialogs.
 */
import { Select } from "@mantine/core";
import { SearchX } from "lucide-react";
import { useState } from "react";
import type { IndustryModuleDefinition } from "../../engines/industryModules/types.ts";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import styles from "./industry.module.css";
import { ModuleCard } from "./ModuleCard.tsx";
import type { IndustryModules } from "./useIndustryModules.ts";

interface CatalogueProps {
  definitions: readonly IndustryModuleDefinition[];
  modules: IndustryModules;
  /**
   * Outside a sample the status filter is not drawn, so `status` stays "ALL" there and hides
   * nothing.
   */
  isSample: boolean;
  onConfigure(module: IndustryModuleDefinition): void;
  onSuspend(code: string): void;
}

/**
 * The values are compared as they stand with what `statusOf` returns; "ALL" is no status but the
 * word that switches the filter off.
 */
const statuses = [
  { value: "ALL", label: "All Statuses" },
  { value: "ENABLED", label: "Enabled" },
  { value: "AVAILABLE", label: "Available" },
  { value: "DISABLED", label: "Disabled" },
  { value: "SUSPENDED", label: "Suspended" },
];

export function Catalogue({ definitions, modules, isSample, onConfigure, onSuspend }: CatalogueProps) {
  // The manager unmounts this component when another tab is opened, so all three filters start
  // afresh on return.
  const [search, setSearch] = useState("");
  // Mantine's Select reports null when the chosen option is picked again; the handlers below turn
  // that back into "ALL".
  const [category, setCategory] = useState("ALL");
  const [status, setStatus] = useState("ALL");
  // A Set keeps the first of equal values in the order met: Food, Retail, Food gives Food, Retail.
  const categories = [...new Set(definitions.map((module) => module.category))];
  const wanted = search.toLowerCase();
  // A module must pass all three filters, but the search needs a hit in just one of its three
  // texts. Both sides are in small letters, so "gas_agency" finds GAS_AGENCY, and an empty search
  // matches every module.
  const listed = definitions.filter(
    (module) =>
      (category === "ALL" || module.category === category) &&
      (status === "ALL" || modules.statusOf(module.industryCode) === status) &&
      [module.displayName, module.description, module.industryCode].some((text) => text.toLowerCase().includes(wanted)),
  );

  return (
    <>
      <div className={styles.filters}>
        <SearchBox
          value={search}
          placeholder={isSample ? "Search industries, codes, features..." : "Dhandha dhundhein"}
          onChange={setSearch}
        />
        <Select
          aria-label="Category:"
          data={[{ value: "ALL", label: "All Categories" }, ...categories]}
          value={category}
          onChange={(value) => setCategory(value ?? "ALL")}
        />
        {isSample && (
          <Select aria-label="Status:" data={statuses} value={status} onChange={(value) => setStatus(value ?? "ALL")} />
        )}
      </div>
      {listed.length === 0 && (
        <EmptyText
          icon={<SearchX size={24} />}
          hint="Try another word or category."
          actionLabel="Show all modules"
          onAction={() => {
            // All three are reset together, since any one left standing could keep the list empty.
            setSearch("");
            setCategory("ALL");
            setStatus("ALL");
          }}
        >
          No module matches.
        </EmptyText>
      )}
      <div className={styles.cards}>
        {listed.map((module) => (
          <ModuleCard
            key={module.industryCode}
            module={module}
            modules={modules}
            isSample={isSample}
            onConfigure={() => onConfigure(module)}
            onSuspend={() => onSuspend(module.industryCode)}
          />
        ))}
      </div>
    </>
  );
}
