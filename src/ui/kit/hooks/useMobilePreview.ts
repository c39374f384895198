import { createContext, useContext } from "react";

export interface MobilePreviewContextValue {
  /** The user's choice to see the phone layout on a wide screen. */
  isMobilePreview: boolean;
  /** The window itself is as narrow as a phone. */
  isNarrowViewport: boolean;
  /** Either of the two. */
  isMobileView: boolean;
  toggleMobilePreview(): void;
  setMobilePreview(on: boolean): void;
}

/** Filled by the page's mobile preview provider. */
export const MobilePreviewContext = createContext<MobilePreviewContextValue>({
  isMobilePreview: false,
  isNarrowViewport: false,
  isMobileView: false,
  toggleMobilePreview: () => {},
  setMobilePreview: () => {},
});

export const useMobilePreview = (): MobilePreviewContextValue => useContext(MobilePreviewContext);
