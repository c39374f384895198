import { type ReactNode, useLayoutEffect, useMemo, useState } from "react";
import { ordinaryStore } from "../../../utils/documents/ordinaryStore.ts";
import { applyStatusBarTheme } from "../../../utils/platform.ts";
import { storedOrSystemTheme, THEME_STORAGE_KEY } from "../firstTheme.ts";
import { ThemeContext, type ThemeName } from "../useTheme.ts";

export function ThemeProvider({ children }: { children: ReactNode }) {
  const [theme, setTheme] = useState<ThemeName>(storedOrSystemTheme);

  // Before the first paint, so that a dark counter never flashes white.
  useLayoutEffect(() => {
    const { classList, style } = document.documentElement;
    classList.remove("light", "dark");
    classList.add(theme);
    style.colorScheme = theme;
    ordinaryStore.set(THEME_STORAGE_KEY, theme);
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
