/** Phones and cars that are sold on instalments, with what a program on the device would be told: go on, or lock. */
import { Button } from "@mantine/core";
import { Lock, MessageCircle, Plus, Unlock } from "lucide-react";
import { useMemo, useState } from "react";
import { unlockAndSave } from "../../engines/emi/index.ts";
import { formatInr, roundRupee } from "../../shared/money.ts";
import { InkKey } from "../../ui/kit/fields/MainButton.tsx";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { InkStat, StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { PageTools } from "../../ui/kit/layers/PageTools.tsx";
import { restSpot } from "../../ui/kit/layers/restSpot.ts";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import { DataTable } from "../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { type DeviceState, type EmiContract, isEnded, openOn, overdueOf } from "../../utils/emi/index.ts";
import { CollectInstallmentDialog } from "./CollectInstallmentDialog.tsx";
import { DeviceBadge, type DeviceTools, deviceColumns } from "./deviceColumns.tsx";
import styles from "./Instalments.module.css";
import { LockDialog, LockPreview } from "./LockDialogs.tsx";
import { sendLockNotice } from "./messages.ts";
import { PlanForm, useFinancingForm } from "./PlanForm.tsx";
import { PlanPanel } from "./PlanPanel.tsx";
import { nextOf, useContracts, useSearched } from "./useContracts.ts";

const onlyWritten =
  "Lock aur unlock yahan likhe jaate hain, phone tak nahi pahunchte: grahak ke phone par koi app nahi hai jo use band kare.";

type Filter = "ALL" | DeviceState;
/** What lies over the list, and for which contract. */
type Layer = { is: "plan" | "lock" | "preview" | "collect"; id: string; installmentId?: string };

export default function EmiDeviceLockScreen({ businessId, shop, industry, openView }: ViewProps) {
  const isNarrow = useNarrow();
  const contracts = useContracts(businessId);
  const [filter, setFilter] = useState<Filter>("ALL");
  const isMeant = useMemo(
    () => (filter === "ALL" ? undefined : (contract: EmiContract) => isInState(contract, filter)),
    [filter],
  );
  const { search, setSearch, found } = useSearched(contracts, isMeant);
  const counts = useMemo(() => countsOf(contracts), [contracts]);
  const [isAdding, setAdding] = useState(false);
  const form = useFinancingForm();
  const unlocking = useSaving();
  const toast = useToast(4000);

  const { show, close, on } = useLayers(contracts);
  const names = { shopName: shop.businessName || "Quenvo Mobile World", shopPhone: shop.ownerMobile || "" };

  const unlock = (contract: EmiContract) => {
    // Its key says "Lock" a moment later.
    restSpot();
    void unlocking.save(async () => {
      const answer = await unlockAndSave(businessId, contract.id, "Manual Dukandaar Unlock");
      if (!answer.success) return toast.error(answer.message);
      const done = `🟢 Device unlocked for ${contract.customerName}`;
      toast.success(answer.isOnServer ? `${done}. Normal usage restored.` : done);
      return close("preview");
    });
  };
  const collect = (contract: EmiContract, installmentId = nextOf(contract)?.id) =>
    installmentId ? show({ is: "collect", id: contract.id, installmentId }) : toast.info("Koi baaki kisht nahi mili.");
  const tools: DeviceTools = {
    collect,
    lock: ({ id }) => show({ is: "lock", id }),
    unlock,
    preview: ({ id }) => show({ is: "preview", id }),
    notify: (contract) => sendLockNotice(contract, dueOf(contract), names),
  };

  const plan = on("plan");
  const locking = on("lock");
  const previewed = on("preview");
  const paying = on("collect");
  return (
    <>
      <PageTools>
        <Button
          variant="subtle"
          color="gray"
          leftSection={<Plus size={18} aria-hidden />}
          onClick={() => setAdding(true)}
        >
          New Record
        </Button>
      </PageTools>
      <div className={styles.page}>
        <DeviceFigures contracts={contracts} counts={counts} />
        <div className={styles.tools}>
          <SearchBox value={search} placeholder="Naam, phone, IMEI ya item" onChange={setSearch} />
          <Chips<Filter>
            label="Device state"
            items={["ALL", "LOCKED", "OVERDUE", "ACTIVE"]}
            counts={counts}
            value={filter}
            onChange={setFilter}
            tight={isNarrow}
          />
        </div>
        <DataTable
          label="Financed devices"
          columns={deviceColumns(tools)}
          rows={found}
          keyOf={({ id }) => id}
          selectedKey={plan?.id}
          onOpen={({ id }) => show({ is: "plan", id })}
          empty={<NoDevices isNarrowed={contracts.length > 0} onAdd={() => setAdding(true)} />}
        />
        <p className={styles.note}>{onlyWritten}</p>
      </div>
      {plan && (
        <PlanPanel
          businessId={businessId}
          contract={plan.contract}
          openView={openView}
          keys={<LockKeys contract={plan.contract} tools={tools} />}
          onCollect={(installmentId) => collect(plan.contract, installmentId)}
          onClose={() => close("plan")}
        >
          <span>
            <DeviceBadge contract={plan.contract} />
          </span>
        </PlanPanel>
      )}
      {locking && (
        <LockDialog
          businessId={businessId}
          contract={locking.contract}
          balance={dueOf(locking.contract)}
          {...names}
          onLocked={(isOnServer) => {
            const { customerName } = locking.contract;
            toast.success(
              isOnServer
                ? `🔒 Kiosk lock successfully activated on device of ${customerName}.`
                : `🔒 Kiosk lock activated for ${customerName}`,
            );
          }}
          onClose={() => close("lock")}
        />
      )}
      {previewed && (
        <LockPreview
          contract={previewed.contract}
          balance={dueOf(previewed.contract)}
          {...names}
          onClose={() => close("preview")}
        />
      )}
      {paying?.installmentId && (
        <CollectInstallmentDialog
          key={paying.installmentId}
          businessId={businessId}
          contract={paying.contract}
          installmentId={paying.installmentId}
          method="UPI"
          chargesFine
          server="ask"
          invalidText="Kripya valid payment amount daalein."
          onCollected={({ amount, isUnlocked }) => {
            const done = `${formatInr(amount)} jama ho gaya.`;
            toast.success(isUnlocked ? `${done} Device screen automatically unlocked!` : done);
            close("collect");
          }}
          onClose={() => close("collect")}
        />
      )}
      {isAdding && (
        <PlanForm
          businessId={businessId}
          openView={openView}
          form={form}
          title="New EMI Record"
          isForDevices
          deviceType={industry === "USED_CAR_DEALER_AUTO" ? "AUTO" : undefined}
          onCreated={({ customerName }, isOnServer) =>
            toast.success(
              isOnServer ? `EMI financing record for ${customerName} created!` : "EMI financing record created!",
            )
          }
          onClose={() => setAdding(false)}
        />
      )}
    </>
  );
}

function useLayers(contracts: readonly EmiContract[]) {
  const [layers, setLayers] = useState<readonly Layer[]>([]);
  return {
    show: (layer: Layer) => setLayers((open) => [...open, layer]),
    close: (is: Layer["is"]) => setLayers((open) => open.filter((layer) => layer.is !== is)),
    on: (is: Layer["is"]) => {
      const layer = layers.findLast((open) => open.is === is);
      const contract = layer && contracts.find(({ id }) => id === layer.id);
      return contract && { ...layer, contract };
    },
  };
}

const NoDevices = ({ isNarrowed, onAdd }: { isNarrowed: boolean; onAdd(): void }) =>
  isNarrowed ? (
    <EmptyText hint="Naam, phone, IMEI ya item se dhundein.">Aisa koi device nahi mila</EmptyText>
  ) : (
    <EmptyText
      icon={<Lock size={24} />}
      hint="Kisht par becha hua phone ya gaadi yahan dikhegi."
      actionLabel="+ New Record"
      onAction={onAdd}
    >
      Abhi koi device kisht par nahi hai
    </EmptyText>
  );

interface DeviceFiguresProps {
  contracts: readonly EmiContract[];
  counts: Record<Filter, number>;
}

function DeviceFigures({ contracts, counts }: DeviceFiguresProps) {
  const overdue = useMemo(() => overdueOf(contracts), [contracts]);
  return (
    <StatStrip label="Devices" brief>
      <InkStat
        label={`${overdue.length} kisht overdue`}
        amount={roundRupee(overdue.reduce((sum, { totalDueWithFine }) => sum + totalDueWithFine, 0))}
      />
      <StatCard label="Devices" value={String(counts.ALL)} lines={[`${counts.ACTIVE} active`]} />
      <StatCard label="Overdue" value={String(counts.OVERDUE)} tone={counts.OVERDUE > 0 ? "due" : "plain"} />
      <StatCard label="Locked" value={String(counts.LOCKED)} tone={counts.LOCKED > 0 ? "warn" : "plain"} />
    </StatStrip>
  );
}

const LockKeys = ({ contract, tools }: { contract: EmiContract; tools: DeviceTools }) => (
  <>
    <InkKey icon={<MessageCircle size={18} aria-hidden />} onClick={() => tools.notify(contract)}>
      Notice
    </InkKey>
    {contract.deviceRestrictionState === "LOCKED" ? (
      <InkKey icon={<Unlock size={18} aria-hidden />} onClick={() => tools.unlock(contract)}>
        Unlock
      </InkKey>
    ) : (
      <InkKey icon={<Lock size={18} aria-hidden />} onClick={() => tools.lock(contract)}>
        Lock
      </InkKey>
    )}
  </>
);

/** What the customer owes at present: the instalment that is late with its fine, else the next one. */
function dueOf(contract: EmiContract): number {
  const next = nextOf(contract);
  return next ? openOn(next) : 0;
}

/** A phone that came back is in no state any more: only the whole list has it. */
const isInState = (contract: EmiContract, state: DeviceState): boolean =>
  contract.deviceRestrictionState === state && !isEnded(contract);

function countsOf(contracts: readonly EmiContract[]): Record<Filter, number> {
  const countOf = (state: DeviceState) => contracts.filter((contract) => isInState(contract, state)).length;
  return { ALL: contracts.length, LOCKED: countOf("LOCKED"), OVERDUE: countOf("OVERDUE"), ACTIVE: countOf("ACTIVE") };
}
