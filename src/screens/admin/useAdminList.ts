import { useDebouncedValue } from "@mantine/hooks";
import { useEffect, useRef } from "react";
import { type Listing, useDirectory } from "../../ui/kit/hooks/useDirectory.ts";
import { useAdmin } from "./adminRequest.ts";

/**
 * A `Directory` whose rows the server finds, page by page. While the next ones are on their way the last ones stay, so
 * that a list keeps its place.
 */
export function useAdminList<C extends object, Answer extends { count?: number }>(
  path: string,
  start: C,
  pageSize?: number,
) {
  const choice = useDirectory(start, () => ({ totalPages: Number.POSITIVE_INFINITY }));
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(choice.criteria)) {
    const text = String(value).trim();
    if (text && text !== "ALL") query.set(name === "search" ? "q" : name, text);
  }
  if (pageSize) {
    query.set("limit", String(pageSize));
    query.set("offset", String((choice.page - 1) * pageSize));
  }
  const [asked] = useDebouncedValue(`${path}?${query}`, 200);
  const { answer, refusal, isLoading, refresh } = useAdmin<Answer>(asked);
  const last = useRef<Answer>(undefined);
  if (answer) last.current = answer;
  const totalPages = pageSize ? Math.max(1, Math.ceil((last.current?.count ?? 0) / pageSize)) : undefined;
  const { page, goTo } = choice;
  // The last page has lost its last record.
  const isBeyond = answer !== undefined && totalPages !== undefined && page > totalPages;
  useEffect(() => {
    if (isBeyond) goTo(totalPages);
  }, [isBeyond, totalPages, goTo]);
  const list: Listing<C, { totalPages?: number }> = {
    ...choice,
    answer: totalPages === undefined ? {} : { totalPages },
    refresh,
  };
  return { list, answer: last.current, refusal, isLoading, refresh };
}
