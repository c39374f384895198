import { afterEach, expect, test, vi } from "vitest";
import { callServer } from "./callServer.ts";

afterEach(() => vi.unstubAllGlobals());

const reply = (status: number, body: string) => () => Promise.resolve(new Response(body, { status }));
const texts = { refused: "Nahi hua.", lost: "Server nahi mila." };

test.each<[string, () => Promise<Response>, object]>([
  ["an answer", reply(200, '{"total":5}'), { success: true, total: 5, httpStatus: 200 }],
  [
    "a refusal with its sentence, its code and what else it brought",
    reply(409, '{"error":"TAKEN","message":"Yeh number hai.","link":"x"}'),
    { success: false, message: "Yeh number hai.", error: "TAKEN", link: "x", httpStatus: 409 },
  ],
  [
    "a refusal without a word",
    reply(200, '{"success":false}'),
    { success: false, message: "Nahi hua.", httpStatus: 200 },
  ],
  ["a failing server", reply(502, "<html>"), { success: false, message: "Nahi hua.", httpStatus: 502 }],
  ["a hotel's sign-in page", reply(200, "<html>"), { success: false, message: "Server nahi mila.", httpStatus: 200 }],
  [
    "a lost network",
    () => Promise.reject(new TypeError("Failed to fetch")),
    { success: false, message: "Server nahi mila.", httpStatus: 0 },
  ],
])("%s is an answer, and nothing throws", async (_, server, answer) => {
  vi.stubGlobal("fetch", server);
  expect(await callServer("/api/x", texts)).toEqual(answer);
});
