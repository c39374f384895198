import { Button } from "@mantine/core";
import { Archive, ArchiveRestore, Pencil } from "lucide-react";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";

interface PartyToolsProps {
  isArchived: boolean;
  onEdit?: (() => void) | undefined;
  /** Archives, or brings back who is archived. */
  onArchive?: (() => void) | undefined;
}

/** What can be done with a whole record, in the head of its panel. */
export const PartyTools = ({ isArchived, onEdit, onArchive }: PartyToolsProps) => (
  <>
    {onEdit && (
      <Button variant="subtle" color="gray" leftSection={<Pencil size={18} aria-hidden />} onClick={onEdit}>
        Edit
      </Button>
    )}
    {onArchive && (
      <Button
        variant="subtle"
        color="gray"
        leftSection={isArchived ? <ArchiveRestore size={18} aria-hidden /> : <Archive size={18} aria-hidden />}
        onClick={() => {
          // The second tap would undo the first.
          restSpot();
          onArchive();
        }}
      >
        {isArchived ? "Restore" : "Archive"}
      </Button>
    )}
  </>
);
