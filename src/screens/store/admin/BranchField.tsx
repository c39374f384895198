import { Select } from "@mantine/core";
import { branchEngine } from "../../../engines/branches/index.ts";
import { inventoryEngine } from "../../../engines/inventory/index.ts";
import { isOtherBranch } from "../../../engines/inventory/places.ts";

interface BranchFieldProps {
  businessId: string;
  /** Empty for the shop's own stock. */
  value: string;
  onChange(branchId: string | null): void;
}

/** Whose stock a store sells. Another branch has only what was sent there, and its store would stand empty until then. */
export function BranchField({ businessId, value, ...field }: BranchFieldProps) {
  const isEmpty =
    isOtherBranch(businessId, value) &&
    !inventoryEngine
      .getStockBalances(businessId)
      .some(({ locationId, currentStock }) => locationId === value && currentStock > 0);
  return (
    <Select
      label="Branch"
      data={[
        { value: "", label: "Dukaan ka apna stock" },
        ...branchEngine
          .listBranches(businessId, { status: "ACTIVE" })
          .map(({ branchId, name }) => ({ value: branchId, label: name })),
      ]}
      description={isEmpty && "Is branch mein abhi koi stock nahi hai: store khaali dikhega"}
      value={value}
      {...field}
    />
  );
}
