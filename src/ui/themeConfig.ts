/** The page's brand colours, font and font size: kept, fetched from the platform, and put on the document. */

import { nowIso } from "../shared/clock.ts";
import { raiseEvent } from "../shared/events.ts";
import { apiUrl } from "../utils/apiBase.ts";
import { readJson, writeJson } from "../utils/documents/index.ts";
import { safeStorage } from "../utils/safeStorage.ts";

export interface ThemeConfig {
  /** "#" and six hexadecimal digits, as the other colours. */
  primaryColor: string;
  primaryHoverColor: string;
  accentColor: string;
  /** A name of `FONT_STACKS`. */
  fontFamily: string;
  /** Percent. */
  fontScale: number;
  updatedAt: string;
}

export const DEFAULT_THEME_CONFIG: ThemeConfig = {
  primaryColor: "#DC2626",
  primaryHoverColor: "#B91C1C",
  accentColor: "#4F46E5",
  fontFamily: "Plus Jakarta Sans",
  fontScale: 100,
  updatedAt: nowIso(),
};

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

const systemFonts = '-apple-system, BlinkMacSystemFont, "Segoe UI"';

/** Every known font name with the list written for it. */
export const FONT_STACKS: Readonly<Record<string, string>> = {
  "Plus Jakarta Sans": `"Plus Jakarta Sans", ${systemFonts}, Roboto, sans-serif`,
  Inter: `"Inter", ${systemFonts}, Roboto, sans-serif`,
  Poppins: `"Poppins", ${systemFonts}, Roboto, sans-serif`,
  "Mukta (Hindi-English)": `"Mukta", "Plus Jakarta Sans", ${systemFonts}, sans-serif`,
  "System Clean": `system-ui, ${systemFonts}, Roboto, sans-serif`,
  Roboto: `"Roboto", ${systemFonts}, sans-serif`,
  Outfit: `"Outfit", ${systemFonts}, Roboto, sans-serif`,
  "System Default": `system-ui, ${systemFonts}, Roboto, sans-serif`,
};

/** Fonts that are not on every machine, as the web-font service names them. */
export const WEB_FONT_FAMILIES: Readonly<Record<string, string>> = {
  "Plus Jakarta Sans": "Plus+Jakarta+Sans:wght@400;500;600;700;800",
  Inter: "Inter:wght@400;500;600;700;800",
  Poppins: "Poppins:wght@400;500;600;700;800",
  "Mukta (Hindi-English)": "Mukta:wght@400;500;600;700;800",
  Roboto: "Roboto:wght@400;500;700;900",
  Outfit: "Outfit:wght@400;500;600;700;800",
};

const isKnownFont = (name: string): boolean => Object.hasOwn(FONT_STACKS, name);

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

function withDefaults(given: Partial<ThemeConfig> | null): ThemeConfig {
  if (!given || typeof given !== "object") return { ...DEFAULT_THEME_CONFIG };
  const present = Object.entries(given).filter(([, value]) => value !== undefined && value !== null);
  return { ...DEFAULT_THEME_CONFIG, ...Object.fromEntries(present) };
}

function dress(root: HTMLElement, config: ThemeConfig): void {
  const scale = Math.min(1.18, Math.max(0.88, (Number(config.fontScale) || 100) / 100));
  const fonts = (isKnownFont(config.fontFamily) && FONT_STACKS[config.fontFamily]) || FONT_STACKS["Plus Jakarta Sans"]!;
  const set = (name: string, value: string) => root.style.setProperty(name, value);
  set("--qnw-primary", config.primaryColor);
  set("--qnw-btn-bg", config.primaryColor);
  set("--qnw-primary-hover", config.primaryHoverColor || config.primaryColor);
  set("--qnw-accent", config.accentColor);
  set("--qnw-font-family", fonts);
  set("--qnw-font-scale", String(scale));
  root.style.fontFamily = fonts;
  root.dataset.qnwFont = config.fontFamily;
  loadGoogleFontStylesheet(config.fontFamily);
}

const fontLinkId = "qnw-global-google-font";
const fontService = "https://fonts.googleapis.com/css2";
/** Lies in the page's own files, so that a counter without a network looks the same. */
const shippedFont = "Plus Jakarta Sans";

/** Keeps the document's one web-font link in step with the font; a font of the machine needs none. */
export function loadGoogleFontStylesheet(family: string): void {
  const known = document.getElementById(fontLinkId) as HTMLLinkElement | null;
  const wanted = Object.hasOwn(WEB_FONT_FAMILIES, family) ? WEB_FONT_FAMILIES[family] : undefined;
  if (!wanted) {
    known?.remove();
    return;
  }
  const address = `${fontService}?family=${wanted}&display=swap`;
  const link = known ?? document.createElement("link");
  link.id = fontLinkId;
  link.rel = "stylesheet";
  // A disabled link names the font and fetches nothing.
  link.toggleAttribute("disabled", family === shippedFont);
  if (link.href !== address) link.href = address;
  if (!known) document.head.append(link);
}
