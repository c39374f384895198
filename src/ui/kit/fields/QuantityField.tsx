import { NumberField, type NumberFieldProps } from "./NumberField.tsx";

/** A quantity, by weight with up to three decimals; `whole` for pieces. The unit goes into `suffix`. */
export const QuantityField = ({ whole, ...props }: NumberFieldProps & { whole?: boolean }) => (
  <NumberField {...props} decimals={whole ? 0 : 3} />
);
