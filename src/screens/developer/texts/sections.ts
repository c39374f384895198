import type { SpecPhase } from "../phases.ts";
import type { SpecSection } from "./section.ts";

const tables = {
  phase0: async () => (await import("./phase0.ts")).phase0SpecSections,
  phase1: async () => (await import("./phase1.ts")).phase1SpecSections,
  phase2: async () => (await import("./phase2.ts")).phase2SpecSections,
  phase4a: async () => (await import("./phase4a.ts")).phase4aSpecSections,
  phase4b: async () => (await import("./phase4b.ts")).phase4bSpecSections,
};

const known = new Map<() => unknown, Promise<readonly SpecSection[]>>();

/** The phase's own table, fetched once; the phases after 4B share theirs with it. */
export function sectionsOfPhase(phase: SpecPhase): Promise<readonly SpecSection[]> {
  const load = phase in tables ? tables[phase as keyof typeof tables] : tables.phase4b;
  const loading = known.get(load) ?? load();
  known.set(load, loading);
  // A lost connection is tried again the next time.
  loading.catch(() => known.delete(load));
  return loading;
}

/** A section is found by any text that a reader sees, its code apart. */
export function filterSpecSections(sections: readonly SpecSection[], query: string): readonly SpecSection[] {
  if (!query.trim()) return sections;
  const sought = query.toLowerCase();
  return sections.filter(({ title, summary, category, content = "", keyTakeaways }) =>
    [title, summary, category, content, ...keyTakeaways].some((text) => text.toLowerCase().includes(sought)),
  );
}

/** "3. Alpha. Beta" is listed as "Alpha". */
export const shortTitle = (title: string): string => title.split(". ")[1] || title;
