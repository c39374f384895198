/*
 * Lists audited pages in two groups, those with warnings and those without, and shows one page in
 * full when it is picked. The search text and the chip live here, and both narrow `shown` before
 * it is split, so the groups follow the filters. The crawler figures arrive as one object beside
 * the pages, so that block reads the same whichever page is open.
 */
import { useState } from "react";
import type { AdminControlCenterEngine, SeoAuditEntry } from "../../../engines/operations/index.ts";
import { dmy } from "../../../shared/days.ts";
import { countOf } from "../../../shared/words.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Trouble } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { says, WorkList } from "../WorkList.tsx";

interface PagesTabProps {
  pages: readonly SeoAuditEntry[];
  /**
   * Taken from the engine method's return type, so a change there reaches this prop without a
   * second declaration.
   */
  crawlers: ReturnType<typeof AdminControlCenterEngine.getSitemapRobotsHealth>;
}

export function PagesTab({ pages, crawlers }: PagesTabProps) {
  const [search, setSearch] = useState("");
  // The chip labels are the stored values too. The filter tests for "ALL" alone and treats
  // anything else as "with warnings", so a third chip needs its own condition.
  const [filter, setFilter] = useState("ALL");
  // A page must pass both the chip and the search. With 2 warnings it lands under "To correct"
  // with a yellow 2; with none, `0 || "OK"` gives a green OK, and the chip "WITH WARNINGS" drops
  // it, leaving "In order" empty.
  const shown = pages.filter(
    (page) =>
      (filter === "ALL" || page.warnings.length > 0) &&
      says(search, page.routeId, page.title, page.metaDescription, page.canonicalUrl),
  );
  return (
    <WorkList
      label="Pages"
      groups={[
        ["To correct", shown.filter(({ warnings }) => warnings.length)],
        ["In order", shown.filter(({ warnings }) => !warnings.length)],
      ]}
      keyOf={({ routeId }) => routeId}
      filters={
        <>
          <SearchBox value={search} placeholder="Search pages" onChange={setSearch} />
          <Chips items={["ALL", "WITH WARNINGS"]} value={filter} onChange={setFilter} label="Pages" />
        </>
      }
      row={({ title, routeId, warnings }) => ({
        name: title || routeId,
        details: routeId,
        badge: <StateBadge tone={warnings.length ? "yellow" : "green"}>{warnings.length || "OK"}</StateBadge>,
      })}
      detail={(page) => (
        <>
          <PageTitle section title={page.title || page.routeId} line={page.canonicalUrl} />
          {page.warnings.map((warning) => (
            <Trouble key={warning}>{warning}</Trouble>
          ))}
          <p>{page.metaDescription}</p>
          <Details
            items={[
              ["Crawlers", page.robotsDirective],
              ["Shared as", page.ogTitle],
              ["Picture", page.ogImage],
            ]}
          />
          <PageTitle section title="Sitemap and crawler rules" line={crawlers.sitemapUrl} />
          <Details
            items={[
              ["Sitemap", `${crawlers.sitemapStatus}, ${crawlers.sitemapItemCount} entries`],
              ["Robots", `${crawlers.robotsStatus}, ${countOf(crawlers.disallowedRoutesCount, "path")} closed`],
              ["Generated", dmy(crawlers.lastGeneratedAt)],
            ]}
          />
        </>
      )}
      empty="No page matches."
    />
  );
}
