import { savePartner } from "../../../engines/partner/savePartner.ts";
import { type MenuActor, type MenuItem, restaurantMenuEngine as menu } from "../../../engines/partnerMenu/index.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";

interface ArchiveDishesProps {
  outlet: readonly [businessId: string, restaurantId: string];
  actor: MenuActor;
  dishes: readonly MenuItem[];
  onArchived(itemIds: readonly string[]): void;
  onCancel(): void;
}

export function ArchiveDishes({ outlet, actor, dishes, onArchived, onCancel }: ArchiveDishesProps) {
  const itemIds = dishes.map(({ itemId }) => itemId);
  const archive = () =>
    itemIds.length === 1
      ? menu.archiveMenuItem(itemIds[0]!, actor)
      : menu.applyMenuBulkAction({ itemIds, action: "ARCHIVE" }, ...outlet, actor);
  return (
    <Confirm
      danger
      title={dishes.length === 1 ? `Archive "${dishes[0]!.name}"?` : `Archive ${dishes.length} dishes?`}
      message={<LeavingWords dishes={dishes} />}
      confirmLabel="Archive"
      onConfirm={async () => {
        const answer = await savePartner(archive);
        if (typeof answer === "object" && "error" in answer) return answer;
        onArchived(itemIds);
        return undefined;
      }}
      onCancel={onCancel}
    />
  );
}

function LeavingWords({ dishes }: { dishes: readonly MenuItem[] }) {
  if (dishes.length === 1) {
    return `Are you sure you want to archive "${dishes[0]!.name}"? It will be safely hidden from active menu catalog.`;
  }
  const names = dishes.slice(0, 5).map(({ name }) => name);
  const rest = dishes.length - names.length;
  return (
    <>
      {names.join(", ")}
      {rest > 0 && ` and ${rest} more`} leave the menu. Nothing brings them back.
    </>
  );
}
