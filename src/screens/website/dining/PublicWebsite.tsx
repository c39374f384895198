/** The dining site: one page between header and footer, and the document's head, which always speaks of that page. */
import { type ReactNode, useCallback, useEffect, useLayoutEffect, useRef, useState } from "react";
import {
  MarketingAttributionEngine as attribution,
  ConversionFunnelTracker as funnel,
  GoogleAnalyticsIntegration as tag,
} from "../../../engines/measurement/index.ts";
import { useTheme } from "../../../ui/page/useTheme.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import { FESTIQO_BRAND_CONFIG as brand, PublicWebsiteEngine as site } from "../../../utils/publicWebsite/index.ts";
import { CookieConsentBanner } from "../cookies/CookieConsentBanner.tsx";
import { CookiePreferenceCenter } from "../cookies/CookiePreferenceCenter.tsx";
import { setCanonical, setMeta, setStructuredData } from "../head.ts";
import MerchantLandingPage from "../landing/MerchantLandingPage.tsx";
import { AboutPage } from "./AboutPage.tsx";
import { AppDownloadPage } from "./AppDownloadPage.tsx";
import { ContactPage } from "./ContactPage.tsx";
import frame from "./DiningFrame.module.css";
import { DiningHomePage } from "./DiningHomePage.tsx";
import { HowItWorksPage } from "./HowItWorksPage.tsx";
import { LegalDirectoryPage } from "./LegalDirectoryPage.tsx";
import { OffersHubPage } from "./OffersHubPage.tsx";
import { PartnerTracksPage } from "./PartnerTracksPage.tsx";
import { PublicSiteFooter } from "./PublicSiteFooter.tsx";
import { PublicSiteHeader } from "./PublicSiteHeader.tsx";
import { RestaurantsDirectoryPage } from "./RestaurantsDirectoryPage.tsx";
import { SupportPage } from "./SupportPage.tsx";
import { useSiteRoute } from "./useSiteRoute.ts";

export interface PublicWebsiteProps {
  initialRoute?: string;
  onLaunchMerchantApp?: () => void;
  onLaunchPrivacyCenter?: () => void;
  onLaunchAdminDesk?: () => void;
}

/** As a view of the shop's app, which has the other places that the site leads to. */
export default function PublicWebsiteView({ openView }: ViewProps) {
  return (
    <PublicWebsite
      onLaunchMerchantApp={() => openView("dashboard")}
      onLaunchPrivacyCenter={() => openView("customer-privacy-center")}
      onLaunchAdminDesk={() => openView("admin-trust-console")}
    />
  );
}

export function PublicWebsite({ initialRoute = "home", ...launch }: PublicWebsiteProps) {
  const { onLaunchMerchantApp, onLaunchPrivacyCenter, onLaunchAdminDesk } = launch;
  const [route, navigate] = useSiteRoute(initialRoute);
  const [isChoosing, setChoosing] = useState(false);
  const top = useRef<HTMLDivElement>(null);
  useSiteHead(route);
  const go = useCallback(
    (next: string) => {
      navigate(next);
      // Whatever scrolls here, it need not be the window.
      top.current?.scrollIntoView({ behavior: "smooth" });
    },
    [navigate],
  );
  const launchApp = (appId: string) => {
    if (appId === "app_quenvo_restaurant") onLaunchMerchantApp?.();
    if (appId === "app_tolvenu_admin_suite") onLaunchAdminDesk?.();
    if (appId === "app_festiqo_consumer") go("restaurants");
  };
  const openCookies = () => setChoosing(true);
  const readPrivacyPolicy = () => {
    setChoosing(false);
    go("legal");
  };

  const pages: Record<string, () => ReactNode> = {
    about: () => <AboutPage onNavigate={go} />,
    restaurants: () => <RestaurantsDirectoryPage onNavigate={go} />,
    offers: () => <OffersHubPage onNavigate={go} />,
    "how-it-works": () => <HowItWorksPage onNavigate={go} />,
    download: () => <AppDownloadPage onLaunchApp={launchApp} />,
    partners: () => <PartnerTracksPage onNavigate={go} onLaunchMerchantOnboarding={onLaunchMerchantApp} />,
    support: () => <SupportPage onNavigate={go} onLaunchPrivacyCenter={onLaunchPrivacyCenter} />,
    contact: () => <ContactPage />,
    legal: () => <LegalDirectoryPage />,
  };
  const page = (Object.hasOwn(pages, route) && pages[route]) || (() => <DiningHomePage onNavigate={go} />);

  return (
    <div ref={top}>
      {route === "home" ? (
        <MerchantLandingPage
          onLaunchMerchantApp={onLaunchMerchantApp ?? (() => undefined)}
          onNavigateContact={() => go("contact")}
        />
      ) : (
        <AlwaysDark>
          <PublicSiteHeader currentRoute={route} onNavigate={go} onLaunchMerchantApp={onLaunchMerchantApp} />
          <main className={frame.main} key={route}>
            {page()}
          </main>
          <PublicSiteFooter onNavigate={go} onOpenCookiePreferences={openCookies} />
        </AlwaysDark>
      )}
      <CookieConsentBanner onOpenPreferences={openCookies} onOpenPrivacyPolicy={readPrivacyPolicy} />
      <CookiePreferenceCenter
        isOpen={isChoosing}
        onClose={() => setChoosing(false)}
        onOpenPrivacyPolicy={readPrivacyPolicy}
      />
    </div>
  );
}

/** The site has one look at all hours; the shop gets its own back. */
function AlwaysDark({ children }: { children: ReactNode }) {
  const { theme } = useTheme();
  useLayoutEffect(() => {
    const { classList, style } = document.documentElement;
    const wear = (next: string) => {
      classList.remove("light", "dark");
      classList.add(next);
      style.colorScheme = next;
    };
    wear("dark");
    return () => wear(theme);
  }, [theme]);
  return <div className={frame.page}>{children}</div>;
}

function useSiteHead(route: string): void {
  useEffect(() => {
    const { title } = document;
    attribution.parseAndCaptureAttribution(window.location.href, document.referrer);
    return () => {
      document.title = title;
    };
  }, []);

  useEffect(() => {
    const page = site.getPageSEO(route);
    funnel.trackPageView(route, page.title);
    tag.trackPageView(page.canonicalUrl, page.title);
    document.title = route === "home" ? "Quenvo Rezu" : page.title;
    setMeta("name", "description", page.metaDescription);
    setMeta("name", "robots", page.robotsDirective);
    setMeta("property", "og:title", page.ogTitle);
    setMeta("property", "og:description", page.ogDescription);
    setMeta("property", "og:url", page.canonicalUrl);
    setMeta("property", "og:type", page.ogType);
    setMeta("property", "og:image", page.ogImage);
    setMeta("property", "og:site_name", brand.brandName);
    setMeta("name", "twitter:card", page.twitterCard);
    setMeta("name", "twitter:title", page.ogTitle);
    setMeta("name", "twitter:description", page.ogDescription);
    setMeta("name", "twitter:image", page.ogImage);
    setCanonical(page.canonicalUrl);
    const objects = [
      site.getOrganizationStructuredData(),
      site.getWebSiteStructuredData(),
      site.getWebPageStructuredData(route),
    ];
    setStructuredData({ "@context": objects[0]!["@context"], "@graph": objects });
  }, [route]);
}
