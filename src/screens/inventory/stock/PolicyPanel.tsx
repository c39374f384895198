/*
 * Shows the stock policy of one business and lets the negative stock rule be switched. Config and
 * locations are read from the engine on each render, and a choice is written straight back with
 * the person's id and name, without a separate save step. Valuation method and default location
 * are there to read only.
 */
import { X } from "lucide-react";
import { inventoryEngine as stock } from "../../../engines/inventory/index.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import styles from "./Stock.module.css";

/**
 * Only the person's id and name are asked for, as these go along with a policy change; permissions
 * are not looked at here.
 */
interface PolicyPanelProps {
  businessId: string;
  actor: { id: string; name: string };
  onClose(): void;
}

/** Whether more may go out than lies there. It holds from the next movement on, whoever writes it. */
export function PolicyPanel({ businessId, actor, onClose }: PolicyPanelProps) {
  // No copy is kept in state, so the marked choice is whatever the engine holds when the panel is
  // next drawn.
  const { negativeStockPolicy } = stock.getInventoryConfig(businessId);
  // With no location flagged as default the name falls back to "Main Store", and with an empty
  // list the code is left blank.
  const locations = stock.getStockLocations(businessId);
  return (
    <section className={styles.policy} aria-label="Tenant Inventory Policy Configuration">
      <PageTitle section title="Tenant Inventory Policy Configuration">
        <button type="button" className={styles.close} aria-label="Hide" onClick={onClose}>
          <X size={20} aria-hidden />
        </button>
      </PageTitle>
      <div className={styles.policyParts}>
        <div>
          <b className={styles.caption}>Negative Stock Policy</b>
          <ChoiceButtons
            label="Negative Stock Policy"
            items={[
              { value: "BLOCK_NEGATIVE_STOCK", label: "BLOCK NEGATIVE (Default)" },
              { value: "ALLOW_NEGATIVE_STOCK", label: "ALLOW OVERDRAFT" },
            ]}
            value={negativeStockPolicy}
            onChange={(chosen) =>
              stock.updateInventoryConfig(businessId, { negativeStockPolicy: chosen }, actor.id, actor.name)
            }
          />
        </div>
        <div>
          <b className={styles.caption}>Valuation Method</b>
          WEIGHTED AVERAGE / FIFO
          <span className={styles.two}>Timestamped unit movement costs preserved for COGS calculation.</span>
        </div>
        <div>
          <b className={styles.caption}>Default Store Location</b>
          {locations.find(({ isDefault }) => isDefault)?.name ?? "Main Store"}
          <span className={styles.two}>Code: {locations[0]?.code}</span>
        </div>
      </div>
    </section>
  );
}
