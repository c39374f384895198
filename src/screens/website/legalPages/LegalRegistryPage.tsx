/** The documents that anybody may read: one column, large letters, and whom to ask at both ends. */
import { ArrowLeft, FileText, IndianRupee, LockKeyhole, Menu, Moon, Sun, X } from "lucide-react";
import { useState } from "react";
import { COMPANY_CONTACT as company } from "../../../config/companyContact.ts";
import { Key } from "../../../ui/kit/fields/Light.tsx";
import { BrandLogo } from "../../../ui/page/BrandLogo.tsx";
import { PublisherChip } from "../../../ui/page/PublisherChip.tsx";
import { navigateToPath } from "../../../ui/page/paths.ts";
import { useTheme } from "../../../ui/page/useTheme.ts";
import type { PageProps } from "../../../ui/page/view.ts";
import { useHead } from "../head.ts";
import { linkTo } from "../links.ts";
import { LEGAL_REGISTRY_DOCUMENTS, LEGAL_REGISTRY_NAV_LINKS } from "./documents.ts";
import styles from "./LegalRegistryPage.module.css";

const icons = { "/terms": FileText, "/privacy": LockKeyhole, "/refund-policy": IndianRupee };
const home = "/pricing";

export default function LegalRegistryPage(props: Partial<PageProps["legal"]>) {
  const { route = "/terms", onNavigate = navigateToPath } = props;
  const { theme, isDark, toggleTheme } = useTheme();
  const [isOpen, setOpen] = useState(false);
  const entry = LEGAL_REGISTRY_NAV_LINKS.find(({ path }) => path === route);
  const shown = LEGAL_REGISTRY_DOCUMENTS[entry?.path ?? "/terms"];
  useHead({
    title: `${shown.title} | Quenvo Rezu`,
    description: shown.subtitle,
    canonical: `${window.location.origin}${entry?.path ?? "/terms"}`,
  });
  const go = (path: string) => {
    setOpen(false);
    onNavigate(path);
  };
  const to = (path: string) => linkTo(path, go);
  const login = <Key onClick={props.onLaunchMerchantApp ?? (() => go("/"))}>Dukan Login</Key>;
  const documents = (which: "label" | "mobileLabel", withIcons = true) =>
    LEGAL_REGISTRY_NAV_LINKS.map(({ path, [which]: label }) => {
      const Icon = icons[path];
      return (
        <a key={path} {...to(path)} aria-current={path === route ? "page" : undefined}>
          {withIcons && <Icon size={18} aria-hidden />}
          {label}
        </a>
      );
    });

  return (
    <div className={styles.page}>
      <header className={styles.header}>
        <Key tone="tool" {...to(home)} icon={<ArrowLeft size={18} aria-hidden />}>
          <span>
            <span className={styles.wide}>Back to </span>Home / Pricing
          </span>
        </Key>
        <a {...to(home)} href={home} aria-label="Quenvo Home" className={styles.wide}>
          <BrandLogo variant="compact" size={32} theme={theme} />
        </a>
        <nav className={styles.entries} aria-label="Documents">
          {documents("label", false)}
        </nav>
        <span className={styles.tools}>
          <Key
            tone="tool"
            label="Toggle Theme"
            hint={isDark ? "Switch to Light Mode" : "Switch to Dark Mode"}
            onClick={toggleTheme}
          >
            {isDark ? <Sun size={20} aria-hidden /> : <Moon size={20} aria-hidden />}
          </Key>
          <span className={styles.wide}>{login}</span>
          <span className={styles.narrow}>
            <Key tone="tool" label="Toggle Menu" expanded={isOpen} onClick={() => setOpen(!isOpen)}>
              {isOpen ? <X size={22} aria-hidden /> : <Menu size={22} aria-hidden />}
            </Key>
          </span>
        </span>
      </header>
      {isOpen && (
        <nav className={styles.menu} aria-label="Menu">
          {documents("label")}
          <Key {...to(home)}>Back to Pricing</Key>
          {login}
        </nav>
      )}
      <ContactStrip effectiveDate={shown.effectiveDate} />
      <nav className={styles.row} aria-label="Documents">
        {documents("mobileLabel")}
      </nav>
      <div className={styles.columns}>
        <aside>
          <h2>Compliance Documents</h2>
          <nav aria-label="Compliance Documents">{documents("label")}</nav>
        </aside>
        <main>
          <p className={styles.by}>{company.legalName} · Statutory Policy</p>
          <h1>{shown.title}</h1>
          <p className={styles.subtitle}>{shown.subtitle}</p>
          <nav className={styles.contents} aria-label="Contents">
            {shown.sections.map(({ heading }) => (
              <a key={heading} href={`#${anchorOf(heading)}`}>
                {heading}
              </a>
            ))}
          </nav>
          {shown.sections.map(({ heading, body }) => (
            <section key={heading} id={anchorOf(heading)}>
              <h2>{heading}</h2>
              {body.map((paragraph) => (
                <p key={paragraph}>{paragraph}</p>
              ))}
            </section>
          ))}
          <footer>
            <p>
              <b>Grievance & Legal Contact:</b>{" "}
              {listed(company.legalName, company.address, company.primaryPhoneDisplay).join(", ")}
            </p>
            <Key tone="link" {...to(home)}>
              Return to Quenvo →
            </Key>
          </footer>
        </main>
      </div>
      <footer className={styles.footer}>
        <p>{listed(company.legalName, company.address, company.primaryPhoneDisplay).join(" · ")}</p>
        <PublisherChip />
      </footer>
    </div>
  );
}

/** "section-01" */
const anchorOf = (heading: string): string => `section-${heading.slice(0, 2)}`;

/** What has not been set is not shown. */
const listed = (...texts: string[]): string[] => texts.filter(Boolean);

function ContactStrip({ effectiveDate }: { effectiveDate: string }) {
  const { primaryPhoneDisplay, primaryTelHref, secondaryPhoneDisplay, secondaryTelHref } = company;
  const { primaryEmail, secondaryEmail } = company;
  return (
    <section className={styles.contact} aria-label="Contact">
      <p>
        <b>{company.legalName} · Official Legal & Statutory Registry</b>
        <br />
        {company.address}
      </p>
      {listed(primaryPhoneDisplay, secondaryPhoneDisplay, primaryEmail, secondaryEmail).length > 0 && (
        <p>
          Support: {primaryPhoneDisplay && <a href={primaryTelHref}>{primaryPhoneDisplay}</a>}{" "}
          {secondaryPhoneDisplay && <a href={secondaryTelHref}>{secondaryPhoneDisplay}</a>}
          <br />
          {primaryEmail && <a href={`mailto:${primaryEmail}`}>{primaryEmail}</a>}
          {secondaryEmail && ` / ${secondaryEmail}`}
        </p>
      )}
      <p>{effectiveDate}</p>
    </section>
  );
}
