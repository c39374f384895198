/** A line of the sidebar: a screen, or a group that unfolds into its screens. */
import { ChevronDown, ChevronRight } from "lucide-react";
import { type RefObject, useEffect, useRef } from "react";
import type { MenuGroup } from "../../../shared/views.ts";
import { isEntryLit, isItemLit, type SidebarEntry, type SidebarGroup, type SidebarItem } from "./menu.ts";
import styles from "./Sidebar.module.css";

interface LineProps {
  /** Only icons; their names stand in the tooltips. */
  isRail: boolean;
  activeView: string;
  activeTarget: string;
  onOpen(target: string): void;
}

interface EntryProps extends LineProps {
  entry: SidebarEntry;
  openGroups: readonly MenuGroup[];
  onToggleGroup(key: MenuGroup): void;
  isWhatsAppLive: boolean;
  onOpenWhatsAppDrawer(): void;
  /** Closes the drawer in which the menu lies on a phone. */
  onClose?: (() => void) | undefined;
}

export function Entry({ entry, openGroups, onToggleGroup, ...props }: EntryProps) {
  if (!("group" in entry)) return <Item {...props} item={entry} />;
  const isOpen = !props.isRail && openGroups.includes(entry.group);
  return <Group {...props} group={entry} isOpen={isOpen} onToggle={() => onToggleGroup(entry.group)} />;
}

interface GroupProps extends LineProps {
  group: SidebarGroup;
  isOpen: boolean;
  onToggle(): void;
}

function Group({ group, isOpen, isRail, activeView, activeTarget, onOpen, onToggle }: GroupProps) {
  const isLit = isEntryLit(group, activeView);
  const box = useLitInSight(isLit, activeTarget);
  const wasOpen = useRef(isOpen);
  // The last groups open below the edge of a counter's screen, where nobody would look for their items.
  useEffect(() => {
    if (isOpen && !wasOpen.current) box.current?.scrollIntoView?.({ block: "nearest" });
    wasOpen.current = isOpen;
  }, [isOpen, box]);
  const Chevron = isOpen ? ChevronDown : ChevronRight;

  return (
    <div ref={box}>
      <div className={styles.entryRow}>
        <button
          type="button"
          className={styles.entry}
          // A group is marked as the place of the open view only while its items are out of sight.
          data-lit={(isLit && !isOpen) || undefined}
          aria-expanded={isRail ? undefined : isOpen}
          aria-label={isRail ? group.label : undefined}
          title={isRail ? group.label : undefined}
          onClick={onToggle}
        >
          <group.icon size={18} aria-hidden />
          {!isRail && (
            <>
              <span className={styles.words}>
                <span>{group.label}</span>
              </span>
              <Chevron size={18} className={styles.chevron} aria-hidden />
            </>
          )}
        </button>
      </div>
      {isOpen &&
        group.items.map((item) => (
          <button
            key={item.target}
            type="button"
            className={styles.item}
            data-lit={isItemLit(item, activeTarget) || undefined}
            aria-current={isItemLit(item, activeTarget) ? "page" : undefined}
            onClick={() => onOpen(item.target)}
          >
            <item.icon size={16} aria-hidden />
            <span className={styles.words}>{item.label}</span>
            {item.badge && <span className={styles.badge}>{item.badge}</span>}
          </button>
        ))}
    </div>
  );
}

interface ItemProps extends LineProps, Pick<EntryProps, "isWhatsAppLive" | "onOpenWhatsAppDrawer" | "onClose"> {
  item: SidebarItem;
}

function Item({ item, isRail, activeView, activeTarget, onOpen, isWhatsAppLive, ...props }: ItemProps) {
  const isLit = isEntryLit(item, activeView);
  const box = useLitInSight(isLit, activeTarget);
  // Its line has a key of its own at the end, which leaves no room for a second row of words.
  const isWhatsApp = item.target === "whatsapp-connect";

  return (
    <div ref={box}>
      <div className={styles.entryRow}>
        <button
          type="button"
          className={styles.entry}
          data-lit={isLit || undefined}
          aria-current={isLit ? "page" : undefined}
          aria-label={isRail ? item.label : undefined}
          title={isRail ? item.label : isWhatsApp ? item.subLabel : undefined}
          onClick={() => onOpen(item.target)}
        >
          <item.icon size={18} aria-hidden />
          {!isRail && (
            <span className={styles.words}>
              <span>{item.label}</span>
              {item.subLabel && !isWhatsApp && <small>{item.subLabel}</small>}
            </span>
          )}
          {isWhatsApp && isRail && <i className={styles.dot} data-live={isWhatsAppLive || undefined} />}
        </button>
        {isWhatsApp && !isRail && (
          <button
            type="button"
            className={styles.live}
            title="WhatsApp QR + Google Reviews Quick Drawer"
            aria-label={`WhatsApp quick drawer: ${isWhatsAppLive ? "Live" : "QR"}`}
            onClick={() => {
              props.onClose?.();
              props.onOpenWhatsAppDrawer();
            }}
          >
            <span className={styles.badge} data-tone={isWhatsAppLive ? "green" : "yellow"}>
              {isWhatsAppLive ? "Live" : "QR"}
            </span>
          </button>
        )}
      </div>
    </div>
  );
}

/** Whatever way a view was opened, the menu shows where one is. */
function useLitInSight(isLit: boolean, activeTarget: string): RefObject<HTMLDivElement | null> {
  const box = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: within a group the next item is lit by the target alone
  useEffect(() => {
    if (isLit) box.current?.querySelector('[aria-current="page"]')?.scrollIntoView?.({ block: "nearest" });
  }, [isLit, activeTarget]);
  return box;
}
