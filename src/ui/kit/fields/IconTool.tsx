import { ActionIcon } from "@mantine/core";
import type { LucideIcon } from "lucide-react";

interface IconToolProps {
  /** What it does; shown on pointing at it. */
  label: string;
  icon: LucideIcon;
  /** The record that it is for: several rows have the same tool, and who hears the page must tell them apart. */
  of?: string;
  onClick(): void;
}

/** A tool at the end of a row, in an `ActionIcon.Group` where there are several. */
export const IconTool = ({ label, icon: Icon, of, onClick }: IconToolProps) => (
  <ActionIcon title={label} aria-label={of ? `${label}: ${of}` : label} onClick={onClick}>
    <Icon size={18} aria-hidden />
  </ActionIcon>
);
