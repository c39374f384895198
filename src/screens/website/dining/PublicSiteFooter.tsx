import { COMPANY_CONTACT as contact } from "../../../config/companyContact.ts";
import { DEFAULT_LEGAL_ENTITY_CONFIG as company } from "../../../config/legalEntity.ts";
import { FESTIQO_BRAND_CONFIG as brand } from "../../../utils/publicWebsite/index.ts";
import styles from "./DiningFrame.module.css";
import { Brand } from "./PublicSiteHeader.tsx";
import { siteLinks } from "./siteItems.ts";

interface PublicSiteFooterProps {
  onNavigate(route: string): void;
  onOpenCookiePreferences?(): void;
}

/** What has not been set leaves no gap and no lonely dot. */
const joined = (...texts: string[]): string => texts.filter(Boolean).join(" · ");

export function PublicSiteFooter({ onNavigate, onOpenCookiePreferences }: PublicSiteFooterProps) {
  const phones = joined(contact.primaryPhoneDisplay, contact.secondaryPhoneDisplay);
  const lines = [
    company.registeredAddress,
    joined(contact.primaryEmail || company.supportEmail, contact.secondaryEmail),
    phones && `Helpline: ${phones}`,
  ];
  return (
    <footer className={styles.footer}>
      <div className={styles.about}>
        <Brand onClick={() => onNavigate("home")} />
        <p>
          Hyperlocal dining discovery, table reservation and restaurant commerce marketplace, engineered and operated by{" "}
          <b>{brand.companyName}</b> under the Quenvo OS architecture.
        </p>
        <p>
          {lines.filter(Boolean).map((line) => (
            <span key={line}>{line}</span>
          ))}
        </p>
      </div>
      {siteLinks.map(([title, links]) => (
        <nav key={title} aria-label={title}>
          <h2>{title}</h2>
          {links.map(([label, route]) => {
            if (route !== "cookies") {
              return (
                <button key={label} type="button" onClick={() => onNavigate(route)}>
                  {label}
                </button>
              );
            }
            return (
              onOpenCookiePreferences && (
                <button key={label} type="button" onClick={onOpenCookiePreferences}>
                  {label}
                </button>
              )
            );
          })}
        </nav>
      ))}
      <p className={styles.grievance}>
        <span>
          <b>Statutory Grievance Redressal Officer:</b> {company.grievanceContactName} | Contact:{" "}
          {company.grievanceEmail}
        </span>
        <span>
          {company.gstNumber && `GSTIN: ${company.gstNumber} | `}Jurisdiction: {company.jurisdiction}
        </span>
      </p>
      <p className={styles.grievance}>
        <span>
          © {brand.copyrightYear} <a href={brand.corporateWebsiteUrl}>{brand.companyName}</a>
        </span>
        {onOpenCookiePreferences && (
          <button type="button" onClick={onOpenCookiePreferences}>
            Cookie Settings
          </button>
        )}
      </p>
    </footer>
  );
}
