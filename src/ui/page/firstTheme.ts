import { ordinaryStore } from "../../utils/documents/ordinaryStore.ts";
import type { ThemeName } from "./useTheme.ts";

export const THEME_STORAGE_KEY = "quenvo_theme";

export function storedOrSystemTheme(): ThemeName {
  const stored = ordinaryStore.get(THEME_STORAGE_KEY);
  if (stored === "light" || stored === "dark") return stored;
  return window.matchMedia?.("(prefers-color-scheme: dark)").matches ? "dark" : "light";
}
