import { Drawer, FocusTrap } from "@mantine/core";
import { X } from "lucide-react";
import type { ReactNode } from "react";
import { useLayer } from "../hooks/useLayer.ts";
import { isPageStill } from "../hooks/useStillPage.ts";
import styles from "./SidePanel.module.css";

interface SidePanelProps {
  title: ReactNode;
  /** Beside the title: a code and a badge. */
  beside?: ReactNode;
  line?: ReactNode;
  icon?: ReactNode;
  /** Buttons left of the close button. */
  tools?: ReactNode;
  /** `Tabs`; they stay while the content scrolls. */
  tabs?: ReactNode;
  footer?: ReactNode;
  onClose(): void;
  children: ReactNode;
}

/** One record in full, over the right side of its list; a phone gives it the whole width. */
export function SidePanel(props: SidePanelProps) {
  const isOnTop = useLayer(true);
  const close = () => {
    if (isOnTop()) props.onClose();
  };
  return (
    <Drawer.Root
      opened
      onClose={close}
      position="right"
      size={804}
      padding={0}
      lockScroll={!isPageStill()}
      transitionProps={{ duration: 120 }}
      classNames={{ content: styles.panel }}
    >
      <Drawer.Overlay color="#18171f" backgroundOpacity={0.45} />
      <Drawer.Content>
        <div className={styles.head}>
          {props.icon && <span className={styles.icon}>{props.icon}</span>}
          <div className={styles.words}>
            <div className={styles.heading}>
              <Drawer.Title className={styles.title}>{props.title}</Drawer.Title>
              {props.beside}
            </div>
            {props.line && <p className={styles.line}>{props.line}</p>}
          </div>
          {props.tools && <div className={styles.tools}>{props.tools}</div>}
          <button type="button" className={styles.close} aria-label="Close" onClick={close}>
            <X size={20} aria-hidden />
          </button>
        </div>
        {props.tabs && <div className={styles.tabs}>{props.tabs}</div>}
        <div className={styles.body}>{props.children}</div>
        {props.footer && (
          <footer className={styles.foot} data-keep-clear="">
            {props.footer}
          </footer>
        )}
        <FocusTrap.InitialFocus />
      </Drawer.Content>
    </Drawer.Root>
  );
}
