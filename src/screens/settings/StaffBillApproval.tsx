import { SwitchField } from "../../ui/kit/fields/SwitchField.tsx";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";

/** A restaurant's owner decides whether staff bills count at once or after a look at them; it holds on every device. */
export function StaffBillApproval({ businessId }: { businessId: string }) {
  const isRequired = useStore(
    () => RestaurantOmniEngine.getState(businessId).restaurantMeta?.requireAdminApprovalForStaffBills === true,
    RESTAURANT_OMNI_UPDATED_EVENT,
  );
  return (
    <SwitchField
      framed
      label="Staff ke bill admin approve kare"
      checked={isRequired}
      onChange={(requireAdminApprovalForStaffBills) =>
        RestaurantOmniEngine.syncRestaurantMeta(businessId, { requireAdminApprovalForStaffBills })
      }
    />
  );
}
