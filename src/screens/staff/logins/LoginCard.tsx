/*
 * Draws one staff account as a card with its name, title, status, contact details and enabled
 * modules, and a row of buttons under them. The card holds no state of its own and changes nothing
 * itself. The account and the WhatsApp address come in as props, and a tap on one of the plain
 * buttons goes back to the parent through a callback.
 */
import { Button } from "@mantine/core";
import { MessageCircle } from "lucide-react";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { CounterStaffEngine, type StaffAccountRecord } from "../../../utils/counterStaffEngine/index.ts";
import { useStaffTrade } from "../staffTrade.ts";
import styles from "./Logins.module.css";

interface LoginCardProps {
  member: StaffAccountRecord;
  waUrl: string;
  onCopy(): void;
  onEdit(): void;
  onPassword(): void;
  onStatus(): void;
  onRemove(): void;
}

/** One login with all that can be done about it. */
export function LoginCard({ member, waUrl, ...on }: LoginCardProps) {
  // Any status other than ACTIVE gets the red badge, and its button then reads "Activate" instead
  // of "Suspend".
  const { name, staffTitle, accessLevel, email, phoneNumber, status, hasPassword, allowedModules } = member;
  // Filtering the trade's modules, not the account's keys, gives their labels and order. A key the
  // trade does not list is neither shown nor counted: three allowed keys with one unlisted read as
  // "(2)".
  const enabled = useStaffTrade().modules.filter(({ key }) => allowedModules.includes(key));
  const tool = (label: string, act: () => void) => (
    <Button variant="subtle" color="gray" px="xs" onClick={act}>
      {label}
    </Button>
  );
  return (
    <article className={styles.card} aria-label={name}>
      <header>
        <div className={styles.who}>
          <b>{name}</b>
          <span>{staffTitle || CounterStaffEngine.getAccessLevelMeta(accessLevel).label}</span>
        </div>
        <StateBadge tone={status === "ACTIVE" ? "green" : "red"}>{status}</StateBadge>
        <StateBadge>{hasPassword ? "Password Set" : "OTP Only"}</StateBadge>
      </header>
      <p className={styles.ids}>
        {email && <span>{email}</span>}
        {phoneNumber && <span>{phoneNumber}</span>}
      </p>
      <p className={styles.modules}>
        <b>Enabled Modules ({enabled.length})</b> {enabled.map(({ label }) => label).join(", ") || "No modules enabled"}
      </p>
      <footer>
        <Button
          component="a"
          href={waUrl}
          target="_blank"
          rel="noopener"
          variant="default"
          leftSection={<MessageCircle size={18} aria-hidden />}
        >
          Send Login Details on WhatsApp
        </Button>
        {tool("Copy Login Link & Credentials", on.onCopy)}
        {tool("Edit & Access", on.onEdit)}
        {tool("Reset Password", on.onPassword)}
        {tool(status === "ACTIVE" ? "Suspend" : "Activate", on.onStatus)}
        {tool("Remove", on.onRemove)}
      </footer>
    </article>
  );
}
