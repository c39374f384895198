/** The look that the platform gives every shop: read by each page when it opens. */
import { eq } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { platformAdminConfig } from "../../db/schema.ts";
import { nowIso, nowMs } from "../../shared/clock.ts";
import { dataPath, readJsonFile, writeJsonFile } from "../jsonFiles.ts";

export interface ThemeConfig {
  /** "#" and six hexadecimal digits, like the other two colours. */
  primaryColor: string;
  primaryHoverColor: string;
  accentColor: string;
  fontFamily: string;
  fontScale: number;
  updatedAt: string;
}

const fontFamilies = ["Plus Jakarta Sans", "Inter", "Poppins", "Roboto", "Outfit", "System Default"];
const fontScales = [92, 100, 106, 112];

/** Changes what the patch names; the shade of a button under the pointer follows its colour unless it is given, too. */
export async function savePlatformThemeConfig(patch: Record<string, unknown>): Promise<ThemeConfig> {
  const current = await getPlatformThemeConfig();
  const settings = ["accentColor", "fontFamily", "fontScale"].filter((field) => patch[field] !== undefined);
  const next = normalizeThemeConfig({
    ...current,
    ...Object.fromEntries(settings.map((field) => [field, patch[field]])),
    primaryColor: sanitizeHexColor(patch.primaryColor, current.primaryColor),
    primaryHoverColor: patch.primaryHoverColor,
    updatedAt: nowIso(),
  });
  // The database first: a look that it refused must not come back from the file.
  if (isDatabaseConfigured) {
    const changes = { themeConfigJson: next, updatedAt: new Date(nowMs()) };
    await db
      .insert(platformAdminConfig)
      .values({ id: "default", ...changes })
      .onConflictDoUpdate({ target: platformAdminConfig.id, set: changes });
  }
  await writeJsonFile(themeFile(), next, 2);
  return next;
}

const themeFile = (): string => dataPath("platform_theme_config.json");

/** The database's look, else the file's, else the built-in one; a page must never wait for a database that is away. */
export async function getPlatformThemeConfig(): Promise<ThemeConfig> {
  return normalizeThemeConfig((await storedInDatabase()) ?? (await storedInFile()) ?? {});
}

async function storedInDatabase(): Promise<unknown> {
  if (!isDatabaseConfigured) return null;
  try {
    const [row] = await db
      .select({ theme: platformAdminConfig.themeConfigJson })
      .from(platformAdminConfig)
      .where(eq(platformAdminConfig.id, "default"));
    return row?.theme;
  } catch {
    return null;
  }
}

const storedInFile = (): Promise<unknown> => readJsonFile<unknown>(themeFile(), null).catch(() => null);

/** Whatever was stored, as a look that every page can wear. */
export function normalizeThemeConfig(stored: unknown): ThemeConfig {
  const raw = (typeof stored === "object" && stored !== null ? stored : {}) as Partial<
    Record<keyof ThemeConfig, unknown>
  >;
  const primaryColor = sanitizeHexColor(raw.primaryColor, "#DC2626");
  const fontFamily = String(raw.fontFamily ?? "").trim();
  const fontScale = Number(raw.fontScale);
  return {
    primaryColor,
    primaryHoverColor: sanitizeHexColor(raw.primaryHoverColor, darkenHexColor(primaryColor)),
    accentColor: sanitizeHexColor(raw.accentColor, "#4F46E5"),
    fontFamily: fontFamilies.includes(fontFamily) ? fontFamily : "Plus Jakarta Sans",
    fontScale: fontScales.includes(fontScale) ? fontScale : 100,
    updatedAt: typeof raw.updatedAt === "string" ? raw.updatedAt : nowIso(),
  };
}

export function sanitizeHexColor(raw: unknown, fallback: string): string {
  const text = String(raw ?? "").trim();
  if (/^#[0-9a-f]{6}$/i.test(text)) return text.toUpperCase();
  if (/^#[0-9a-f]{3}$/i.test(text))
    return `#${[...text.slice(1)].map((digit) => digit + digit).join("")}`.toUpperCase();
  return fallback;
}

/** The shade of a button under the pointer: the same hue with less light. */
export function darkenHexColor(color: string): string {
  const channels = [1, 3, 5].map((at) => Math.round(Number.parseInt(color.slice(at, at + 2), 16) * 0.84));
  return `#${channels.map((channel) => channel.toString(16).padStart(2, "0")).join("")}`.toUpperCase();
}
