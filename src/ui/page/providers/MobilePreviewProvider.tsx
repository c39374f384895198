import { type ReactNode, useEffect, useMemo, useState } from "react";
import { MobilePreviewContext } from "../../kit/hooks/useMobilePreview.ts";

const isNarrow = () => window.innerWidth < 600;

export function MobilePreviewProvider({ children }: { children: ReactNode }) {
  const [isMobilePreview, setMobilePreview] = useState(false);
  const [isNarrowViewport, setIsNarrowViewport] = useState(isNarrow);

  useEffect(() => {
    const measure = () => setIsNarrowViewport(isNarrow());
    measure();
    window.addEventListener("resize", measure);
    return () => window.removeEventListener("resize", measure);
  }, []);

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
