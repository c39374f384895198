/** Told once: Safari deletes what a page keeps when nobody opens it for a week. An app of the home screen is spared. */
import { Button } from "@mantine/core";
import { useState } from "react";
import type { ViewProps } from "../../../ui/page/view.ts";
import { safeStorage } from "../../../utils/safeStorage.ts";
import styles from "../JoinedNotice.module.css";

const toldKey = "quenvo_safari_week_told_v1";

export default function SafariNotice({ openView }: Pick<ViewProps, "openView">) {
  const [isTold, setTold] = useState(() => safeStorage.getItem(toldKey) !== null);
  if (isTold) return null;
  const close = () => {
    safeStorage.setItem(toldKey, "yes");
    setTold(true);
  };
  return (
    <section className={styles.notice} aria-label="Safari aur aapka hisab">
      <p>
        <b>Safari saat din tak na kholne par yahan ka hisab mita deta hai.</b> Backup ki file alag rakhein.
      </p>
      <Button
        variant="default"
        onClick={() => {
          close();
          openView("backup-data");
        }}
      >
        Backup lein
      </Button>
      <Button variant="subtle" color="gray" onClick={close}>
        Samajh gaya
      </Button>
    </section>
  );
}
