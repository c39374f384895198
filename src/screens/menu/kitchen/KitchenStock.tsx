import { Button } from "@mantine/core";
import { PackageOpen, Plus } from "lucide-react";
import { memo, useState } from "react";
import { KitchenInventoryEngine, type RawMaterial } from "../../../engines/rawMaterials/kitchenInventoryEngine.ts";
import { buyForKitchen } from "../../../engines/rawMaterials/kitchenMoney.ts";
import { nameOfMaterial } from "../../../engines/rawMaterials/kitchenStockRules.ts";
import { formatInr } from "../../../shared/money.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import styles from "./Kitchen.module.css";
import { findMaterials, isLow, type PurchaseFields, purchaseOf } from "./materials.ts";
import { PurchaseDialog } from "./PurchaseDialog.tsx";
import { useKitchen } from "./useKitchen.ts";

/** Rice, oil, chicken, masale: what is left, what was used, and what vendors bring. */
export default function KitchenStock({ businessId }: { businessId: string }) {
  const { materials } = useKitchen(businessId);
  const [search, setSearch] = useState("");
  const [isBuying, setBuying] = useState(false);
  const say = useSavedToast(2800, "menu");
  const shown = findMaterials(materials, search);

  const save = (fields: PurchaseFields) => {
    const purchase = purchaseOf(fields);
    if (!purchase) return;
    const { materialName, unit, quantity, totalCost } = buyForKitchen(businessId, purchase);
    setBuying(false);
    say(`Recorded ${quantity} ${unit} ${materialName} (Total ${formatInr(totalCost)})!`);
  };

  return (
    <>
      <div className={styles.find}>
        <SearchBox value={search} placeholder="Search kachha maal, masala or vendor" onChange={setSearch} />
        <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setBuying(true)}>
          Record Purchase
        </Button>
      </div>
      {materials.length === 0 && (
        <EmptyText
          icon={<PackageOpen />}
          hint="Vendor se aaya maal likhein; stock aur khata apne aap banenge."
          actionLabel="+ Record first purchase"
          onAction={() => setBuying(true)}
        >
          Abhi koi kachha maal nahi hai
        </EmptyText>
      )}
      {materials.length > 0 && shown.length === 0 && (
        <EmptyText icon={<PackageOpen />}>Is naam ka kachha maal nahi mila</EmptyText>
      )}
      <div className={styles.materials}>
        {shown.map((material) => (
          <MaterialCard key={material.id} material={material} businessId={businessId} />
        ))}
      </div>
      {isBuying && <PurchaseDialog businessId={businessId} onSave={save} onClose={() => setBuying(false)} />}
    </>
  );
}

const MaterialCard = memo(function MaterialCard({
  material,
  businessId,
}: {
  material: RawMaterial;
  businessId: string;
}) {
  const { id, unit, availableQty, lastRate, lastSupplierName } = material;
  const name = nameOfMaterial(material);
  const adjust = (change: number) => KitchenInventoryEngine.adjustRawMaterialStock(businessId, id, change);
  return (
    <article className={styles.material} aria-label={name} data-low={isLow(material) || undefined}>
      <h3>
        {name}
        {isLow(material) && <StateBadge tone="yellow"> Low</StateBadge>}
      </h3>
      <p>
        Last Rate: {formatInr(lastRate)}/{unit} · Vendor: {lastSupplierName || "Local"}
      </p>
      <div className={styles.left}>
        <span>Remaining Stock</span>
        <output>
          {availableQty} {unit}
        </output>
      </div>
      <div className={styles.steps}>
        <Button
          variant="default"
          title="Deduct Kitchen Usage (-1)"
          aria-label={`${name}: -1 Used`}
          disabled={availableQty <= 0}
          onClick={() => adjust(-1)}
        >
          -1 Used
        </Button>
        <Button variant="default" aria-label={`${name}: +1 Add`} onClick={() => adjust(1)}>
          +1 Add
        </Button>
      </div>
    </article>
  );
});
