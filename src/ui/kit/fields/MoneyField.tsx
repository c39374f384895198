import { NumberField, type NumberFieldProps } from "./NumberField.tsx";

/** Rupees with up to two decimals, the sign before them. */
export const MoneyField = ({ prefix = "₹", ...props }: NumberFieldProps) => (
  <NumberField {...props} prefix={prefix} decimals={2} />
);
