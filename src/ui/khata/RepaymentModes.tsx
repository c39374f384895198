import type { KhataWay } from "../../shared/waysToPay.ts";
import { Chips } from "../kit/lists/Chips.tsx";

interface RepaymentModesProps {
  value: KhataWay;
  onChange(mode: KhataWay): void;
}

/** How a repayment came in, where it is corrected: the back office also takes them at the bank. */
export const RepaymentModes = ({ value, onChange }: RepaymentModesProps) => (
  <Chips<KhataWay>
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
