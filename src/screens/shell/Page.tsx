import { Hourglass, House } from "lucide-react";
import styles from "../../ui/kit/layers/FetchedScreen.module.css";
import { FetchedScreen } from "../../ui/kit/layers/FetchedScreen.tsx";
import { navigateToPath } from "../../ui/page/paths.ts";
import type { PageId, PageProps } from "../../ui/page/view.ts";
import { findPage } from "./registry.ts";

const names: Record<PageId, string> = {
  legal: "Legal pages",
  "super-admin": "Platform console",
  "staff-login": "Staff sign-in",
  landing: "Quenvo Rezu",
  developer: "Developer mode",
  "phase4a-tester": "Phase 4A Tests",
  "sign-in": "Sign-in",
  "shop-setup": "Shop set-up",
  "quick-bill": "Quick billing",
};

/** A page by its name, from whichever area offers it. */
export function Page<Id extends PageId>({ id, props }: { id: Id; props: PageProps[Id] }) {
  const page = findPage(id);
  if (page) return <FetchedScreen<PageProps[Id]> load={page.load} props={props} />;
  return (
    <div className={styles.failed}>
      <Hourglass size={24} aria-hidden />
      <strong>{names[id]}</strong>
      <span>Yeh page is version mein abhi nahi hai.</span>
      <button type="button" onClick={() => navigateToPath("/")}>
        <House size={18} aria-hidden />
        Quenvo Home
      </button>
    </div>
  );
}
