import { Drawer } from "@mantine/core";
import type { ReactNode } from "react";
import styles from "./Sidebar.module.css";

/** The sidebar over a phone's screen. */
export default function MenuDrawer({ onClose, children }: { onClose(): void; children: ReactNode }) {
  return (
    <Drawer
      opened
      onClose={onClose}
      position="left"
      size="min(288px, 85vw)"
      withCloseButton={false}
      padding={0}
      transitionProps={{ duration: 120 }}
      classNames={{ body: styles.drawer }}
      aria-label="Menu"
      data-every-view=""
    >
      {children}
    </Drawer>
  );
}
