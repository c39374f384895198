import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { CUSTOMERS_UPDATED_EVENT, customerEngine } from "../../../utils/customerEngine/index.ts";
import type { PartyActor } from "../../../utils/parties/types.ts";
import { GroupsDialog } from "../parties/GroupsDialog.tsx";

interface CustomerGroupsModalProps {
  businessId: string;
  user: PartyActor;
  onClose(): void;
}

export function CustomerGroupsModal({ businessId, user, onClose }: CustomerGroupsModalProps) {
  const groups = useStore(() => customerEngine.getActiveCustomerGroups(businessId), CUSTOMERS_UPDATED_EVENT);
  return (
    <GroupsDialog
      title="Manage Customer Groups"
      subtitle="Segment customers for pricing, credit limits & reporting"
      groups={groups}
      texts={{
        add: "Add New Customer Group",
        edit: () => "Edit Customer Group",
        namePlaceholder: "e.g. Retail, Wholesale, VIP, Dealer",
        descriptionPlaceholder: "e.g. Bulk purchasers with 30-day credit terms",
        save: "Save Group",
        none: "No customer groups configured yet.",
        created: (name) => `Created customer group "${name}" successfully.`,
        updated: () => "Group updated successfully.",
        close: "Done",
      }}
      onCreate={(name, description) => customerEngine.createCustomerGroup(businessId, user, name, description)}
      onUpdate={(groupId, name, description) =>
        customerEngine.updateCustomerGroup(businessId, user, groupId, name, description)
      }
      onClose={onClose}
    />
  );
}
