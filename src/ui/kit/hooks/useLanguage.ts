import { createContext, useContext } from "react";
import { type LanguageCode, translate } from "./translations.ts";

export interface LanguageContextValue {
  language: LanguageCode;
  setLanguage(code: LanguageCode): void;
  /** The text of a key such as "nav.dashboard"; English, then the fallback, then the key itself stand in for it. */
  t(key: string, fallback?: string): string;
}

/** Filled by the page's language provider; a screen outside it speaks English. */
export const LanguageContext = createContext<LanguageContextValue>({
  language: "en",
  setLanguage: () => {},
  t: (key, fallback) => translate("en", key, fallback),
});

export const useLanguage = (): LanguageContextValue => useContext(LanguageContext);
