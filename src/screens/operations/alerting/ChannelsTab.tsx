/*
 * Lists the alert channels and lets one be set up in a dialog. A row's tool stores its channel,
 * which mounts the form; closing clears it again. Saving goes straight to the alerting engine, and
 * only a successful answer calls onChanged, through which the parent reads the channels anew. The
 * table keeps no copy of its own, so it shows the old settings until that has happened.
 */
import { Select, TextInput } from "@mantine/core";
import { useState } from "react";
import { type PlatformActor, tenantOf } from "../../../engines/operations/actors.ts";
import {
  ALERT_CHANNELS,
  type AlertChannel,
  type ChannelConfig,
  OperationalAlertingEngine as engine,
} from "../../../engines/operations/index.ts";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { toneOf, wordOf } from "../tones.ts";

interface ChannelsTabProps {
  channels: readonly ChannelConfig[];
  actor: PlatformActor;
  onChanged(): void;
}

export function ChannelsTab({ channels, actor, onChanged }: ChannelsTabProps) {
  // Holds the channel whose form is open; undefined keeps the form unmounted, so each opening
  // starts with fresh fields.
  const [channel, open] = useState<AlertChannel>();
  return (
    <Sheet>
      <DataTable
        label="Channels"
        rows={channels}
        keyOf={(config) => config.channel}
        columns={[
          { key: "channel", label: "Channel", phone: "name", cell: (config) => <b>{wordOf(config.channel)}</b> },
          { key: "provider", label: "Provider", cell: ({ providerName }) => providerName },
          { key: "target", label: "Goes to", cell: ({ maskedEndpointOrTarget }) => wordOf(maskedEndpointOrTarget) },
          { key: "at", label: "Changed", tight: true, phone: "time", cell: ({ updatedAt }) => rowTime(updatedAt) },
          {
            key: "state",
            label: "State",
            phone: "badge",
            cell: ({ status }) => <StateBadge tone={toneOf(status)}>{wordOf(status)}</StateBadge>,
          },
          {
            key: "tools",
            label: "",
            phone: "tools",
            cell: (config) => (
              <RowTool label="Set up" hint="Set up" of={config.channel} onClick={() => open(config.channel)} />
            ),
          },
        ]}
      />
      {channel && <ChannelForm channel={channel} actor={actor} onChanged={onChanged} onClose={() => open(undefined)} />}
    </Sheet>
  );
}

/**
 * Takes over actor and onChanged from the tab, so a change to those props there reaches the form
 * as well.
 */
interface ChannelFormProps extends Omit<ChannelsTabProps, "channels"> {
  channel: AlertChannel;
  onClose(): void;
}

function ChannelForm({ channel, actor, onChanged, onClose }: ChannelFormProps) {
  // The row's channel is only the starting value, since the form has a channel field of its own.
  // It is widened to a string for the select and narrowed again on saving, which holds because the
  // options come from ALERT_CHANNELS.
  const form = useForm({ channel: channel as string, webhookUrl: "", provider: "", isConfigured: true });
  // Follows the field and not the prop, so the address input appears and disappears as another
  // channel is chosen.
  const isWebhook = form.values.channel === "WEBHOOK";
  return (
    <FormDialog
      title="Set up a channel"
      form={form}
      saveLabel="Save channel"
      onSave={({ channel: chosen, webhookUrl, provider, isConfigured }) => {
        // An address typed before switching to another channel stays in the form but is sent as
        // undefined. A provider left blank or made of spaces falls back to the channel's own
        // value, so "WEBHOOK" is saved as its own provider; the placeholder announces the same.
        const answer = engine.updateChannelConfig(
          {
            tenantId: tenantOf(actor),
            channel: chosen as AlertChannel,
            isConfigured,
            providerName: provider.trim() || chosen,
            webhookUrl: isWebhook ? webhookUrl : undefined,
          },
          actor,
        );
        // A refusal changes nothing that is shown, so there is no new read; the answer goes back
        // to the dialog in both cases.
        if (answer.success) onChanged();
        return answer;
      }}
      onClose={onClose}
    >
      <Select
        label="Channel"
        data={ALERT_CHANNELS.map((value) => ({ value, label: wordOf(value) }))}
        allowDeselect={false}
        {...form.field("channel")}
      />
      {isWebhook && (
        <TextInput
          label="Webhook address"
          description="Only the beginning and the end are kept."
          placeholder="https://"
          data-autofocus
          {...form.field("webhookUrl")}
        />
      )}
      <TextInput label="Provider" placeholder={form.values.channel} {...form.field("provider")} />
      <SwitchField label="Ready to deliver" {...form.tick("isConfigured")} />
    </FormDialog>
  );
}
