/** What is asked before a service is connected, what can be done with one, and how it is connected. */
import { TextInput } from "@mantine/core";
import { ChevronRight } from "lucide-react";
import type { IntegrationConnection, IntegrationProvider } from "../../engines/integrations/index.ts";
import { Details } from "../../ui/kit/figures/Details.tsx";
import type { Form } from "../../ui/kit/hooks/useForm.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { FormDialog } from "../../ui/kit/layers/FormDialog.tsx";
import styles from "./Integrations.module.css";

export interface AccountValues {
  displayName: string;
  accountEmail: string;
}

interface ConnectDialogProps {
  provider: IntegrationProvider;
  form: Form<AccountValues>;
  onConnect(account: AccountValues): string | undefined;
  onClose(): void;
}

export const ConnectDialog = ({ provider, form, onConnect, onClose }: ConnectDialogProps) => (
  <FormDialog
    title={`Connect ${provider.name}`}
    subtitle={`${provider.category} Integration`}
    form={form}
    saveLabel="Authorize & Connect"
    onSave={onConnect}
    onClose={onClose}
  >
    <p>Connecting this provider allows Tolvenu OS to execute authorized operations on your behalf.</p>
    <TextInput
      label="Account Display Name"
      placeholder="e.g. Official Delhi Store Account"
      data-autofocus
      {...form.field("displayName")}
    />
    <TextInput
      label="Account Email / Identifier"
      type="email"
      placeholder="store@example.in"
      {...form.field("accountEmail")}
    />
    <section className={styles.scopes}>
      <h3>Requested Scopes & Permissions:</h3>
      <ul>
        {provider.supportedScopes.map(({ id, name, description }) => (
          <li key={id}>
            <b>{name}</b> {description}
          </li>
        ))}
      </ul>
    </section>
    <p className={styles.guarantee}>
      <b>🔒 Multi-Tenant Security Guarantee</b> Raw tokens and secrets are stored in secure server-side vault structures
      with zero exposure to frontend bundles or client logs.
    </p>
  </FormDialog>
);

interface ActionDialogProps {
  provider: IntegrationProvider;
  isBusy: boolean;
  onRun(actionId: string): void;
  onClose(): void;
}

export const ActionDialog = ({ provider, isBusy, onRun, onClose }: ActionDialogProps) => (
  <Dialog
    title={`Execute Action: ${provider.name}`}
    subtitle="Trigger authorized export or synchronization"
    busy={isBusy}
    onClose={onClose}
  >
    <div className={styles.actions}>
      {provider.supportedActions.map(({ id, name, description }) => (
        <button key={id} type="button" disabled={isBusy} onClick={() => onRun(id)}>
          <span>
            <b>{name}</b>
            {description}
          </span>
          <ChevronRight size={18} aria-hidden />
        </button>
      ))}
    </div>
  </Dialog>
);

interface ConnectionDialogProps {
  provider: IntegrationProvider;
  connection: IntegrationConnection;
  onClose(): void;
}

export const ConnectionDialog = ({ provider, connection, onClose }: ConnectionDialogProps) => (
  <Dialog
    title={`${provider.name} Settings`}
    subtitle="Connection & Channel Preferences"
    closeLabel="Done"
    onClose={onClose}
  >
    <Details
      items={[
        ["Connection ID:", connection.id],
        ["Vault Reference Key:", connection.credentialRef?.vaultKey ?? "N/A"],
        ["Health Status:", connection.healthStatus],
      ]}
    />
  </Dialog>
);
