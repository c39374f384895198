/*
 * Exercises a shop's WhatsApp link from pairing to its end through the session functions, with
 * `TestWhatsApp` standing in for the protocol. Before each test a new temporary folder takes the
 * files and a new `world` becomes the client; tests then act as the phone or the network through
 * `world` and check the status, the files and what was sent. Two tests go beyond that: one works
 * on the stored keys directly, and the last one uses the real client.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { keepFilesIn } from "../jsonFiles.ts";
import { openCredentials } from "./link/credentials.ts";
import { linkKeysOf } from "./link/keys.ts";
import { reconnectAfterMs } from "./link/shopLink.ts";
import {
  closeWhatsAppSessions,
  connectThrough,
  disconnectWhatsAppSession,
  getWhatsAppSessionStatus,
  normalizeWhatsAppDigits,
  restoreSavedWhatsAppSessions,
  sendWhatsAppDocumentMessage,
  sendWhatsAppTextMessage,
  startWhatsAppQrSession,
} from "./sessions.ts";
import { TestWhatsApp } from "./testClient.ts";

const shop = "shop-a";
let folder: string;
let world: TestWhatsApp;
const status = async () => (await getWhatsAppSessionStatus(shop)).status;
/**
 * Starting settles before the code's picture is drawn, so a status has to be waited for rather
 * than read once.
 */
const becomes = (wanted: string) => eventually(async () => expect(await status()).toBe(wanted));
const hasCredentials = () => existsSync(join(folder, "wa_sessions", shop));

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "links-"));
  keepFilesIn(folder);
  world = new TestWhatsApp();
  connectThrough(world);
});
// Real timers come back even when a test failed before restoring them. Sessions close before their
// folder goes, so that none is still using it.
afterEach(async () => {
  vi.useRealTimers();
  await closeWhatsAppSessions();
  rmSync(folder, { recursive: true, force: true });
});

async function link(): Promise<void> {
  await startWhatsAppQrSession(shop);
  await becomes("QR_READY");
  await world.of(shop).pair();
}

test("a shop scans the code, is linked under its number, and the code is gone", async () => {
  expect(await getWhatsAppSessionStatus(shop)).toMatchObject({ status: "DISCONNECTED", phoneNumber: null });
  await startWhatsAppQrSession(shop);
  await becomes("QR_READY");
  expect((await getWhatsAppSessionStatus(shop)).qrDataUrl).toMatch(/^data:image\/png;base64,/);
  await world.of(shop).pair();
  const linked = { status: "CONNECTED", qrDataUrl: null, phoneNumber: "+919826041200", displayName: "Asha" };
  expect(await getWhatsAppSessionStatus(shop)).toMatchObject(linked);
  // Starting a connected shop returns at once, so there is still a single connection.
  await startWhatsAppQrSession(shop);
  expect(world.connections).toHaveLength(1);
});

test("a lost connection comes back by itself, and a restarted server finds the link again", async () => {
  await link();
  // Faked before the drop, so that the reconnect timer is set on the fake clock and needn't be
  // waited for. Promises stay real.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  world.of(shop).drop();
  // A lost connection keeps the number on show; only an ended link forgets it.
  expect(await getWhatsAppSessionStatus(shop)).toMatchObject({ status: "CONNECTING", phoneNumber: "+919826041200" });
  vi.advanceTimersByTime(reconnectAfterMs);
  vi.useRealTimers();
  await becomes("CONNECTED");

  await closeWhatsAppSessions();
  // Closing must end the connection without logging out, or nothing would be left to restore.
  expect(world.loggedOut).toEqual([]);
  expect(await status()).toBe("DISCONNECTED");
  await restoreSavedWhatsAppSessions();
  await becomes("CONNECTED");
  // Each earlier connection must have ended, because two with the same keys would end the link.
  expect(world.connections.filter(({ hasEnded }) => !hasEnded)).toHaveLength(1);
});

test("whoever ends the link ends it for good, also while it is still being started", async () => {
  await link();
  await disconnectWhatsAppSession(shop);
  expect([world.loggedOut, hasCredentials(), await status()]).toEqual([[shop], false, "DISCONNECTED"]);

  await link();
  // This is the end that comes from the phone. The keys are removed in a queued step that the
  // listener doesn't await, hence the waiting below.
  world.of(shop).listener.onClose({ isLoggedOut: true });
  await eventually(() => expect(hasCredentials()).toBe(false));
  expect((await getWhatsAppSessionStatus(shop)).lastError).toMatch("logged out from phone");

  // `slowStart` holds the connection back until `goOn` is called, so the disconnect overtakes a
  // start that is still under way.
  let goOn = () => {};
  world.slowStart = new Promise((resolve) => {
    goOn = resolve;
  });
  const starting = startWhatsAppQrSession(shop);
  const ending = disconnectWhatsAppSession(shop);
  goOn();
  await Promise.all([starting, ending]);
  // Both report on a connection whose turn is over. Its listener must pass nothing on: neither may
  // the pairing make the shop `CONNECTED`, nor the drop set off a reconnect.
  await world.of(shop).pair();
  world.of(shop).drop();
  expect([await status(), world.of(shop).hasEnded]).toEqual(["DISCONNECTED", true]);
  await restoreSavedWhatsAppSessions();
  expect(await status()).toBe("DISCONNECTED");
});

test("settings that can't be read now are not told as blank ones, which a form would save", async () => {
  // A folder in the file's place makes reading fail in another way than a missing file does. The
  // first must give null, the second the defaults.
  const unreadable = join(folder, "wa_config", `${shop}.json`);
  mkdirSync(unreadable, { recursive: true });
  expect((await getWhatsAppSessionStatus(shop)).buttonConfig).toBeNull();
  rmSync(unreadable, { recursive: true });
  expect((await getWhatsAppSessionStatus(shop)).buttonConfig).toMatchObject({ autoSendOnBill: true });
});

test("a start that fails says why, and the next one works", async () => {
  // `ShopLink` catches the failure and keeps its message in `lastError`, so the start resolves
  // instead of throwing.
  connectThrough({ connect: () => Promise.reject(new Error("No route to WhatsApp.")) });
  const failed = await startWhatsAppQrSession(shop);
  expect(failed).toMatchObject({ status: "DISCONNECTED", lastError: "No route to WhatsApp." });
  connectThrough(world);
  await link();
  expect(await status()).toBe("CONNECTED");
});

test("a text that cannot go out says so and brings the chat link; a saved link is woken for a document", async () => {
  // Cut to its length in the middle of an emoji.
  const text = "Bill ₹500\ud83d";
  // The ten digits get 91 in front. The halved emoji is left out of the link, as
  // `encodeURIComponent` throws on half a surrogate pair.
  const chat = "https://wa.me/919826041200?text=Bill%20%E2%82%B9500";
  const send = (phone = "98260 41200") => sendWhatsAppTextMessage(shop, phone, text);
  const refused = { sent: false, provider: "WA_LINK_FALLBACK" };
  const notConnected = "Shop WhatsApp is not connected yet.";
  expect(await send()).toEqual({ ...refused, fallbackUrl: chat, error: notConnected });
  await link();
  expect(await send()).toEqual({ sent: true, provider: "WHATSAPP_QR_SESSION", fallbackUrl: chat });
  // Five digits make no number, so the link opens WhatsApp with the text alone and no recipient.
  expect(await send("12345")).toMatchObject({ ...refused, fallbackUrl: expect.stringContaining("wa.me/?text=") });
  world.isDown = true;
  expect(await send()).toEqual({ ...refused, fallbackUrl: chat, error: "Connection Closed" });
  expect(await sendWhatsAppTextMessage("shop-b", "9826041200", text)).toMatchObject({ error: notConnected });

  world.isDown = false;
  // The connection is gone but the keys remain, so sending the document has to connect again
  // first.
  await closeWhatsAppSessions();
  const pdf = { content: new Uint8Array(3), fileName: "daybook.pdf" };
  expect(await sendWhatsAppDocumentMessage(shop, "9826041200", pdf)).toMatchObject({ sent: true });
  // The refused texts are not among these, and the one that went out still has its halved emoji:
  // only the link drops it.
  expect(world.sent.map((message) => message.text)).toEqual([text, "daybook.pdf"]);
});

// Ten digits get 91, also after a leading zero is dropped; a number with its country code stays as
// it is. Too few or too many digits, here 5 and 16, give an empty text.
test.each([
  ["98260-41200", "919826041200"],
  ["098260 41200", "919826041200"],
  ["+971 50 123 4567", "971501234567"],
  ["12345", ""],
  ["1234567890123456", ""],
])("%s is reached as %s", (phone, digits) => expect(normalizeWhatsAppDigits(phone)).toBe(digits));

test("a link's keys are whole on disk, for the server's user only, even when the connection ends at once", async () => {
  const keep = join(folder, "wa_sessions", "keys");
  const keys = linkKeysOf("keys");
  const credentials = await openCredentials(keys);
  const key = { private: Buffer.from("p"), public: Buffer.from("q") };
  // Not awaited on purpose: both writes are already queued when `close` is called, and it has to
  // wait for them.
  void credentials.state.keys.set({ "pre-key": { 7: key, 8: key } });
  // Without `me` the phone hasn't agreed yet, and `save` would write nothing.
  Object.assign(credentials.state.creds, { me: { id: "919826041200:3@s.whatsapp.net" } });
  void credentials.save();
  await credentials.close();
  // After `close` this resolves without writing, so `pre-key-9.json` must be missing below.
  await credentials.state.keys.set({ "pre-key": { 9: key } });
  expect(readdirSync(keep).sort()).toEqual(["creds.json", "pre-key-7.json", "pre-key-8.json"]);
  // The mask keeps the bits of group and others: 0o600 gives 0, while 0o644 would give 0o044.
  expect(statSync(join(keep, "creds.json")).mode & 0o077).toBe(0);

  const again = await openCredentials(keys);
  expect(again.state.creds).toEqual(credentials.state.creds);
  // The key's two halves must come back as Buffers, not as the plain objects JSON makes of them.
  expect(await again.state.keys.get("pre-key", ["7"])).toEqual({ 7: key });
});

test("the real client fails cleanly where WhatsApp cannot be reached", async () => {
  connectThrough();
  await startWhatsAppQrSession(shop);
  // Either status is right, depending on whether the machine running the test reaches WhatsApp.
  expect(["CONNECTING", "QR_READY"]).toContain(await status());
  expect(await sendWhatsAppTextMessage(shop, "9826041200", "Namaste")).toMatchObject({ sent: false });
  await disconnectWhatsAppSession(shop);
  expect([await status(), hasCredentials()]).toEqual(["DISCONNECTED", false]);
});
