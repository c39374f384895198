import { Button } from "@mantine/core";
import { FolderPlus, Plus, Truck } from "lucide-react";
import { SUPPLIER_EVENTS } from "../../../engines/account/supplierKhata.ts";
import { payablesOfShop } from "../../../engines/account/suppliers.ts";
import type { RawMaterialSupplierSummary } from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import type { KhataLayer } from "./KhataLayers.tsx";
import styles from "./Vendors.module.css";

interface KhataTopProps {
  businessId: string;
  vendors: readonly RawMaterialSupplierSummary[];
  onLayer(layer: KhataLayer): void;
}

/** What can be written down, and what everybody who sells to the shop is owed. */
export function KhataTop({ businessId, vendors, onLayer }: KhataTopProps) {
  const due = sumOf(vendors, (vendor) => vendor.remainingPayable);
  const bought = sumOf(vendors, (vendor) => vendor.totalPurchased);
  const payables = useStore(() => payablesOfShop(businessId).total, SUPPLIER_EVENTS);
  // The due is everybody's: where others are owed, too, the figures beside it say whose they are.
  const ofKhata = payables === due ? [] : ["Maal udhaar ka khata"];
  return (
    <>
      <PageTitle title="Raw Material & Suppliers" line="Kis se kitna maal udhaar liya, kab kitna diya">
        <div className={styles.actions}>
          <Button
            variant="default"
            leftSection={<FolderPlus size={18} aria-hidden />}
            onClick={() => onLayer({ is: "category" })}
          >
            Category
          </Button>
          <Button
            variant="default"
            leftSection={<Truck size={18} aria-hidden />}
            onClick={() => onLayer({ is: "vendor" })}
          >
            Add Vendor
          </Button>
          <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => onLayer({ is: "bill" })}>
            Maal Udhaar
          </Button>
        </div>
      </PageTitle>
      <StatStrip label="Vendor khata">
        {/* Who buys by purchase bills alone has nothing in this khata: the due is of those. */}
        {(bought > 0 || payables === 0) && (
          <>
            <StatCard label="Total Maal Liya" value={formatInr(bought)} lines={ofKhata} />
            <StatCard
              label="Total Paid"
              value={formatInr(sumOf(vendors, (vendor) => vendor.totalPaid))}
              tone="paid"
              lines={ofKhata}
            />
          </>
        )}
        <StatCard
          label="Baaki Dena Hai"
          value={formatInr(payables)}
          tone={payables > 0 ? "due" : "plain"}
          lines={payables === due ? [] : [`Maal udhaar ka ${formatInr(due)}`]}
        />
      </StatStrip>
    </>
  );
}
