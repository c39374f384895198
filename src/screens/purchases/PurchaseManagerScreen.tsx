/** What the shop buys: suppliers' bills as drafts and as completed purchases, and goods that go back. */
import { ActionIcon, Button } from "@mantine/core";
import { Ban, Eye, Pencil, Plus } from "lucide-react";
import { useState } from "react";
import { SUPPLIER_EVENTS } from "../../engines/account/index.ts";
import { openOfPurchases } from "../../engines/account/payables.ts";
import {
  PURCHASES_UPDATED_EVENT,
  type PurchaseDraft,
  type PurchaseQuery,
  purchaseEngine,
} from "../../engines/purchases/index.ts";
import { dayText } from "../../shared/days.ts";
import { formatInr } from "../../shared/money.ts";
import { IconTool } from "../../ui/kit/fields/IconTool.tsx";
import { StatCard } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useDirectory } from "../../ui/kit/hooks/useDirectory.ts";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { Confirm } from "../../ui/kit/layers/Confirm.tsx";
import { lazyLayer } from "../../ui/kit/layers/lazyPart.tsx";
import { PageBar } from "../../ui/kit/layers/PageHeader.tsx";
import { SelfTest } from "../../ui/kit/layers/SelfTest.tsx";
import { badgeColumn, type Column, rupeeColumn } from "../../ui/kit/lists/DataTable.tsx";
import { Directory } from "../../ui/kit/lists/Directory.tsx";
import { RowTool } from "../../ui/kit/lists/ListRow.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import { useSavedToast } from "../../ui/page/useSavedToast.ts";
import type { ViewProps } from "../../ui/page/view.ts";
import type { EditorFields } from "./editor/editorFields.ts";
import { PurchaseEditor } from "./editor/PurchaseEditor.tsx";
import { PurchaseDetailModal } from "./PurchaseDetailModal.tsx";
import { PurchaseFinalizeModal } from "./PurchaseFinalizeModal.tsx";
import { PurchaseInvoicesPanel } from "./PurchaseInvoicesPanel.tsx";
import { PurchasePreviewModal } from "./PurchasePreviewModal.tsx";
import { PurchaseReturnCreateModal } from "./PurchaseReturnCreateModal.tsx";
import { PurchaseReturnsPanel } from "./PurchaseReturnsPanel.tsx";
import styles from "./Purchases.module.css";
import { statusTones, termsTones } from "./statuses.ts";

const Phase8bTester = lazyLayer(() => import("./Phase8bTester.tsx"));

type Tab = "drafts" | "invoices" | "returns";
const tabs: readonly { value: Tab; label: string }[] = [
  { value: "drafts", label: "Purchase Manager" },
  { value: "invoices", label: "Completed Purchases" },
  { value: "returns", label: "Purchase Returns" },
];

interface OpenEditor {
  purchase?: PurchaseDraft | undefined;
  typed?: EditorFields;
}

/** Half a bill waits here while somebody adds a missing product or supplier on another screen. */
const unfinished = new Map<string, OpenEditor>();

export default function PurchaseManagerScreen({ businessId, actor: person, goBack }: ViewProps) {
  const actor = { userId: person.id, userName: person.name, role: person.role };
  const [tab, setTab] = useState<Tab>("drafts");
  const [editor, setEditor] = useState<OpenEditor | undefined>(() => unfinished.get(businessId));
  const [finalized, setFinalized] = useState<PurchaseDraft>();
  const say = useSavedToast(4000, "purchases");

  if (editor) {
    const { purchase } = editor;
    const close = () => {
      unfinished.delete(businessId);
      setEditor(undefined);
    };
    return (
      <PurchaseEditor
        businessId={businessId}
        actor={actor}
        purchase={purchase}
        typed={editor.typed}
        onType={(typed) => unfinished.set(businessId, { purchase, typed })}
        onSaved={(draft, isFinal) => {
          close();
          if (isFinal) setFinalized(draft);
          else void say(`Purchase Draft ${draft.purchaseNumber} ${purchase ? "updated" : "created"} successfully.`);
        }}
        onLeave={close}
      />
    );
  }
  return (
    <div className={styles.screen}>
      <PageBar name="Purchases" onBack={goBack}>
        <Tabs<Tab> items={tabs} value={tab} onChange={setTab} label="Purchases" />
      </PageBar>
      <div className={styles.list}>
        {tab === "drafts" && (
          <PurchaseList businessId={businessId} actor={actor} onEdit={setEditor} onFinalize={setFinalized} />
        )}
        {tab === "invoices" && <PurchaseInvoicesPanel businessId={businessId} />}
        {tab === "returns" && <PurchaseReturnsPanel businessId={businessId} actor={actor} />}
      </div>
      {finalized && (
        <PurchaseFinalizeModal
          draft={finalized}
          businessId={businessId}
          actor={actor}
          onClose={() => setFinalized(undefined)}
        />
      )}
    </div>
  );
}

const everything = { search: "", status: "ALL", paymentTerms: "ALL" };

type Layer =
  { is: "detail" | "preview" | "cancel" | "return"; purchase: PurchaseDraft } | { is: "tests"; purchase?: undefined };

interface PurchaseListProps {
  businessId: string;
  actor: { userId: string; userName: string; role: string };
  onEdit(editor: { purchase?: PurchaseDraft }): void;
  onFinalize(purchase: PurchaseDraft): void;
}

function PurchaseList({ businessId, actor, onEdit, onFinalize }: PurchaseListProps) {
  const [layer, setLayer] = useState<Layer>();
  const toast = useToast(4000, "purchases");
  const say = useSavedToast(4000, "purchases");
  const list = useDirectory(
    everything,
    (criteria) => purchaseEngine.queryPurchases({ businessId, limit: 10, ...criteria } as PurchaseQuery),
    `${PURCHASES_UPDATED_EVENT} ${SUPPLIER_EVENTS}`,
  );
  const { purchases, metrics, total, totalPages } = list.answer;
  const close = () => setLayer(undefined);
  const isNarrow = useNarrow();

  const begin = () => {
    if (purchaseEngine.hasPurchasePermission(actor.role, "purchases.create")) onEdit({});
    else toast.error("Insufficient permissions to create purchase drafts.");
  };
  const askToCancel = (purchase: PurchaseDraft) => {
    if (purchaseEngine.hasPurchasePermission(actor.role, "purchases.cancel")) setLayer({ is: "cancel", purchase });
    else toast.error("Insufficient permissions to cancel purchase drafts.");
  };
  const cancel = (purchase: PurchaseDraft) => {
    const outcome = purchaseEngine.cancelPurchaseDraft(businessId, purchase.id, actor);
    if (!outcome.success) return outcome.message || "Failed to cancel draft.";
    void say(outcome.message || `Purchase Draft ${purchase.purchaseNumber} cancelled.`);
    close();
    return undefined;
  };

  return (
    <Directory
      title="Purchase Manager"
      line="Supplier ka bill likhein, phir Finalize karein: stock, khata aur payment ek saath"
      actions={
        <>
          <SelfTest businessId={businessId} label="Run Phase 8B Tests" onClick={() => setLayer({ is: "tests" })} />
          <Button leftSection={<Plus size={18} aria-hidden />} onClick={begin}>
            New Purchase
          </Button>
        </>
      }
      figures={
        <>
          <StatCard label="Drafts" value={metrics.totalDrafts} />
          <StatCard label="Draft Value" value={formatInr(metrics.pendingTotalValue)} />
          <StatCard label="Completed Value" value={formatInr(metrics.completedTotalValue)} />
        </>
      }
      list={list}
      search="Search purchase #, supplier, bill no..."
      filters={{
        status: [
          ["ALL", "All Statuses"],
          ["DRAFT", "Draft"],
          ["PENDING", "Pending"],
          ["COMPLETED", "Completed"],
          ["FAILED", "Failed"],
          ["CANCELLED", "Cancelled"],
        ],
        paymentTerms: [
          ["ALL", "All Payment Terms"],
          ["CASH", "Cash"],
          ["CREDIT", "Credit"],
          ["PARTIAL", "Partial"],
        ],
      }}
      label="Purchases"
      columns={columns(
        {
          onEdit: (purchase) => onEdit({ purchase }),
          onFinalize,
          onCancel: askToCancel,
          onPreview: (purchase) => setLayer({ is: "preview", purchase }),
          onReturn: (purchase) => setLayer({ is: "return", purchase }),
        },
        isNarrow,
        openOfPurchases(businessId),
      )}
      rows={purchases}
      keyOf={({ id }) => id}
      onOpen={(purchase) => setLayer({ is: "detail", purchase })}
      pageText={`Page ${list.page} of ${totalPages} (${total} purchases)`}
      empty={{
        text: "Abhi koi purchase nahi.",
        hint: "Supplier ka bill saamne rakhein: pehla purchase ek minute mein likh jata hai.",
        narrowedHint: "Filter hatayein ya doosra naam likhein.",
        actionLabel: "New Purchase",
        onAction: begin,
      }}
    >
      {layer?.is === "detail" && (
        <PurchaseDetailModal
          draft={layer.purchase}
          onOpenPreview={() => setLayer({ is: "preview", purchase: layer.purchase })}
          onClose={close}
        />
      )}
      {layer?.is === "preview" && <PurchasePreviewModal draft={layer.purchase} onClose={close} />}
      {layer?.is === "return" && (
        <PurchaseReturnCreateModal
          businessId={businessId}
          actor={actor}
          purchase={layer.purchase}
          onReturnCreated={({ returnNumber }) => void say(`Purchase Return ${returnNumber} saved.`)}
          onClose={close}
        />
      )}
      {layer?.is === "cancel" && (
        <Confirm
          title={`Are you sure you want to cancel Purchase Draft ${layer.purchase.purchaseNumber}?`}
          message={`${layer.purchase.supplier.supplierName}, ${formatInr(layer.purchase.grandTotal)}`}
          confirmLabel="Cancel Purchase"
          cancelLabel="Keep It"
          danger
          onConfirm={() => cancel(layer.purchase)}
          onCancel={close}
        />
      )}
      {layer?.is === "tests" && <Phase8bTester businessId={businessId} onClose={close} />}
    </Directory>
  );
}

interface RowActions {
  onEdit(purchase: PurchaseDraft): void;
  onFinalize(purchase: PurchaseDraft): void;
  onCancel(purchase: PurchaseDraft): void;
  onPreview(purchase: PurchaseDraft): void;
  onReturn(purchase: PurchaseDraft): void;
}

const isOpenPurchase = ({ status }: PurchaseDraft): boolean => status !== "COMPLETED" && status !== "CANCELLED";

const columns = (
  actions: RowActions,
  isNarrow: boolean,
  openOf: (purchaseId: string) => number,
): Column<PurchaseDraft>[] => [
  {
    key: "number",
    label: "Purchase #",
    phone: "beside",
    tight: true,
    cell: ({ purchaseNumber }) => purchaseNumber,
  },
  {
    key: "supplier",
    label: "Supplier",
    phone: "name",
    cell: ({ supplier }) => <b>{supplier.supplierName}</b>,
  },
  { key: "bill", label: "Supplier Bill", cell: ({ supplierInvoiceNumber }) => supplierInvoiceNumber || "–" },
  { key: "date", label: "Date", phone: "time", tight: true, cell: ({ purchaseDate }) => dayText(purchaseDate) },
  {
    key: "terms",
    label: "Terms",
    phone: "hidden",
    cell: ({ paymentTerms }) => <StateBadge tone={termsTones[paymentTerms]}>{paymentTerms}</StateBadge>,
  },
  rupeeColumn("total", "Total", ({ grandTotal }) => grandTotal, "amount"),
  rupeeColumn("open", "Outstanding", ({ id, status, outstandingAmount }) =>
    status === "COMPLETED" ? openOf(id) : outstandingAmount,
  ),
  badgeColumn("status", "Status", ({ status }) => [status, statusTones[status]]),
  {
    key: "next",
    label: "Next",
    phone: "tools",
    cell: (purchase) => (
      <>
        {isNarrow && <Tools purchase={purchase} {...actions} />}
        {isOpenPurchase(purchase) && (
          <RowTool
            label="Finalize"
            hint={`Finalize ${purchase.purchaseNumber}`}
            onClick={() => actions.onFinalize(purchase)}
          />
        )}
        {purchase.status === "COMPLETED" && (
          <RowTool
            label="Return"
            hint={`Return goods of ${purchase.purchaseNumber}`}
            onClick={() => actions.onReturn(purchase)}
          />
        )}
      </>
    ),
  },
  {
    key: "tools",
    label: "Actions",
    phone: "hidden",
    width: "9rem",
    cell: (purchase) => <Tools purchase={purchase} {...actions} />,
  },
];

const Tools = ({ purchase, onPreview, onEdit, onCancel }: RowActions & { purchase: PurchaseDraft }) => (
  <ActionIcon.Group>
    <IconTool label="Preview" of={purchase.purchaseNumber} icon={Eye} onClick={() => onPreview(purchase)} />
    {isOpenPurchase(purchase) && (
      <>
        <IconTool label="Edit" of={purchase.purchaseNumber} icon={Pencil} onClick={() => onEdit(purchase)} />
        <IconTool label="Cancel" of={purchase.purchaseNumber} icon={Ban} onClick={() => onCancel(purchase)} />
      </>
    )}
  </ActionIcon.Group>
);
