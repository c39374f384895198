import { Button } from "@mantine/core";
import { RefreshCw } from "lucide-react";
import { dateTimeText } from "../../../shared/days.ts";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import styles from "./Help.module.css";

export interface SupportRequest {
  id: string;
  requestType: string;
  category: string;
  subject?: string | null;
  message: string;
  status: string;
  adminReply?: string | null;
  createdAt: string;
}

const tones: Partial<Record<string, BadgeTone>> = {
  RESOLVED: "green",
  PLANNED_FOR_UPDATE: "accent",
  IN_REVIEW: "yellow",
};

interface MyRequestsProps {
  /** Absent while the server has not told. */
  requests: readonly SupportRequest[] | undefined;
  refusal: string | undefined;
  isLoading: boolean;
  onRefresh(): void;
}

export const MyRequests = ({ requests, refusal, isLoading, onRefresh }: MyRequestsProps) => (
  <section>
    <PageTitle section compact ruled title={`My Submitted Requests${requests ? ` (${requests.length})` : ""}`}>
      <Button
        variant="subtle"
        color="gray"
        loading={isLoading}
        leftSection={<RefreshCw size={18} aria-hidden />}
        onClick={onRefresh}
      >
        Refresh
      </Button>
    </PageTitle>
    {!requests ? (
      refusal && <EmptyText>{refusal}</EmptyText>
    ) : requests.length === 0 ? (
      <EmptyText hint="Replies from Vornaxa Admin will appear right here.">No tickets submitted yet.</EmptyText>
    ) : (
      <ul className={styles.requests}>
        {requests.map((request) => (
          <li key={request.id}>
            <header>
              <b>{request.subject || `${request.requestType} · ${request.category}`}</b>
              <StateBadge tone={tones[request.status] ?? "gray"}>{request.status.replaceAll("_", " ")}</StateBadge>
            </header>
            <p>{request.message}</p>
            {request.adminReply && (
              <p className={styles.reply}>
                <b>Super Admin Reply:</b> {request.adminReply}
              </p>
            )}
            <time dateTime={request.createdAt}>{dateTimeText(request.createdAt)}</time>
          </li>
        ))}
      </ul>
    )}
  </section>
);
