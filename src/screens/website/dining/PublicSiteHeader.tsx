import { Menu, UtensilsCrossed, X } from "lucide-react";
import { useState } from "react";
import { Key } from "../../../ui/kit/fields/Light.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { FESTIQO_BRAND_CONFIG as brand } from "../../../utils/publicWebsite/index.ts";
import styles from "./DiningFrame.module.css";
import { siteItems } from "./siteItems.ts";

interface PublicSiteHeaderProps {
  currentRoute: string;
  /** Opens a page at its top; the present one goes back to its top. */
  onNavigate(route: string): void;
  onLaunchMerchantApp?: (() => void) | undefined;
}

export function PublicSiteHeader({ currentRoute, onNavigate, onLaunchMerchantApp }: PublicSiteHeaderProps) {
  const [isOpen, setOpen] = useState(false);
  const go = (route: string) => {
    setOpen(false);
    onNavigate(route);
  };
  const entry = (route: string) => ({
    type: "button" as const,
    onClick: () => go(route),
    "aria-current": route === currentRoute ? ("page" as const) : undefined,
  });
  return (
    <header className={styles.header}>
      <div className={styles.strip}>
        <p>
          <i aria-hidden /> Hyperlocal Dining & Food Commerce Platform by <b>{brand.companyName}</b>
        </p>
        <p>
          {brand.supportPhone && (
            <>
              Helpline: {brand.supportPhone} <span aria-hidden>|</span>{" "}
            </>
          )}
          <button type="button" onClick={() => go("legal")}>
            DPDP Act & Grievance Disclosures
          </button>
        </p>
      </div>
      <div className={styles.bar}>
        <Brand onClick={() => go("home")} />
        <nav aria-label="Festiqo">
          {siteItems.slice(0, 6).map((item) => (
            <button key={item.route} {...entry(item.route)}>
              {item.label}
              {"badge" in item && <StateBadge tone="red">{item.badge}</StateBadge>}
            </button>
          ))}
          <button data-apart="" {...entry("partners")}>
            Partners
          </button>
        </nav>
        <div className={styles.actions}>
          <Key tone="tool" onClick={() => go("download")}>
            Get Apps
          </Key>
          {onLaunchMerchantApp ? (
            <Key onClick={onLaunchMerchantApp}>Merchant / Staff Portal</Key>
          ) : (
            <Key onClick={() => go("restaurants")}>Order Food</Key>
          )}
        </div>
        <span className={styles.toggle}>
          <Key tone="tool" label="Toggle Navigation Menu" expanded={isOpen} onClick={() => setOpen(!isOpen)}>
            {isOpen ? <X size={22} aria-hidden /> : <Menu size={22} aria-hidden />}
          </Key>
        </span>
      </div>
      {isOpen && (
        <nav className={styles.menu} aria-label="Festiqo menu">
          {siteItems.map(({ route, label, Icon }) => (
            <button key={route} {...entry(route)}>
              <Icon size={20} aria-hidden />
              {label}
            </button>
          ))}
          <Key onClick={() => go("download")}>Download Festiqo Suite (4 Apps)</Key>
          {onLaunchMerchantApp && (
            <Key
              tone="tool"
              onClick={() => {
                setOpen(false);
                onLaunchMerchantApp();
              }}
            >
              Switch to Merchant / Admin Console
            </Key>
          )}
        </nav>
      )}
    </header>
  );
}

export const Brand = ({ onClick }: { onClick(): void }) => (
  <button type="button" className={styles.brand} onClick={onClick}>
    <span className={styles.mark}>
      <UtensilsCrossed size={20} aria-hidden />
    </span>
    <span>
      <b>
        Festiqo <small>P27</small>
      </b>
      <small>by Quenvo</small>
    </span>
  </button>
);
