import { MoneyField } from "../kit/fields/MoneyField.tsx";
import type { NumberFieldProps } from "../kit/fields/NumberField.tsx";

interface CostFieldProps extends NumberFieldProps {
  /** The shop gets no tax back, and types what it paid. */
  isTaxInCost: boolean;
}

/** What one costs. "Bina GST" stands above the field: in it, a phone would have no room left for the price. */
export const CostField = ({ label, isTaxInCost, ...props }: CostFieldProps) => (
  <MoneyField
    {...props}
    label={
      <>
        {label} {!isTaxInCost && <small style={{ lineHeight: 1 }}>bina GST</small>}
      </>
    }
  />
);
