/** What the directory's lists have in common. */

import { ActionIcon } from "@mantine/core";
import type { LucideIcon } from "lucide-react";
import type { EmployeeProfile, EmployeeStatus, StaffActor } from "../../../engines/staffRoles/index.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import type { Toasts } from "../../../ui/kit/hooks/useToast.ts";

export type Layer =
  | { is: "employee"; employee?: EmployeeProfile }
  | { is: "role" }
  | { is: "invitation" }
  | { is: "department" }
  | { is: "rights"; employeeId: string };

export interface ListProps {
  businessId: string;
  actor: StaffActor;
  say: Toasts;
  onOpen(layer: Layer): void;
}

/** Runs an engine's deed and says what became of it. */
export const tried = (say: Toasts, deed: () => unknown, done: string, failed: string): void => {
  try {
    deed();
    say.success(done);
  } catch (error) {
    say.error(sentenceOf(error, failed));
  }
};

export const tones: Readonly<Record<EmployeeStatus, BadgeTone>> = {
  ACTIVE: "green",
  INACTIVE: "gray",
  SUSPENDED: "yellow",
  ARCHIVED: "red",
};
export const EmployeeState = ({ status }: { status: EmployeeStatus }) => (
  <StateBadge tone={tones[status]}>{status}</StateBadge>
);

/** A row's tool: only its icon has room, its title says the rest. */
export const RowKey = ({ title, icon: Icon, onClick }: { title: string; icon: LucideIcon; onClick(): void }) => (
  <ActionIcon title={title} aria-label={title} onClick={onClick}>
    <Icon size={18} aria-hidden />
  </ActionIcon>
);
