import { apiUrl } from "../../utils/apiAddress.ts";
import { dress, type ThemeConfig, withDefaults } from "./themeLook.ts";

/** For pages that strangers open: the platform's colours, when they come. Nothing is kept. */
export async function wearPlatformColours(): Promise<void> {
  try {
    const answer = await fetch(apiUrl("/api/system/theme-config"));
    const body = (await answer.json()) as { success?: boolean; config?: Partial<ThemeConfig> };
    if (body.success && body.config) dress(document.documentElement, withDefaults(body.config));
  } catch {
    // The page's own colours stay.
  }
}
