import { act, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { useServer } from "./useServer.ts";

afterEach(() => vi.unstubAllGlobals());

test("an answer to an earlier question never shows, and a failed refresh keeps what is known", async () => {
  const asked: { path: string; answer(status: number, body: object): Promise<void> }[] = [];
  const server = (path: string) =>
    new Promise<Response>((resolve) => {
      const answer = (status: number, body: object) =>
        act(async () => resolve(new Response(JSON.stringify(body), { status })));
      asked.push({ path, answer });
    });
  vi.stubGlobal("fetch", server);
  const { result, rerender } = renderHook(({ path }) => useServer<{ name: string }>(path), {
    initialProps: { path: "/a" },
  });
  rerender({ path: "/b" });
  expect(asked.map(({ path }) => path)).toEqual(["/a", "/b"]);
  await asked[1]!.answer(200, { name: "b" });
  await asked[0]!.answer(200, { name: "a" });
  expect(result.current).toMatchObject({ answer: { name: "b" }, isLoading: false });

  act(() => void result.current.refresh());
  expect(result.current).toMatchObject({ answer: { name: "b" }, isLoading: true });
  await asked[2]!.answer(503, { message: "Server busy hai." });
  expect(result.current).toMatchObject({
    answer: { name: "b" },
    isLoading: false,
    refusal: { message: "Server busy hai.", httpStatus: 503 },
  });
});
