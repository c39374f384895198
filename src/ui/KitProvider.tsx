/** Everything the merchant's screens need around them: widget styles, theme, light or dark, the toaster. */
import "@mantine/core/styles.layer.css";
import "./mantine.css";
import { MantineProvider } from "@mantine/core";
import type { ReactNode } from "react";
import { Toaster } from "./Toast.tsx";
import { theme } from "./theme.ts";
import { useTheme } from "./useTheme.ts";

export function KitProvider({ children }: { children: ReactNode }) {
  const { theme: scheme } = useTheme();
  return (
    <MantineProvider theme={theme} forceColorScheme={scheme}>
      {children}
      <Toaster />
    </MantineProvider>
  );
}
