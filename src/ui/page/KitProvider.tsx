/**
 * Everything the merchant's screens need around them: widget styles, theme, light or dark, the toaster. Also the styles of
 * widgets that come later: with each new sheet that has layers the browser loads its fonts anew and measures the whole page.
 */
import "@mantine/core/styles.layer.css";
import "@mantine/dates/styles.layer.css";
import "@mantine/charts/styles.layer.css";
import "./mantine.css";
import { MantineProvider } from "@mantine/core";
import type { ReactNode } from "react";
import { Toaster } from "../kit/layers/Toast.tsx";
import { theme } from "./theme.ts";
import { useTheme } from "./useTheme.ts";

/** Without a layout, as in widget tests, a list that just opened would soon take itself for scrolled out of sight. */
const environment = import.meta.env.MODE === "test" ? "test" : "default";

export function KitProvider({ children }: { children: ReactNode }) {
  const { theme: scheme } = useTheme();
  return (
    <MantineProvider theme={theme} forceColorScheme={scheme} env={environment}>
      {children}
      {/* Dialogs, menus and calendars stand here and not beside the page: so they stay inside the phone preview. */}
      <div id="layers" />
      <Toaster />
    </MantineProvider>
  );
}
