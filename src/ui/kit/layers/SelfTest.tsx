import { ActionIcon, Button, Menu } from "@mantine/core";
import { Ellipsis, FlaskConical } from "lucide-react";
import { isDemonstrationBusiness } from "../../../shared/demonstration.ts";

interface SelfTestProps {
  businessId: string;
  /** "Run Phase 8B Tests" */
  label: string;
  onClick(): void;
}

/** The system's checks of itself: in sight in a demonstration shop, and behind "More" where somebody runs a real one. */
export function SelfTest({ businessId, label, onClick }: SelfTestProps) {
  if (isDemonstrationBusiness(businessId)) {
    return (
      <Button variant="subtle" color="gray" leftSection={<FlaskConical size={18} aria-hidden />} onClick={onClick}>
        {label}
      </Button>
    );
  }
  return (
    <Menu position="bottom-end">
      <Menu.Target>
        <ActionIcon aria-label="More">
          <Ellipsis size={20} aria-hidden />
        </ActionIcon>
      </Menu.Target>
      <Menu.Dropdown>
        <Menu.Item onClick={onClick}>{label}</Menu.Item>
      </Menu.Dropdown>
    </Menu>
  );
}
