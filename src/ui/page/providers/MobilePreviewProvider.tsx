import { type ReactNode, useMemo, useState } from "react";
import { MobilePreviewContext } from "../../kit/hooks/useMobilePreview.ts";
import { usePhoneWindow } from "../../kit/hooks/useNarrow.ts";

export function MobilePreviewProvider({ children }: { children: ReactNode }) {
  const [isMobilePreview, setMobilePreview] = useState(false);
  const isNarrowViewport = usePhoneWindow();

  const value = useMemo(
    () => ({
      isMobilePreview,
      isNarrowViewport,
      isMobileView: isMobilePreview || isNarrowViewport,
      toggleMobilePreview: () => setMobilePreview((isOn) => !isOn),
      setMobilePreview,
    }),
    [isMobilePreview, isNarrowViewport],
  );
  return <MobilePreviewContext value={value}>{children}</MobilePreviewContext>;
}
