import { Menu } from "@mantine/core";
import {
  ArrowLeft,
  Download,
  KeyRound,
  Languages,
  LogOut,
  MessageCircle,
  Moon,
  Smartphone,
  Store,
  Sun,
  Type,
  UserRound,
  Users,
  ZoomIn,
} from "lucide-react";
import { useState } from "react";
import { SUPPORTED_LANGUAGES } from "../../../ui/kit/hooks/translations.ts";
import { useLanguage } from "../../../ui/kit/hooks/useLanguage.ts";
import { useMobilePreview } from "../../../ui/kit/hooks/useMobilePreview.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { lazyLayer } from "../../../ui/kit/layers/lazyPart.tsx";
import { USER_FONT_OPTIONS } from "../../../ui/page/themeConfig.ts";
import { usePwaInstallPrompt } from "../../../ui/page/usePwaInstallPrompt.ts";
import { useTheme } from "../../../ui/page/useTheme.ts";
import { detectRuntimePlatform } from "../../../utils/platform.ts";
import styles from "./AppHeader.module.css";
import type { AppHeaderProps } from "./AppHeader.tsx";
import { useFont } from "./useFont.ts";

const PasswordDialog = lazyLayer(() => import("./PasswordDialog.tsx"));

const initials = (name: string): string =>
  name
    .split(/\s+/)
    .slice(0, 2)
    .map((word) => word.charAt(0))
    .join("")
    .toUpperCase() || "S";

/** The choice behind the present one; behind the last comes the first. */
const after = <T,>(choices: readonly T[], isPresent: (choice: T) => boolean): T =>
  choices[(choices.findIndex(isPresent) + 1) % choices.length]!;

/** An iPhone's browser asks nothing; the way to an app is its own menu, and that app has a store of its own. */
const homeScreenWay =
  "Browser mein Share dabayein, phir 'Add to Home Screen' chunein. Wahan hisab khaali shuru hota hai: pehle backup lein, phir wahan restore karein.";

/** The person's own menu; on phones it also holds what a counter has in the bar. */
export function UserMenu(props: AppHeaderProps & { isNarrow: boolean }) {
  const { actor, isNarrow } = props;
  const { isDark, toggleTheme } = useTheme();
  const { language, setLanguage } = useLanguage();
  const { isMobilePreview, isNarrowViewport, toggleMobilePreview } = useMobilePreview();
  const [isPasswordOpen, setPasswordOpen] = useState(false);
  const { font, setFont } = useFont();
  const nextLanguage = after(SUPPORTED_LANGUAGES, ({ code }) => code === language);
  const nextFont = after(USER_FONT_OPTIONS, ({ id }) => id === font);
  const app = usePwaInstallPrompt();
  const isInstallOffered =
    !app.isInstalled && (app.isInstallable || app.isIOS) && detectRuntimePlatform() === "WEB_BROWSER";
  const installApp = () => {
    if (app.isInstallable) void app.install();
    else showToast(homeScreenWay, "info", 12_000);
  };
  const ThemeIcon = isDark ? Sun : Moon;

  return (
    <>
      <Menu width={240} classNames={{ dropdown: styles.list }}>
        <Menu.Target>
          <button type="button" className={styles.avatar} aria-label={`${actor.name}: account`} title={actor.name}>
            {/* Drawn and not written, for they are no word of the button's name. */}
            <span data-initials={actor.photoUrl ? undefined : initials(actor.name)}>
              {actor.photoUrl && <img src={actor.photoUrl} alt="" />}
            </span>
          </button>
        </Menu.Target>
        <Menu.Dropdown data-every-view="">
          <div className={styles.person}>
            <strong>{actor.name}</strong>
            <span>{props.roleLabel}</span>
          </div>
          <Menu.Divider />
          <Menu.Item leftSection={<UserRound size={18} />} onClick={() => props.onNavigate("user-profile")}>
            My profile
          </Menu.Item>
          <Menu.Item leftSection={<KeyRound size={18} />} onClick={() => setPasswordOpen(true)}>
            Change password / PIN
          </Menu.Item>
          {isNarrow && (
            <>
              {props.onOpenBusinessSwitcher && (
                <Menu.Item leftSection={<Store size={18} />} onClick={props.onOpenBusinessSwitcher}>
                  Switch store
                </Menu.Item>
              )}
              {props.whatsApp && (
                <Menu.Item
                  leftSection={<MessageCircle size={18} />}
                  onClick={() => props.onNavigate("whatsapp-connect")}
                >
                  WhatsApp
                </Menu.Item>
              )}
              <Menu.Item
                leftSection={<Languages size={18} />}
                closeMenuOnClick={false}
                onClick={() => setLanguage(nextLanguage.code)}
              >
                Language: {SUPPORTED_LANGUAGES.find(({ code }) => code === language)?.label}
              </Menu.Item>
              <Menu.Item leftSection={<Type size={18} />} closeMenuOnClick={false} onClick={() => setFont(nextFont.id)}>
                Font: {font}
              </Menu.Item>
              <Menu.Item leftSection={<ThemeIcon size={18} />} closeMenuOnClick={false} onClick={toggleTheme}>
                {isDark ? "Light mode" : "Dark mode"}
              </Menu.Item>
            </>
          )}
          {isInstallOffered && (
            <Menu.Item leftSection={<Download size={18} />} onClick={installApp}>
              Install app
            </Menu.Item>
          )}
          {!isNarrowViewport && (
            <>
              <Menu.Item leftSection={<ZoomIn size={18} />} onClick={props.onToggleZoomBar}>
                Screen zoom & fit
              </Menu.Item>
              <Menu.Item leftSection={<Smartphone size={18} />} onClick={toggleMobilePreview}>
                {isMobilePreview ? "Leave phone preview" : "Phone preview"}
              </Menu.Item>
            </>
          )}
          <Menu.Divider />
          {props.onReturnToAdmin && (
            <Menu.Item leftSection={<ArrowLeft size={18} />} onClick={props.onReturnToAdmin}>
              Back to Admin Dashboard
            </Menu.Item>
          )}
          <Menu.Item leftSection={<Users size={18} />} onClick={props.onSwitchToStaffLogin}>
            Staff sign-in
          </Menu.Item>
          <Menu.Item leftSection={<LogOut size={18} />} onClick={props.onLogout}>
            Log out
          </Menu.Item>
        </Menu.Dropdown>
      </Menu>
      {isPasswordOpen && <PasswordDialog onClose={() => setPasswordOpen(false)} />}
    </>
  );
}
