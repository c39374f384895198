/** The page's brand colours, font and font size: kept, fetched from the platform, and put on the document. */

import { nowIso } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { apiUrl } from "../../utils/apiBase.ts";
import { readJson, writeJson } from "../../utils/documents/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { DEFAULT_THEME_CONFIG, dress, isKnownFont, type ThemeConfig, withDefaults } from "./themeLook.ts";

export * from "./themeLook.ts";

export const THEME_CONFIG_STORAGE_KEY = "zr_global_theme_config_v1";
export const USER_FONT_STORAGE_KEY = "zr_user_font_family_v1";
export const THEME_UPDATED_EVENT = "zr:global-theme-updated";

/** What the header's font switcher offers. */
export const USER_FONT_OPTIONS = [
  { id: "Plus Jakarta Sans", label: "Plus Jakarta Sans", sample: "Default Modern" },
  { id: "Poppins", label: "Poppins", sample: "Geometric Clean" },
  { id: "Inter", label: "Inter", sample: "Sharp POS" },
  { id: "Mukta (Hindi-English)", label: "Mukta (Hindi-English)", sample: "हिन्दी + English" },
  { id: "System Clean", label: "System Clean", sample: "Native OS Fast" },
] as const;

/** The user's own font, which wins over the platform's. */
export function getUserFontFamily(): string | undefined {
  const name = safeStorage.getItem(USER_FONT_STORAGE_KEY);
  return name && isKnownFont(name) ? name : undefined;
}

export function getThemeConfig(): ThemeConfig {
  const stored = readJson<Partial<ThemeConfig> | null>(THEME_CONFIG_STORAGE_KEY, null);
  const isDamaged = !stored && safeStorage.getItem(THEME_CONFIG_STORAGE_KEY) !== null;
  if (isDamaged) return { ...DEFAULT_THEME_CONFIG };
  const userFont = getUserFontFamily();
  return { ...withDefaults(stored), ...(userFont && { fontFamily: userFont }) };
}

export function setUserFontFamily(name: string): ThemeConfig {
  safeStorage.setItem(USER_FONT_STORAGE_KEY, name);
  return applyThemeConfig({ ...getThemeConfig(), fontFamily: name, updatedAt: nowIso() });
}

/** At start: the stored look at once, then the platform's when the server answers. Never fails. */
export async function loadThemeConfig(): Promise<ThemeConfig> {
  const local = applyThemeConfig(getThemeConfig());
  try {
    const answer = await fetch(apiUrl("/api/system/theme-config"));
    if (!answer.ok) return local;
    const body = (await answer.json()) as { success?: boolean; config?: Partial<ThemeConfig> } | null;
    if (body?.success !== true || !body.config) return local;
    const userFont = getUserFontFamily();
    return applyThemeConfig({ ...body.config, ...(userFont && { fontFamily: userFont }) });
  } catch {
    return local; // offline, or no answer that can be read
  }
}

/** Lays a config over the defaults, puts it on the document, keeps it and tells every screen. */
export function applyThemeConfig(given: Partial<ThemeConfig>): ThemeConfig {
  const config = withDefaults(given);
  if (typeof document !== "undefined") dress(document.documentElement, config);
  writeJson(THEME_CONFIG_STORAGE_KEY, config);
  raiseEvent(THEME_UPDATED_EVENT, config);
  return config;
}
