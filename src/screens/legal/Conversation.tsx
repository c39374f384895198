/** What customer and desk have written to each other, oldest first. Notes that only the desk sees are marked as such. */

import { rowTime } from "../../ui/kit/hooks/days.ts";
import type { TicketMessage } from "../../utils/customerTrust/index.ts";
import styles from "./Conversation.module.css";

interface ConversationProps {
  messages: readonly TicketMessage[];
  /** Whose words stand at the right. */
  side: "customer" | "desk";
}

export const Conversation = ({ messages, side }: ConversationProps) => (
  <ol className={styles.conversation}>
    {messages.map(({ messageId, senderName, senderRole, message, timestamp, attachments, isInternalNote }) => {
      const isOwn = (senderRole === "CUSTOMER" || senderRole === "GUEST") === (side === "customer");
      const sender = isOwn && side === "customer" ? "You" : senderName || "Customer";
      return (
        <li key={messageId} data-own={isOwn || undefined} data-note={isInternalNote || undefined}>
          <small>
            <b>{sender}</b> · {rowTime(timestamp)}
            {isInternalNote && " · Internal note"}
          </small>
          <p>{message}</p>
          {attachments && attachments.length > 0 && <small>Attached: {attachments.join(", ")}</small>}
        </li>
      );
    })}
  </ol>
);
