import { createHash } from "node:crypto";
import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Readable } from "node:stream";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
let folder: string;
const operator = { headers: { "x-admin-secret": "master" } };
const call = async (at: string, body?: object) => (await server.call(at, body, operator)).body;

beforeAll(async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  folder = mkdtempSync(join(tmpdir(), "downloads-"));
  vi.stubEnv("DOWNLOADS_FOLDER", folder);
  vi.stubEnv("VORNAXA_MASTER_SECRET", "master");
  vi.stubEnv("UPDATE_FEED_BASE_URL", "https://app.example.in/downloads");
  server = await startTestServer();
});
afterAll(async () => {
  await server.stop();
  rmSync(folder, { recursive: true });
  vi.unstubAllEnvs();
});

test("each shop is offered the newest release that is meant for it", async () => {
  const publish = (version: string, more = {}) =>
    call("POST /api/admin/releases", {
      version,
      title: `Release ${version}`,
      features: "• Faster\n\n- Calmer",
      ...more,
    });
  const latest = async (category = "") =>
    (await call(`GET /api/releases/latest?businessCategory=${category}`)).release.version;
  expect(await latest()).toBe("1.0.5");
  expect((await publish("1.0")).message).toBe("Version must follow semantic versioning like 1.0.2 or 1.0.3");
  expect((await publish("1.0.9", { releasedAt: "soon" })).error).toBe("RELEASE_PUBLISH_FAILED");
  expect((await publish("v1.0.9")).release).toMatchObject({ version: "1.0.9", features: ["Faster", "Calmer"] });
  await publish("1.0.10", { targetCategory: "pharmacy_medical" });
  await publish("1.0.11", { targetCategory: "RESTAURANT_CAFE_KESTRAVA" });
  expect(await latest("MEDICAL_PHARMACY")).toBe("1.0.10");
  expect(await latest("KIRANA_GENERAL_RETAIL")).toBe("1.0.9");
  expect(await latest()).toBe("1.0.11");
  expect((await call("GET /api/releases/history")).releases.map(({ version }: { version: string }) => version)).toEqual(
    ["1.0.11", "1.0.10", "1.0.9", "1.0.5"],
  );
  expect(await call("GET /api/system/app-version?businessCategory=KIRANA_GENERAL_RETAIL")).toMatchObject({
    latestDesktopVersion: "1.0.9",
    desktopDownloadUrl: "https://app.example.in/downloads/Quenvo-Rezu-Setup.exe?v=1.0.9",
    androidDownloadUrl: "/downloads/Quenvo-v1.0.2.apk",
  });
});

describe("uploaded files", () => {
  const sha = (bytes: Buffer | string) => createHash("sha512").update(bytes).digest("base64");
  const upload = async (name: string, body: Buffer | string | FormData) => {
    const answer = await fetch(`${server.url}/api/admin/releases/upload-asset?filename=${name}`, {
      method: "POST",
      headers: operator.headers,
      body: body as BodyInit,
    });
    return answer.json() as Promise<Record<string, unknown>>;
  };
  const download = async (name: string) => (await fetch(`${server.url}/downloads/${name}`)).text();
  const feed = (version: string, installer: string) =>
    `version: ${version}\npath: Quenvo-Rezu-Setup.exe\nsha512: ${sha(installer)}\n`;

  test("counters are offered a release only when installer, block map and feed agree", async () => {
    for (const [name, content] of [
      ["Quenvo-Rezu-Setup.exe", "one"],
      ["Quenvo-Rezu-Setup.exe.blockmap", "map one"],
      ["LATEST.YML", feed("1.0.9", "one")],
    ] as const) {
      expect(await upload(name, content)).toMatchObject({ success: true, sha512: sha(content) });
    }
    expect(await upload("QUENVO-REZU-SETUP.EXE", "two")).toMatchObject({ waitsFor: "latest.yml" });
    expect(await download("Quenvo-Rezu-Setup.exe")).toBe("one");
    expect(await upload("latest.yml", feed("1.0.10", "two"))).toMatchObject({
      waitsFor: "Quenvo-Rezu-Setup.exe.blockmap",
    });
    expect(await download("latest.yml")).toContain("1.0.9");
    expect(await upload("Quenvo-Rezu-Setup.exe.blockmap", "map two")).not.toHaveProperty("waitsFor");
    expect(await download("Quenvo-Rezu-Setup.exe")).toBe("two");
    expect(await download("latest.yml")).toContain("1.0.10");

    const installer = await fetch(`${server.url}/downloads/Quenvo-Rezu-Setup.exe`, { headers: { range: "bytes=1-" } });
    expect([installer.status, await installer.text()]).toEqual([206, "wo"]);
    expect(installer.headers.get("content-disposition")).toContain("attachment");
    const feedAnswer = await fetch(`${server.url}/downloads/latest.yml`);
    expect(feedAnswer.headers.get("content-type")).toBe("text/yaml; charset=utf-8");
    expect((await fetch(`${server.url}/api/downloads/windows-setup`)).status).toBe(200);
  });

  test("of a form the file is taken and not the fields before it; other names and empty files are refused", async () => {
    const form = new FormData();
    form.append("version", "1.0.6");
    form.append("file", new Blob(["the package"]), "quenvo-V1.0.12.APK");
    expect(await upload("", form)).toMatchObject({ filename: "Quenvo-v1.0.12.apk", sizeBytes: 11 });
    expect((await call("GET /api/system/app-version")).androidDownloadUrl).toBe("/downloads/Quenvo-v1.0.12.apk");
    expect((await upload("..%2F..%2Fsetup.exe", "x")).error).toBe("RELEASE_ASSET_UPLOAD_FAILED");
    expect((await upload("latest.yml", "")).message).toBe("Uploaded file payload is empty (0 bytes).");
    const boundary = { "content-type": "multipart/form-data; boundary=x" };
    const cut = `--x\r\nContent-Disposition: form-data; name="f"; filename="latest.yml"\r\n\r\nversion: 9`;
    const answer = await fetch(`${server.url}/api/admin/releases/upload-asset`, {
      method: "POST",
      headers: { ...operator.headers, ...boundary },
      body: cut,
    });
    expect(answer.status).toBe(400);
    expect(await download("latest.yml")).toContain("1.0.10");
  });

  test("150 MB pass through without staying in memory, and a broken upload leaves no trace", async () => {
    const before = readdirSync(folder).sort();
    const piece = Buffer.alloc(1024 * 1024, 7);
    const at = `${server.url}/api/admin/releases/upload-asset?filename=Quenvo-v1.0.13.apk`;
    const send = (pieces: number, breaksOff: boolean) =>
      new Promise<string>((resolve) => {
        const sending = request(at, { method: "POST", headers: operator.headers }, async (answer) => {
          resolve((await answer.toArray()).join(""));
        });
        sending.on("error", () => resolve("broken off"));
        const source = Readable.from(
          (function* () {
            for (let sent = 0; sent < pieces; sent++) yield piece;
          })(),
        );
        source.on("end", () => breaksOff && sending.destroy());
        source.pipe(sending, { end: !breaksOff });
      });
    expect(await send(5, true)).toBe("broken off");
    await expect.poll(() => readdirSync(folder).sort()).toEqual(before);

    const held = process.memoryUsage().rss;
    expect(JSON.parse(await send(150, false))).toMatchObject({ sizeBytes: 150 * 1024 * 1024 });
    expect(process.memoryUsage().rss - held).toBeLessThan(100 * 1024 * 1024);
    expect(readFileSync(join(folder, "Quenvo-v1.0.13.apk")).length).toBe(150 * 1024 * 1024);
  });
});
