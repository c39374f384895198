import { type ReactNode, useEffect, useLayoutEffect, useMemo, useState } from "react";
import { safeStorage } from "../../../utils/safeStorage.ts";
import { isLanguageCode, type LanguageCode, translate } from "../../kit/hooks/translations.ts";
import { LanguageContext } from "../../kit/hooks/useLanguage.ts";

export const LANGUAGE_STORAGE_KEY = "quenvo_language_v1";

export function LanguageProvider({ children }: { children: ReactNode }) {
  const [language, setLanguage] = useState<LanguageCode>(() => {
    const stored = safeStorage.getItem(LANGUAGE_STORAGE_KEY);
    return isLanguageCode(stored) ? stored : "en";
  });

  // Whatever is set on the document itself styles the whole page anew, unless it stands before the page is measured.
  useLayoutEffect(() => {
    safeStorage.setItem(LANGUAGE_STORAGE_KEY, language);
    const page = document.documentElement;
    page.setAttribute("data-zr-lang", language);
    // What reads the page aloud, or offers to translate it, goes by this.
    page.lang = language === "hinglish" ? "hi-Latn" : language;
  }, [language]);

  // The words of both scripts come only to somebody who reads Devanagari; without them the screens speak as they do.
  useEffect(() => {
    if (language !== "hi") return;
    let stop: (() => void) | undefined;
    let isOver = false;
    import("../hindi/readInHindi.ts").then(
      ({ readInHindi }) => {
        if (!isOver) stop = readInHindi();
      },
      () => undefined,
    );
    return () => {
      isOver = true;
      stop?.();
    };
  }, [language]);

  const value = useMemo(
    () => ({
      language,
      setLanguage,
      t: (key: string, fallback?: string) => translate(language, key, fallback),
    }),
    [language],
  );
  return <LanguageContext value={value}>{children}</LanguageContext>;
}
