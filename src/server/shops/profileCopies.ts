import { saveTenantWhatsAppButtonConfig } from "../whatsapp/config.ts";

/**
 * The shop's tagline, address and phone are printed in other places too. Each of them keeps its own copy
 * and adds its line here; it is told whenever the owner saves the settings.
 */
export interface ProfileCopy {
  name: string;
  /** Only what was given; a text may be empty. */
  save(tenantId: string, profile: { tagline?: string; address?: string; phone?: string }): void | Promise<void>;
}

export const profileCopies: readonly ProfileCopy[] = [
  {
    name: "WhatsApp messages",
    save: async (tenantId, { tagline: customTagline, address: shopAddress, phone }) => {
      await saveTenantWhatsAppButtonConfig(tenantId, { customTagline, shopAddress, callPhone: phone || undefined });
    },
  },
];
