/** The brand colours, font and font size of a page, and how they get onto the document. */
import { nowIso } from "../../shared/clock.ts";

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

export const isKnownFont = (name: string): boolean => Object.hasOwn(FONT_STACKS, name);

export function withDefaults(given: Partial<ThemeConfig> | null): ThemeConfig {
  if (!given || typeof given !== "object") return { ...DEFAULT_THEME_CONFIG };
  const present = Object.entries(given).filter(([, value]) => value !== undefined && value !== null);
  // The default's darker red belongs to its red: another colour without a darker one stays as it is.
  const hover = given.primaryColor ? { primaryHoverColor: given.primaryColor } : {};
  return { ...DEFAULT_THEME_CONFIG, ...hover, ...Object.fromEntries(present) };
}

export function dress(root: HTMLElement, config: ThemeConfig): void {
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
