import { type ReactNode, useLayoutEffect, useMemo, useState } from "react";
import { applyStatusBarTheme } from "../../../utils/platform.ts";
import { safeStorage } from "../../../utils/safeStorage.ts";
import { ThemeContext, type ThemeName } from "../useTheme.ts";

export const THEME_STORAGE_KEY = "quenvo_theme";

export function ThemeProvider({ children }: { children: ReactNode }) {
  const [theme, setTheme] = useState<ThemeName>(storedOrSystemTheme);

  // Before the first paint, so that a dark counter never flashes white.
  useLayoutEffect(() => {
    const { classList, style } = document.documentElement;
    classList.remove("light", "dark");
    classList.add(theme);
    style.colorScheme = theme;
    safeStorage.setItem(THEME_STORAGE_KEY, theme);
    void applyStatusBarTheme(theme);
  }, [theme]);

  const value = useMemo(
    () => ({
      theme,
      isDark: theme === "dark",
      toggleTheme: () => setTheme((current) => (current === "dark" ? "light" : "dark")),
      setTheme,
    }),
    [theme],
  );
  return <ThemeContext value={value}>{children}</ThemeContext>;
}

function storedOrSystemTheme(): ThemeName {
  const stored = safeStorage.getItem(THEME_STORAGE_KEY);
  if (stored === "light" || stored === "dark") return stored;
  return window.matchMedia?.("(prefers-color-scheme: dark)").matches ? "dark" : "light";
}
