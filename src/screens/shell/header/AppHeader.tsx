/** The bar above every view: which shop, search, the clock, new bill, and how the till stands with the world. */
import { Menu as DropDown } from "@mantine/core";
import { Check, ChefHat, ChevronDown, Languages, Menu, Moon, Search, Sun, Zap } from "lucide-react";
import type { ReactNode } from "react";
import { dmy, time12 } from "../../../shared/days.ts";
import { SUPPORTED_LANGUAGES } from "../../../ui/kit/hooks/translations.ts";
import { useClock } from "../../../ui/kit/hooks/useClock.ts";
import { useLanguage } from "../../../ui/kit/hooks/useLanguage.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { USER_FONT_OPTIONS } from "../../../ui/page/themeConfig.ts";
import { useTheme } from "../../../ui/page/useTheme.ts";
import type { ViewActor } from "../../../ui/page/view.ts";
import { useMenuColumn } from "../useMenuColumn.ts";
import type { useWhatsAppLink } from "../useWhatsAppLink.ts";
import styles from "./AppHeader.module.css";
import { SyncState } from "./SyncState.tsx";
import { UserMenu } from "./UserMenu.tsx";
import { useFont } from "./useFont.ts";
import { WhatsAppPanel } from "./WhatsAppPanel.tsx";

export interface AppHeaderProps {
  shopName: string;
  actor: ViewActor;
  /** What the person is called here: "Owner", "Waiter". */
  roleLabel: string;
  /** Tickets that the kitchen still has; absent outside restaurants. */
  openKots?: number | undefined;
  /** Absent for staff who have nothing to do with it. */
  whatsApp?: ReturnType<typeof useWhatsAppLink> | undefined;
  isWhatsAppOpen: boolean;
  onWhatsAppToggle(isOpen: boolean): void;
  onOpenPalette(): void;
  /** Absent for staff who work in one shop only. */
  onOpenBusinessSwitcher?: (() => void) | undefined;
  onToggleSidebar(): void;
  onNavigate(target: string): void;
  onOpenFastPos?: (() => void) | undefined;
  onSwitchToStaffLogin(): void;
  onReturnToAdmin?: (() => void) | undefined;
  onToggleZoomBar(): void;
  onLogout(): void;
}

export function AppHeader(props: AppHeaderProps) {
  const isNarrow = useNarrow();
  const hasMenuColumn = useMenuColumn();
  const { isDark, toggleTheme } = useTheme();
  const { shopName, onOpenBusinessSwitcher, openKots } = props;

  return (
    <header className={styles.header} data-narrow={isNarrow || undefined} data-menu-beside={hasMenuColumn || undefined}>
      <button type="button" className={styles.menu} aria-label="Menu kholein" onClick={props.onToggleSidebar}>
        <Menu size={20} aria-hidden />
      </button>
      {onOpenBusinessSwitcher && !isNarrow ? (
        <button type="button" className={styles.shop} title="Switch Store" onClick={onOpenBusinessSwitcher}>
          <span>{shopName}</span>
          <ChevronDown size={16} aria-hidden />
        </button>
      ) : (
        <span className={styles.shop}>
          <span>{shopName}</span>
        </span>
      )}

      <button
        type="button"
        className={styles.search}
        aria-keyshortcuts="Control+K"
        aria-label={isNarrow ? "Search" : undefined}
        onClick={props.onOpenPalette}
      >
        <Search size={isNarrow ? 20 : 18} aria-hidden />
        <span>Search</span>
        <kbd aria-hidden>Ctrl K</kbd>
      </button>
      <Clock />
      {openKots !== undefined && (
        <button type="button" className={styles.key} onClick={() => props.onNavigate("restaurant-kot")}>
          <ChefHat size={18} aria-hidden />
          {openKots} KOT
        </button>
      )}
      {props.onOpenFastPos && (
        <button type="button" className={styles.key} onClick={props.onOpenFastPos}>
          <Zap size={18} aria-hidden />
          Fast POS
        </button>
      )}

      <SyncState />
      {!isNarrow && (
        <>
          {props.whatsApp && <WhatsAppPanel {...props} whatsApp={props.whatsApp} />}
          <LanguageChoice />
          <button
            type="button"
            className={styles.tool}
            aria-label={isDark ? "Light mode" : "Dark mode"}
            title={isDark ? "Light mode" : "Dark mode"}
            onClick={toggleTheme}
          >
            {isDark ? <Sun size={20} aria-hidden /> : <Moon size={20} aria-hidden />}
          </button>
        </>
      )}
      <UserMenu {...props} isNarrow={isNarrow} />
    </header>
  );
}

function Clock() {
  const now = useClock(15_000);
  return (
    <time className={styles.clock}>
      {dmy(now)}, {time12(now)}
    </time>
  );
}

function LanguageChoice() {
  const { language, setLanguage } = useLanguage();
  const { font, setFont } = useFont();
  return (
    <DropDown classNames={{ dropdown: styles.list }}>
      <DropDown.Target>
        <button type="button" className={styles.tool} aria-label="Language & font" title="Language & font">
          <Languages size={20} aria-hidden />
        </button>
      </DropDown.Target>
      <DropDown.Dropdown>
        {SUPPORTED_LANGUAGES.map(({ code, label }) => (
          <Choice key={code} value={code} isChosen={code === language} onChoose={() => setLanguage(code)}>
            {label}
          </Choice>
        ))}
        <DropDown.Divider />
        {USER_FONT_OPTIONS.map(({ id, label }) => (
          <Choice key={id} value={id} isChosen={id === font} onChoose={() => setFont(id)}>
            {label}
          </Choice>
        ))}
      </DropDown.Dropdown>
    </DropDown>
  );
}

const Choice = (props: { value: string; isChosen: boolean; onChoose(): void; children: ReactNode }) => (
  <DropDown.RadioItem
    value={props.value}
    checked={props.isChosen}
    checkIcon={<Check size={16} aria-hidden />}
    closeMenuOnClick
    onChange={props.onChoose}
  >
    {props.children}
  </DropDown.RadioItem>
);
