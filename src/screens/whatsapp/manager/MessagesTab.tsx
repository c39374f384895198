/*
 * Lists the manager's messages with a search and filters for status and direction, and offers a
 * retry on failed ones. The directory hook holds what was searched and chosen, and the callback
 * given to it narrows the messages already in memory, without asking a server. A retry goes
 * through the engine and is reported by say; the list itself is not touched here.
 */
import { type MessageStatus, WhatsAppEngine, type WhatsAppMessage } from "../../../engines/whatsappBusiness/index.ts";
import { readablePhone } from "../../../shared/phones.ts";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useDirectory } from "../../../ui/kit/hooks/useDirectory.ts";
import { type Column, nameColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { Directory } from "../../../ui/kit/lists/Directory.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import type { Manager } from "./types.ts";

/**
 * Does two jobs: it colours the badge, and its keys, in this order, become the choices of the
 * status filter. A status added to MessageStatus must be given a tone before this compiles, and
 * then turns up in the filter too.
 */
const tones: Record<MessageStatus, BadgeTone> = {
  QUEUED: "gray",
  SENDING: "gray",
  SENT: "blue",
  DELIVERED: "green",
  READ: "green",
  FAILED: "red",
};

/**
 * What the search callback answers. This tab puts all matches into found and leaves totalPages
 * unset.
 */
interface Found {
  found: WhatsAppMessage[];
  totalPages?: number;
}

export function MessagesTab({ manager }: { manager: Manager }) {
  const { businessId, actor, messages, say } = manager;
  const list = useDirectory(
    { search: "", status: "ALL", direction: "ALL" },
    ({ search, status, direction }): Found => ({
      found: messages.filter(
        (message) =>
          (status === "ALL" || message.status === status) &&
          (direction === "ALL" || message.direction === direction) &&
          (!search.trim() || saysOf(message).includes(search.toLowerCase())),
      ),
    }),
  );
  // The engine's own reason is shown if it gives one, and the general words stand in for a missing
  // or empty error.
  const retry = async ({ messageId }: WhatsAppMessage) => {
    const { success, message, error } = await WhatsAppEngine.retryFailedWhatsAppMessage(businessId, messageId, actor);
    if (success) say.success(`Retried message ${messageId} successfully! Status is now ${message?.status}`);
    else say.error(error || "Retry failed.");
  };
  const columns: Column<WhatsAppMessage>[] = [
    nameColumn("who", "Customer", (message) => [
      message.customerName || readablePhone(message.recipient),
      message.direction === "INBOUND" ? "Inbound" : message.customerName && readablePhone(message.recipient),
    ]),
    { key: "text", label: "Message", cell: (message) => message.renderedBody },
    { key: "document", label: "Document", cell: (message) => message.contentReference?.documentNumber ?? "–" },
    {
      key: "status",
      label: "Status",
      phone: "badge",
      cell: (message) => (
        <StateBadge tone={tones[message.status]}>
          {message.status}
          {message.isSimulated && " (simulated)"}
        </StateBadge>
      ),
    },
    { key: "time", label: "Time", tight: true, phone: "time", cell: (message) => rowTime(message.createdAt) },
    {
      key: "tools",
      label: "",
      phone: "tools",
      // For any status but FAILED the cell is false, which React draws as nothing.
      cell: (message) =>
        message.status === "FAILED" && (
          <RowTool label="Retry" hint={`Retry ${message.messageId}`} onClick={() => void retry(message)} />
        ),
    },
  ];
  return (
    <Directory
      within
      title="Messages"
      label="Messages"
      list={list}
      search="Number, naam, text ya invoice..."
      filters={{
        status: [["ALL", "All statuses"], ...Object.keys(tones).map((status) => [status, status] as const)],
        direction: [
          ["ALL", "In and out"],
          ["OUTBOUND", "Outbound"],
          ["INBOUND", "Inbound"],
        ],
      }}
      columns={columns}
      rows={list.answer.found}
      keyOf={(message) => message.messageId}
      empty={{ text: "Koi message nahi", narrowedHint: "Search ya filter badal kar dekhein." }}
    />
  );
}

/**
 * All the searchable text of a message in lower case, to match the lowered search. join turns a
 * missing name or document into an empty piece, so searching "undefined" does not find it. The
 * line breaks keep a match from running over two fields: recipient "9812" and name "34 Store" are
 * not found by "1234".
 */
const saysOf = ({ recipient, customerName, renderedBody, contentReference }: WhatsAppMessage): string =>
  [recipient, customerName, renderedBody, contentReference?.documentNumber].join("\n").toLowerCase();
