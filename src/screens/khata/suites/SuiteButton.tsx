import { Button } from "@mantine/core";
import { type ComponentType, useState } from "react";

export interface SuiteDialogProps {
  isOpen: boolean;
  onClose(): void;
}

/** Opens a verification suite over the screen; its report is still there when it is opened again. */
export function SuiteButton({ label, Suite }: { label: string; Suite: ComponentType<SuiteDialogProps> }) {
  const [isOpen, setOpen] = useState<boolean>();
  return (
    <>
      <Button variant="subtle" color="gray" onClick={() => setOpen(true)}>
        {label}
      </Button>
      {isOpen !== undefined && <Suite isOpen={isOpen} onClose={() => setOpen(false)} />}
    </>
  );
}
