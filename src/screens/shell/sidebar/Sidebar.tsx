/** The shell's navigation: a column on counters, a rail of icons when collapsed, a drawer on phones. */
import { ArrowLeft, Globe, Headset, PanelLeftClose, PanelLeftOpen, UtensilsCrossed, X } from "lucide-react";
import { useEffect, useState } from "react";
import { COMPANY_CONTACT } from "../../../config/companyContact.ts";
import type { IndustryWords } from "../../../config/industryRegistry/counter.ts";
import type { IndustryType } from "../../../config/industryRegistry/index.ts";
import type { MenuGroup } from "../../../shared/views.ts";
import { useLanguage } from "../../../ui/kit/hooks/useLanguage.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { FetchedScreen } from "../../../ui/kit/layers/FetchedScreen.tsx";
import { lazyLayer } from "../../../ui/kit/layers/lazyPart.tsx";
import { BrandLogo } from "../../../ui/page/BrandLogo.tsx";
import { useTheme } from "../../../ui/page/useTheme.ts";
import type { BusinessProfile } from "../../../utils/onboardingEngine/index.ts";
import { safeStorage } from "../../../utils/safeStorage.ts";
import { useMenuColumn } from "../useMenuColumn.ts";
import { Entry } from "./Entry.tsx";
import { isEntryLit, type SidebarEntry } from "./menu.ts";
import styles from "./Sidebar.module.css";

export interface SidebarProps {
  shop: BusinessProfile;
  menu: readonly SidebarEntry[];
  activeView: string;
  /** The view, and for the settings their tab: "settings:thermal-printer". */
  activeTarget: string;
  industry: IndustryWords;
  /** The shop's trade, for which a release may be meant. */
  trade: IndustryType;
  isRestaurant: boolean;
  /** Where a tap on the shop's name leads. */
  homeView: string;
  isWhatsAppLive: boolean;
  /** The owner's way to the public pages; absent in the desktop shell and for staff. */
  showsWebsite: boolean;
  onNavigate(target: string): void;
  onOpenWhatsAppDrawer(): void;
  onReturnToAdmin?: (() => void) | undefined;
  isMobileOpen: boolean;
  onCloseMobile(): void;
}

const MenuDrawer = lazyLayer(() => import("./MenuDrawer.tsx"));

const updateCentre = () => import("../../../ui/updates/SoftwareUpdateCenter.tsx");

const COLLAPSED_KEY = "zr_sidebar_collapsed_v1";

export function Sidebar(props: SidebarProps) {
  const isNarrow = useNarrow();
  const hasColumn = useMenuColumn() && !isNarrow;
  const [isCollapsed, setCollapsed] = useState(() => safeStorage.getItem(COLLAPSED_KEY) === "true");
  const [openGroups, setOpenGroups] = useState<readonly MenuGroup[]>(["pos-orders"]);
  const collapse = (collapsed: boolean) => {
    setCollapsed(collapsed);
    safeStorage.setItem(COLLAPSED_KEY, String(collapsed));
  };

  // Whatever way a view was opened, its group shows where one is.
  const lit = props.menu.find((entry) => "group" in entry && isEntryLit(entry, props.activeView));
  const litGroup = lit && "group" in lit ? lit.group : undefined;
  useEffect(() => {
    if (litGroup) setOpenGroups((open) => (open.includes(litGroup) ? open : [...open, litGroup]));
  }, [litGroup]);

  const toggleGroup = (key: MenuGroup, isRail: boolean) => {
    if (isRail) collapse(false);
    setOpenGroups((open) =>
      open.includes(key) && !isRail ? open.filter((group) => group !== key) : [...new Set([...open, key])],
    );
  };
  const panel = (isRail: boolean, inDrawer: boolean) => (
    <Panel
      {...props}
      isRail={isRail}
      openGroups={openGroups}
      onToggleGroup={(key) => toggleGroup(key, isRail)}
      onClose={inDrawer ? props.onCloseMobile : undefined}
      onCollapse={inDrawer ? undefined : () => collapse(!isCollapsed)}
    />
  );

  return (
    <>
      {hasColumn && (
        <aside className={styles.column} data-rail={isCollapsed || undefined}>
          {panel(isCollapsed, false)}
        </aside>
      )}
      {props.isMobileOpen && <MenuDrawer onClose={props.onCloseMobile}>{panel(false, true)}</MenuDrawer>}
    </>
  );
}

interface PanelProps extends SidebarProps {
  isRail: boolean;
  openGroups: readonly MenuGroup[];
  onToggleGroup(key: MenuGroup): void;
  onClose?: (() => void) | undefined;
  onCollapse?: (() => void) | undefined;
}

function Panel(props: PanelProps) {
  const { isRail, menu, onClose, onCollapse } = props;
  const { t } = useLanguage();
  const open = (target: string) => {
    props.onNavigate(target);
    onClose?.();
  };
  const helpline = COMPANY_CONTACT.primaryPhoneDisplay;
  const help = `${t("nav.needHelp")} ${t("nav.contactSupport")}`;

  return (
    <div className={styles.panel} data-rail={isRail || undefined}>
      <div className={styles.top}>
        {props.isRestaurant ? <RestaurantBlock {...props} onOpen={open} /> : <RetailBlock {...props} onOpen={open} />}
        {onClose && (
          <button type="button" className={styles.close} aria-label="Close Sidebar" onClick={onClose}>
            <X size={20} aria-hidden />
          </button>
        )}
      </div>

      <nav className={styles.list} aria-label="Primary Sidebar Navigation">
        {menu.map((entry) => (
          <Entry key={"group" in entry ? entry.group : entry.target} {...props} entry={entry} onOpen={open} />
        ))}
        {props.showsWebsite && (
          <button
            type="button"
            className={styles.website}
            title={isRail ? t("nav.publicWebsite") : undefined}
            onClick={() => open("public-website")}
          >
            {isRail ? (
              <Globe size={18} aria-hidden />
            ) : (
              <>
                <span className={styles.words}>
                  <span>🌐 {t("nav.publicWebsite")}</span>
                  <small>Pricing & Marketing Page</small>
                </span>
                <span className={styles.badge}>VISIT</span>
              </>
            )}
          </button>
        )}
      </nav>

      <footer className={styles.foot}>
        {props.onReturnToAdmin && (
          <button
            type="button"
            className={styles.footRow}
            title="Back to Admin Dashboard"
            onClick={() => {
              onClose?.();
              props.onReturnToAdmin?.();
            }}
          >
            {isRail ? <ArrowLeft size={18} aria-label="Back to Admin Dashboard" /> : "← Back to Admin Dashboard"}
          </button>
        )}
        {props.isRestaurant && !isRail && <Brand size={28} />}
        <UpdateBadge trade={props.trade} isRail={isRail} />
        <button
          type="button"
          className={styles.footRow}
          title={helpline ? `${help} (${helpline})` : help}
          aria-label={isRail ? help : undefined}
          onClick={() => open("help-support")}
        >
          <Headset size={18} aria-hidden />
          {!isRail && (
            <span className={styles.words}>
              <strong>{help}</strong>
              {helpline && <small>{helpline}</small>}
            </span>
          )}
        </button>
        {!isRail && (
          <p className={styles.credit}>
            Powered by <strong>{COMPANY_CONTACT.companyName}</strong>
          </p>
        )}
        {onCollapse && (
          <button
            type="button"
            className={styles.footRow}
            title={isRail ? "Expand Sidebar" : "Collapse Sidebar"}
            aria-label={isRail ? "Expand Sidebar" : undefined}
            onClick={onCollapse}
          >
            {isRail ? <PanelLeftOpen size={18} aria-hidden /> : <PanelLeftClose size={18} aria-hidden />}
            {!isRail && <span>Collapse Sidebar</span>}
          </button>
        )}
      </footer>
    </div>
  );
}

function RestaurantBlock({ shop, isRail, homeView, onOpen }: PanelProps & { onOpen(target: string): void }) {
  const name = shop.businessName || "QUENVO";
  const tagline = shop.tagline && !/kestrava/i.test(shop.tagline) ? shop.tagline : "Quenvo Rezu for Restaurant";
  return (
    <button type="button" className={styles.shop} title={name} onClick={() => onOpen(homeView)}>
      <span className={styles.logo}>
        {shop.logoUrl ? <img src={shop.logoUrl} alt="" /> : <UtensilsCrossed size={20} aria-hidden />}
      </span>
      {!isRail && (
        <span className={styles.words}>
          <strong>{name}</strong>
          <small>{tagline}</small>
        </span>
      )}
    </button>
  );
}

function RetailBlock({ shop, industry, isRail, onOpen }: PanelProps & { onOpen(target: string): void }) {
  return (
    <div className={styles.retail}>
      <button
        type="button"
        className={styles.brand}
        title={shop.businessName || "Quenvo Rezu"}
        onClick={() => onOpen("dashboard")}
      >
        {isRail ? <BrandLogo variant="icon-only" size={34} theme="light" /> : <Brand size={32} />}
      </button>
      {!isRail && (
        <div
          className={styles.edition}
          style={{
            background: industry.accentBg,
            borderColor: industry.borderAccent,
            // Darkened towards the page's own text, because small words need more contrast than a pill's colour has.
            color: `color-mix(in srgb, ${industry.accentText} 55%, var(--text))`,
          }}
        >
          <span>Quenvo Rezu for</span>
          <span>{industry.defaultUnit}</span>
          <strong>{industry.badge}</strong>
        </div>
      )}
    </div>
  );
}

function Brand({ size }: { size: number }) {
  const { theme } = useTheme();
  return <BrandLogo variant="compact" size={size} theme={theme} />;
}

let isStarted = false;

/** News of versions comes when the first screen has long stood, and takes no line from it. */
function UpdateBadge({ trade, isRail }: { trade: IndustryType; isRail: boolean }) {
  const [isDue, setDue] = useState(isStarted);
  useEffect(() => {
    const timer = setTimeout(() => {
      isStarted = true;
      setDue(true);
    }, 3000);
    return () => clearTimeout(timer);
  }, []);
  if (!isDue) return null;
  return (
    <FetchedScreen
      load={updateCentre}
      props={{ mode: "compact", businessCategory: trade, isNarrow: isRail }}
      isPart
      // Nobody asked for it, so its absence is no news.
      onFailed={() => undefined}
    />
  );
}
