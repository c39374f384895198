import { SUPPLIERS_UPDATED_EVENT, supplierEngine } from "../../../engines/suppliers/index.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import type { PartyActor } from "../../../utils/parties/types.ts";
import { GroupsDialog } from "../parties/GroupsDialog.tsx";

interface SupplierGroupsModalProps {
  businessId: string;
  user: PartyActor;
  onClose(): void;
}

export function SupplierGroupsModal({ businessId, user, onClose }: SupplierGroupsModalProps) {
  const groups = useStore(() => supplierEngine.getActiveSupplierGroups(businessId), SUPPLIERS_UPDATED_EVENT);
  return (
    <GroupsDialog
      title="Manage Supplier Groups"
      subtitle="Categorize vendors into Manufacturers, Wholesalers, Distributors, or Local Vendors"
      groups={groups}
      texts={{
        add: "Add New Supplier Group",
        edit: (name) => `Editing Group: ${name}`,
        namePlaceholder: "e.g. Manufacturer, Wholesaler, Import Vendor",
        descriptionPlaceholder: "e.g. Raw material suppliers and factory producers",
        save: "Save Supplier Group",
        none: "No supplier groups defined yet.",
        created: (name) => `Created supplier group "${name}".`,
        updated: (name) => `Updated group "${name}".`,
        close: "Close Window",
      }}
      onCreate={(name, description) => supplierEngine.createSupplierGroup(businessId, user, name, description)}
      onUpdate={(groupId, name, description) =>
        supplierEngine.updateSupplierGroup(businessId, user, groupId, name, description)
      }
      onClose={onClose}
    />
  );
}
