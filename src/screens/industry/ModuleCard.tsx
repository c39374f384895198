/*
 * Draws one module of the catalogue and offers what can be done with it in its present status. In
 * a shop the card is little more than name, category and the choice of primary industry; in a
 * sample it also shows status, version, features and the switches. Nothing is kept here: status,
 * version and reason are read from `modules` at each render, and clicks go straight back to it,
 * except configuring and suspending, for which the caller opens a dialog.
 */
import { Button } from "@mantine/core";
import { PauseCircle, Settings } from "lucide-react";
import type { IndustryModuleDefinition, IndustryModuleStatus } from "../../engines/industryModules/types.ts";
import { type BadgeTone, StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import styles from "./industry.module.css";
import { ModuleIcon } from "./ModuleIcon.tsx";
import type { IndustryModules } from "./useIndustryModules.ts";

/**
 * As a Record over the status type it must name every status; a new one without a tone fails to
 * compile.
 */
const tones: Record<IndustryModuleStatus, BadgeTone> = {
  ENABLED: "green",
  DISABLED: "gray",
  SUSPENDED: "yellow",
  AVAILABLE: "blue",
};

interface ModuleCardProps {
  module: IndustryModuleDefinition;
  modules: IndustryModules;
  isSample: boolean;
  /**
   * Neither callback takes an argument: the catalogue has already bound the module to them.
   */
  onConfigure(): void;
  onSuspend(): void;
}

export function ModuleCard({ module, modules, isSample, onConfigure, onSuspend }: ModuleCardProps) {
  const { industryCode: code, supportedFeatures: features } = module;
  // The business's status for this module, not to be confused with `module.status`, the release
  // stage that stands beside it on the card.
  const status = modules.statusOf(code);
  const isPrimary = modules.config.primaryIndustry === code;
  // A module may have no entry among the installed ones. The reason is shown only while the status
  // is SUSPENDED, so one left from earlier would not appear.
  const suspendedReason = modules.config.installedModules[code]?.suspendedReason;
  // One element for several places, whose conditions exclude each other so that it is drawn once:
  // in the header in a shop; in a sample among the badges when this is the primary module,
  // otherwise in the footer.
  const primaryKey = isPrimary ? (
    <StateBadge tone="accent">Primary</StateBadge>
  ) : (
    <Button
      variant="subtle"
      color="accent"
      title="Make this the primary industry for your business"
      onClick={() => modules.makePrimary(module)}
    >
      Set Primary
    </Button>
  );
  // React leaves out an attribute that is undefined. `isPrimary || undefined` matters because
  // `data-primary="false"` would still match a plain `[data-primary]` selector. Of the features
  // the first three are named and the rest counted: five give three names and "+2 more", exactly
  // three give no count.
  return (
    <article className={styles.card} data-status={isSample ? status : undefined} data-primary={isPrimary || undefined}>
      <header className={styles.cardHead}>
        <span className={styles.cardIcon}>
          <ModuleIcon name={module.iconName} />
        </span>
        <div className={styles.cardWords}>
          <h3>{module.displayName}</h3>
          <p>{isSample ? `${module.category} • v${modules.versionOf(module)}` : module.category}</p>
        </div>
        {!isSample && primaryKey}
      </header>
      {isSample && (
        <>
          <div className={styles.badges}>
            {isPrimary && primaryKey}
            <StateBadge tone={tones[status]}>{status}</StateBadge>
            <span className={styles.quiet}>{module.status.replaceAll("_", " ")} RELEASE</span>
          </div>
          <p className={styles.description} title={module.description}>
            {module.description}
          </p>
          <p className={styles.features}>
            <b>{features.length} Features Included</b>
            {features.slice(0, 3).map((feature) => (
              <code key={feature}>{feature}</code>
            ))}
            {features.length > 3 && <span>+{features.length - 3} more</span>}
          </p>
          {status === "SUSPENDED" && suspendedReason && (
            <p className={styles.suspended}>Suspended: {suspendedReason}</p>
          )}
          <footer className={styles.cardFoot}>
            {!isPrimary && primaryKey}
            <ModuleSwitches module={module} modules={modules} onConfigure={onConfigure} onSuspend={onSuspend} />
          </footer>
        </>
      )}
    </article>
  );
}

/**
 * The status decides the buttons: ENABLED can be suspended or disabled, SUSPENDED can only be
 * reactivated, AVAILABLE and DISABLED can be enabled. Configuring is possible in each of them.
 * Disabling, enabling and reactivating call `modules` at once, while suspending goes through the
 * caller, since a reason has to be asked for first.
 */
function ModuleSwitches({ module, modules, onConfigure, onSuspend }: Omit<ModuleCardProps, "isSample">) {
  const { industryCode: code } = module;
  const status = modules.statusOf(code);
  // The buttons that show just an icon carry the module's name in their label; otherwise a screen
  // reader would read the same words on every card.
  return (
    <>
      <span className={styles.gap} />
      <Button
        variant="subtle"
        color="gray"
        title="Configure Module Settings"
        aria-label={`Configure Module Settings of ${module.displayName}`}
        onClick={onConfigure}
      >
        <Settings size={20} aria-hidden />
      </Button>
      {status === "ENABLED" && (
        <>
          <Button
            variant="subtle"
            color="gray"
            title="Suspend Module"
            aria-label={`Suspend Module ${module.displayName}`}
            onClick={onSuspend}
          >
            <PauseCircle size={20} aria-hidden />
          </Button>
          <Button variant="default" onClick={() => modules.disable(code)}>
            Disable
          </Button>
        </>
      )}
      {status === "SUSPENDED" && (
        <Button variant="default" onClick={() => modules.reactivate(code)}>
          Reactivate
        </Button>
      )}
      {(status === "AVAILABLE" || status === "DISABLED") && (
        <Button variant="default" onClick={() => modules.enable(code)}>
          Enable
        </Button>
      )}
    </>
  );
}
