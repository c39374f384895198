import type { StaffModuleKey } from "../../../shared/staffModules.ts";
import styles from "./MobileBottomNav.module.css";
import { ownerNav, staffNav } from "./mobileNav.ts";

interface MobileBottomNavProps {
  isStaff: boolean;
  isRestaurant: boolean;
  allowedModules: readonly StaffModuleKey[];
  activeView: string;
  onNavigate(target: string): void;
}

export function MobileBottomNav(props: MobileBottomNavProps) {
  const items = props.isStaff ? staffNav(props.allowedModules) : ownerNav(props.isRestaurant);
  return (
    <nav
      className={styles.nav}
      aria-label={props.isStaff ? "Mobile Staff Navigation" : "Mobile Bottom Navigation"}
      data-keep-clear=""
    >
      {items.map(({ label, icon: Icon, target, litOn }) => (
        <button
          key={label}
          type="button"
          aria-current={litOn.includes(props.activeView) ? "page" : undefined}
          onClick={() => props.onNavigate(target)}
        >
          <Icon size={20} aria-hidden />
          {label}
        </button>
      ))}
    </nav>
  );
}
