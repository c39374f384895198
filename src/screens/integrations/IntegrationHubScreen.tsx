/** Everything that the shop can connect, what is connected, whether it works, and what was done. */

import { Button } from "@mantine/core";
import { Activity, FlaskConical } from "lucide-react";
import { useState } from "react";
import type { IntegrationProvider } from "../../engines/integrations/index.ts";
import { integrationHubCases } from "../../engines/suites/integrationHub.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { Figure, FigureLine } from "../../ui/kit/figures/FigureLine.tsx";
import { useForm } from "../../ui/kit/hooks/useForm.ts";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { PageTools } from "../../ui/kit/layers/PageTools.tsx";
import { SelfTest } from "../../ui/kit/layers/SelfTest.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { type AccountValues, ActionDialog, ConnectDialog, ConnectionDialog } from "./dialogs.tsx";
import styles from "./Integrations.module.css";
import { ProviderCard } from "./ProviderCard.tsx";
import { ActivityLogs, NewestActivity, Usage } from "./records.tsx";
import { type Hub, useHub } from "./useHub.ts";

type Tab = "ALL" | "CONNECTED" | "AVAILABLE" | "LOGS" | "USAGE";
const categories = ["ALL", "GOOGLE", "COMMUNICATION", "PAYMENT", "COMMERCE", "AI", "CALENDAR"] as const;
type Category = (typeof categories)[number];
type Layer = { is: "connect" | "action" | "settings"; provider: IntegrationProvider };

export default function IntegrationHubScreen({ businessId, shop, actor, openView }: ViewProps) {
  const isNarrow = useNarrow();
  const hub = useHub(businessId, shop.businessName, actor);
  const { connected, inNeed, stats, providers } = hub;
  const [tab, setTab] = useState<Tab>("ALL");
  const [layer, setLayer] = useState<Layer>();
  const form = useForm<AccountValues>({ displayName: "", accountEmail: "" });
  const close = () => setLayer(undefined);
  const connection = layer && hub.connectionOf(layer.provider.providerId);

  return (
    <div className={styles.page}>
      <PageTools>
        {!isNarrow && isDemonstrationBusiness(businessId) && (
          <Button
            id="btn-open-integration-tests"
            variant="subtle"
            color="gray"
            leftSection={<FlaskConical size={18} aria-hidden />}
            onClick={() => openView("integration-tester")}
          >
            Run {integrationHubCases.length} Audits
          </Button>
        )}
        <Button
          variant="subtle"
          color="gray"
          loading={hub.isBusy}
          leftSection={<Activity size={18} aria-hidden />}
          onClick={() => void hub.sweep()}
        >
          Health Sweep
        </Button>
        {!isDemonstrationBusiness(businessId) && (
          <SelfTest
            businessId={businessId}
            label={`Run ${integrationHubCases.length} Audits`}
            onClick={() => openView("integration-tester")}
          />
        )}
      </PageTools>
      <Tabs<Tab>
        label="Integrations"
        items={[
          { value: "ALL", label: "All Providers" },
          { value: "CONNECTED", label: `Connected (${connected})` },
          { value: "AVAILABLE", label: `Available (${providers.length - connected})` },
          { value: "LOGS", label: "Activity Logs" },
          { value: "USAGE", label: "Usage & Quotas" },
        ]}
        value={tab}
        onChange={setTab}
      />
      <div className={styles.columns} data-whole={tab === "LOGS" || undefined}>
        <div className={styles.hub}>
          <FigureLine label="Integrations">
            <Figure
              loud
              value={connected > 0 ? `${hub.health}%` : "–"}
              word="Connection Health"
              note={
                inNeed > 0
                  ? `${inNeed} need reconnect`
                  : connected > 0
                    ? "All channels healthy"
                    : "Nothing connected yet"
              }
            />
            <Figure
              value={`${connected} / ${providers.length}`}
              word="Connected Apps"
              note="Ready for sync & automation"
            />
            <Figure
              value={stats.totalApiCalls.toLocaleString("en-IN")}
              word="API & Webhook Usage"
              note={`${stats.totalMessages} msgs • ${stats.totalExports} exports`}
            />
          </FigureLine>
          {tab === "LOGS" ? (
            <ActivityLogs logs={hub.logs} />
          ) : tab === "USAGE" ? (
            <Usage stats={stats} usage={hub.usage} />
          ) : (
            <Providers hub={hub} tab={tab} onOpen={setLayer} />
          )}
          {(isNarrow || tab === "LOGS") && <StandingLine />}
        </div>
        {!isNarrow && tab !== "LOGS" && (
          <NewestActivity logs={hub.logs} onSeeAll={() => setTab("LOGS")}>
            <StandingLine />
          </NewestActivity>
        )}
      </div>
      {layer?.is === "connect" && (
        <ConnectDialog
          provider={layer.provider}
          form={form}
          onConnect={({ displayName, accountEmail }) => {
            const refusal = hub.connect(layer.provider, displayName, accountEmail);
            if (!refusal) form.set({ displayName: "", accountEmail: "" });
            return refusal;
          }}
          onClose={close}
        />
      )}
      {layer?.is === "action" && (
        <ActionDialog
          provider={layer.provider}
          isBusy={hub.isBusy}
          onRun={(actionId) => void hub.run(layer.provider.providerId, actionId).then(close)}
          onClose={close}
        />
      )}
      {layer?.is === "settings" && connection && (
        <ConnectionDialog provider={layer.provider} connection={connection} onClose={close} />
      )}
    </div>
  );
}

const StandingLine = () => (
  <p className={styles.note}>
    Connections are simulated on this page: nothing is sent to the providers, and a reload forgets them. Figures count
    what was tried out here.
  </p>
);

function Providers({ hub, tab, onOpen }: { hub: Hub; tab: Tab; onOpen(layer: Layer): void }) {
  const [search, setSearch] = useState("");
  const [category, setCategory] = useState<Category>("ALL");
  const sought = search.trim().toLowerCase();
  const shown = hub.providers.filter(({ providerId, ...provider }) => {
    const isLinked = hub.connectionOf(providerId) !== undefined;
    return (
      (category === "ALL" || provider.category === category) &&
      (tab === "ALL" || isLinked === (tab === "CONNECTED")) &&
      [provider.name, provider.description, provider.category].some((text) => text.toLowerCase().includes(sought))
    );
  });
  return (
    <>
      <div className={styles.filters}>
        <SearchBox value={search} placeholder="Search providers..." onChange={setSearch} />
        <Chips<Category>
          label="Category"
          items={categories.map((value) => ({ value, label: value === "ALL" ? "All Categories" : value }))}
          value={category}
          onChange={setCategory}
        />
      </div>
      <div className={styles.cards}>
        {shown.length === 0 && <EmptyText>Aisa koi provider nahi mila</EmptyText>}
        {shown.map((provider) => (
          <ProviderCard
            key={provider.providerId}
            provider={provider}
            connection={hub.connectionOf(provider.providerId)}
            onConnect={() => onOpen({ is: "connect", provider })}
            onAction={() => onOpen({ is: "action", provider })}
            onSettings={() => onOpen({ is: "settings", provider })}
            onReconnect={() => hub.reconnect(provider.providerId)}
            onDisconnect={() => hub.disconnect(provider.providerId)}
          />
        ))}
      </div>
    </>
  );
}
