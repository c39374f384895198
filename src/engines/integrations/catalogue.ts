/** Looks providers up; nothing can be changed through it. */
import { INTEGRATION_PROVIDERS as all } from "./providers.ts";
import type { IntegrationProvider } from "./types.ts";

export const IntegrationRegistry = {
  // Copies the array, so a caller may sort or shorten the result without touching the catalogue.
  // The providers in it are the shared objects themselves and must not be changed.
  getAll: (): IntegrationProvider[] => [...all],
  getById: (providerId: string): IntegrationProvider | undefined =>
    all.find((provider) => provider.providerId === providerId),
  getByCategory: (category: string): IntegrationProvider[] => all.filter((provider) => provider.category === category),
  getImplemented: (): IntegrationProvider[] => all.filter(({ status }) => status === "IMPLEMENTED"),
  search(query: string): IntegrationProvider[] {
    // " Shop " is sought as "shop". A blank query becomes the empty string, which is contained in
    // any text, so the whole catalogue comes back.
    const sought = query.trim().toLowerCase();
    return all.filter(({ name, description, category, providerId }) =>
      [name, description, category, providerId].some((text) => text.toLowerCase().includes(sought)),
    );
  },
};
