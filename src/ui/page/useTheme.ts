import { createContext, useContext } from "react";

export type ThemeName = "light" | "dark";

export interface ThemeContextValue {
  theme: ThemeName;
  isDark: boolean;
  toggleTheme(): void;
  setTheme(theme: ThemeName): void;
}

/** Filled by the page's theme provider; a screen outside it is light. */
export const ThemeContext = createContext<ThemeContextValue>({
  theme: "light",
  isDark: false,
  toggleTheme: () => {},
  setTheme: () => {},
});

export const useTheme = (): ThemeContextValue => useContext(ThemeContext);
