import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer({ database: false });
});
afterAll(() => server.stop());

test("crawlers and installers get their files before the page's own", async () => {
  const read = async (path: string) => {
    const answer = await fetch(server.url + path);
    return { type: answer.headers.get("content-type"), text: await answer.text() };
  };
  const robots = await read("/robots.txt");
  expect(robots.type).toMatch(/^text\/plain/);
  expect(robots.text.split("\n").slice(-3)).toEqual(["", "Sitemap: https://festiqo.example/sitemap.xml", ""]);
  const sitemap = await read("/sitemap.xml");
  expect(sitemap.type).toMatch(/^application\/xml/);
  expect(sitemap.text.match(/<loc>/g)).toHaveLength(14);
  const manifest = await read("/manifest.json");
  expect(manifest.type).toMatch(/^application\/manifest\+json/);
  expect(await read("/site.webmanifest")).toEqual(manifest);
  expect(JSON.parse(manifest.text).short_name).toBe("Festiqo");
});

test("outside clients read the lists and report a click in short texts", async () => {
  const found = async (query: string) => (await server.call(`GET /api/v1/public/restaurants${query}`)).body.count;
  expect([
    await found(""),
    await found("?pureVeg=true"),
    await found("?pureVeg=TRUE&q="),
    await found("?q=biryani"),
  ]).toEqual([4, 2, 4, 1]);
  const click = { appId: "a".repeat(5_000), appType: "CUSTOMER", platform: "PWA", more: {} };
  const told = await server.call("POST /api/v1/public/track-download", click, { headers: { "User-Agent": "Phone" } });
  expect(told.body).toEqual({
    success: true,
    event: {
      appId: "a".repeat(250),
      appType: "CUSTOMER",
      platform: "PWA",
      userAgent: "Phone",
      timestamp: expect.any(String),
    },
  });
  for (const platform of ["", { $ne: 1 }]) {
    const refused = await server.call("POST /api/v1/public/track-download", { ...click, platform });
    expect(refused).toEqual({ status: 400, body: { error: "Missing required download tracking fields." } });
  }
});
