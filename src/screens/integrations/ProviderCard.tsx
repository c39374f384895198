/** One service: what it is for, whether it is connected and works, and the next step. */
import { ActionIcon, Button } from "@mantine/core";
import {
  Bot,
  Calendar,
  ClipboardList,
  CreditCard,
  FileText,
  Globe,
  HardDrive,
  type LucideIcon,
  Mail,
  MessageSquare,
  Plug,
  Settings,
  ShoppingBag,
  Smartphone,
  Table,
  Unplug,
} from "lucide-react";
import type { IntegrationConnection, IntegrationProvider } from "../../engines/integrations/index.ts";
import { time12 } from "../../shared/days.ts";
import { type BadgeTone, StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import styles from "./Integrations.module.css";

const icons: Readonly<Record<string, LucideIcon>> = {
  HardDrive,
  Table,
  Mail,
  Calendar,
  FileText,
  ClipboardList,
  MessageSquare,
  CreditCard,
  ShoppingBag,
  Globe,
  Bot,
  Smartphone,
};

const maturity: Record<IntegrationProvider["status"], BadgeTone> = {
  IMPLEMENTED: "blue",
  CONFIGURATION_REQUIRED: "yellow",
  MOCK: "gray",
};

interface ProviderCardProps {
  provider: IntegrationProvider;
  connection?: IntegrationConnection | undefined;
  onConnect(): void;
  onAction(): void;
  onSettings(): void;
  onReconnect(): void;
  onDisconnect(): void;
}

export function ProviderCard({ provider, connection, ...on }: ProviderCardProps) {
  const { name, category, authType, description, iconName, supportedActions } = provider;
  const Icon = icons[iconName] ?? Plug;
  const more = supportedActions.length - 2;
  const actions = supportedActions.slice(0, 2).map((action) => action.name);
  const mustReconnect = connection?.status === "RECONNECT_REQUIRED";
  const step = mustReconnect ? "Reconnect" : "Action";
  const worry = connection && connection.healthStatus !== "HEALTHY" ? connection.lastError?.message : undefined;
  return (
    <article className={styles.card} data-linked={connection ? "" : undefined} aria-label={name}>
      <header>
        <Icon size={20} aria-hidden />
        <div>
          <h3>{name}</h3>
          <small>
            {category} • {authType}
          </small>
        </div>
        {connection ? (
          <ConnectionBadge connection={connection} />
        ) : (
          <StateBadge tone={maturity[provider.status]}>{provider.status.replaceAll("_", " ")}</StateBadge>
        )}
      </header>
      {worry ? <p className={styles.worry}>{worry}</p> : <p className={styles.about}>{description}</p>}
      <footer>
        {connection?.account ? (
          <p>
            <b>Account: {connection.account.displayName}</b> Active
            <span>{connection.account.accountEmail}</span>
            {connection.lastSyncAt && <span>Last sync: {time12(connection.lastSyncAt)} · Status: OK</span>}
          </p>
        ) : (
          <p>
            {actions.join(", ")}
            {more > 0 && `, +${more} more`}
          </p>
        )}
        {connection ? (
          <>
            <Button
              variant={mustReconnect ? "filled" : "default"}
              aria-label={`${step}: ${name}`}
              onClick={mustReconnect ? on.onReconnect : on.onAction}
            >
              {step}
            </Button>
            <ActionIcon title="Settings" aria-label={`Settings: ${name}`} onClick={on.onSettings}>
              <Settings size={18} aria-hidden />
            </ActionIcon>
            <ActionIcon title="Disconnect" aria-label={`Disconnect: ${name}`} onClick={on.onDisconnect}>
              <Unplug size={18} aria-hidden />
            </ActionIcon>
          </>
        ) : (
          <Button variant="subtle" color="accent" aria-label={`Connect Provider: ${name}`} onClick={on.onConnect}>
            Connect Provider
          </Button>
        )}
      </footer>
    </article>
  );
}

function ConnectionBadge({ connection: { status, healthStatus } }: { connection: IntegrationConnection }) {
  if (status === "RECONNECT_REQUIRED" || healthStatus === "EXPIRED")
    return <StateBadge tone="red">Reconnect</StateBadge>;
  return <StateBadge tone={healthStatus === "WARNING" ? "yellow" : "green"}>Connected</StateBadge>;
}
