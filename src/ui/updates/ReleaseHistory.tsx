/*
 * Shows the releases that the update centre holds, and above them the button that starts an update
 * while one is available. Data and action both arrive through `centre`; nothing is fetched or kept
 * here. The features of each release go through `Features`, which is exported because the update
 * windows draw their own lists with it.
 */
import { Button } from "@mantine/core";
import { StateBadge } from "../kit/figures/StateBadge.tsx";
import { PageTitle } from "../kit/layers/PageHeader.tsx";
import { EmptyText } from "../kit/lists/EmptyText.tsx";
import { releaseDate } from "./releases.ts";
import styles from "./updates.module.css";
import type { UpdateCentre } from "./useUpdateCentre.ts";

/** What each release has brought, newest first. */
export function ReleaseHistory({ centre }: { centre: UpdateCentre }) {
  // `history` is drawn in the order in which it comes: LATEST goes to the first entry, not to the
  // highest version, so the list must arrive sorted. INSTALLED needs exactly the same text as
  // `installedVersion`.
  const { history, installedVersion, isAvailable, targetVersion, busy, startUpdate } = centre;
  return (
    <section className={styles.part}>
      <PageTitle section title="Version History & What's New" line={`Currently Installed: v${installedVersion}`}>
        {isAvailable && (
          <Button variant="default" disabled={busy === "update"} onClick={() => void startUpdate()}>
            {busy === "update" ? "Backing up..." : `Update to v${targetVersion}`}
          </Button>
        )}
      </PageTitle>
      {history.length === 0 && <EmptyText>Release changelog is loading or offline.</EmptyText>}
      <ol className={styles.releases}>
        {history.map(({ id, version, title, releasedAt, features }, at) => (
          <li key={id}>
            <p className={styles.release}>
              <b>v{version}</b>
              {at === 0 && <StateBadge tone="blue">LATEST</StateBadge>}
              {version === installedVersion && <StateBadge tone="green">INSTALLED</StateBadge>}
              {releasedAt && <span>{releaseDate(releasedAt)}</span>}
            </p>
            <p className={styles.releaseTitle}>{title}</p>
            <Features list={features} />
          </li>
        ))}
      </ol>
    </section>
  );
}

/**
 * The text itself is the key, so the lines of one list must differ from one another.
 */
export const Features = ({ list }: { list: readonly string[] }) => (
  <ul className={styles.features}>
    {list.map((feature) => (
      <li key={feature}>{feature}</li>
    ))}
  </ul>
);
