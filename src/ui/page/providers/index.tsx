/** The choices that every screen reads: language, light or dark, kind of shop, phone layout. */
import type { ReactNode } from "react";
import { IndustryProvider } from "./IndustryProvider.tsx";
import { LanguageProvider } from "./LanguageProvider.tsx";
import { MobilePreviewProvider } from "./MobilePreviewProvider.tsx";
import { ThemeProvider } from "./ThemeProvider.tsx";

export function PageProviders({ children }: { children: ReactNode }) {
  return (
    <LanguageProvider>
      <ThemeProvider>
        <IndustryProvider>
          <MobilePreviewProvider>{children}</MobilePreviewProvider>
        </IndustryProvider>
      </ThemeProvider>
    </LanguageProvider>
  );
}
