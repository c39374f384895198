import { useSyncExternalStore } from "react";
import { getThemeConfig, setUserFontFamily, THEME_UPDATED_EVENT } from "../../../ui/page/themeConfig.ts";

/** The typeface of the page, which the platform proposes and the person chooses. */
export function useFont() {
  const font = useSyncExternalStore(watch, () => getThemeConfig().fontFamily);
  return { font, setFont: setUserFontFamily };
}

function watch(changed: () => void): () => void {
  window.addEventListener(THEME_UPDATED_EVENT, changed);
  return () => window.removeEventListener(THEME_UPDATED_EVENT, changed);
}
