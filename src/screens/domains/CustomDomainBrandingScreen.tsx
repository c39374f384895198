import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { Branding } from "./Branding.tsx";
import { Domains } from "./Domains.tsx";
import styles from "./domains.module.css";

export default function CustomDomainBrandingScreen({ businessId, shop, openView }: ViewProps) {
  return (
    <div className={styles.page}>
      <PageTitle
        title="Custom Domain & White-Label Branding"
        line="Serve your POS billing, customer portals, and receipts under your own custom domain with custom logos and themes."
      />
      <div className={styles.columns}>
        <Domains businessId={businessId} />
        <Branding
          key={businessId}
          businessId={businessId}
          shop={shop}
          onOpenSettings={() => openView("settings", { tab: "general" })}
        />
      </div>
    </div>
  );
}
