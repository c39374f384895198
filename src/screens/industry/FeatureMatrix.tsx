/*
 * Sets the registered features in a table, with the module each belongs to and whether that module
 * is switched on for this business. The rows come from the fixed registry; the business has its
 * say through `modules.statusOf`, asked while the cells are drawn. So the release stage is the
 * feature's own, and the business status is that of its module.
 */
import { findIndustryModule } from "../../engines/industryModules/catalogue.ts";
import type { IndustryFeatureEntry } from "../../engines/industryModules/types.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { type Column, DataTable } from "../../ui/kit/lists/DataTable.tsx";
import styles from "./industry.module.css";
import { ModuleIcon } from "./ModuleIcon.tsx";
import type { IndustryModules } from "./useIndustryModules.ts";

interface FeatureMatrixProps {
  features: readonly IndustryFeatureEntry[];
  modules: IndustryModules;
}

export function FeatureMatrix({ features, modules }: FeatureMatrixProps) {
  // Built inside the component because the last column reads the current `modules`; kept outside,
  // it could not see a status change.
  const columns: Column<IndustryFeatureEntry>[] = [
    {
      key: "feature",
      label: "Feature Key & Name",
      phone: "name",
      // The `featureId` shown here is also the row's key in the table, so it has to be unique in
      // the registry.
      cell: (feature) => (
        <>
          <code className={styles.key}>{feature.featureId}</code>
          <b>{feature.name}</b>
        </>
      ),
    },
    {
      key: "module",
      label: "Industry Module",
      // A code that the catalogue does not know still gets a readable cell: the code stands in for
      // the name, and `ModuleIcon` draws its default icon.
      cell: (feature) => {
        const module = findIndustryModule(feature.industryCode);
        return (
          <span className={styles.withIcon}>
            <ModuleIcon name={module?.iconName} />
            {module?.displayName ?? feature.industryCode}
          </span>
        );
      },
    },
    { key: "description", label: "Description", phone: "hidden", cell: (feature) => feature.description },
    {
      key: "stage",
      label: "Release Stage",
      phone: "hidden",
      cell: (feature) => <StateBadge>{feature.status}</StateBadge>,
    },
    {
      key: "status",
      label: "Business Status",
      phone: "badge",
      // Only ENABLED counts as active. A feature of a module that is SUSPENDED, DISABLED or merely
      // AVAILABLE reads Inactive, whatever its release stage.
      cell: (feature) =>
        modules.statusOf(feature.industryCode) === "ENABLED" ? (
          <StateBadge tone="green">Active</StateBadge>
        ) : (
          <StateBadge>Inactive</StateBadge>
        ),
    },
  ];
  return (
    <>
      <PageTitle
        section
        title="Granular Industry Feature Matrix"
        badge={<StateBadge>{features.length} Active Features</StateBadge>}
        line="Authoritative feature flags dynamically registered across all industry modules."
      />
      <DataTable
        label="Features"
        columns={columns}
        rows={features}
        keyOf={(feature) => feature.featureId}
        pageSize={100}
      />
    </>
  );
}
