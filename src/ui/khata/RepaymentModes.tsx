import type { UdhaarPaymentMode } from "../../utils/dukanStoreEngine/index.ts";
import { Chips } from "../kit/lists/Chips.tsx";

interface RepaymentModesProps {
  value: UdhaarPaymentMode;
  onChange(mode: UdhaarPaymentMode): void;
}

/** How a repayment came in, where it is corrected: the back office also takes them at the bank. */
export const RepaymentModes = ({ value, onChange }: RepaymentModesProps) => (
  <Chips<UdhaarPaymentMode>
    label="Payment mode"
    items={[
      { value: "CASH", label: "Cash" },
      { value: "UPI", label: "UPI" },
      { value: "BANK", label: "Bank" },
    ]}
    value={value}
    onChange={onChange}
  />
);
