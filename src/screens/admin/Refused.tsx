import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";

interface RefusedProps {
  refusal: { message: string } | undefined;
  onRetry(): void;
}

/** Stands beside a list that could not be read again. */
export const Refused = ({ refusal, onRetry }: RefusedProps) =>
  refusal ? (
    <EmptyText actionLabel="Try again" onAction={onRetry}>
      {refusal.message}
    </EmptyText>
  ) : null;
