/*
 * Runs the Electron adapter against a small imitation of the platform and checks both directions:
 * the options and handlers it hands over, and what it does when an event arrives. The imitation
 * keeps windows, request handlers, the http handler and fetched addresses in one shared object,
 * which the test reads and calls as Electron would. The imitation has to be in place before the
 * adapter is imported, and a window has to be opened before its handlers can be found.
 */
import { EventEmitter } from "node:events";
import { expect, test, vi } from "vitest";
import type { WindowOptions } from "../host.ts";

/** What the adapter gives to Electron and gets from it, as Electron's own documentation describes it. */
const electron = {
  // biome-ignore lint/suspicious/noExplicitAny: parts of a platform that can't be installed here.
  windows: [] as any[],
  // biome-ignore lint/suspicious/noExplicitAny: as above.
  requests: new Map<string, (...given: any[]) => unknown>(),
  http: undefined as ((request: Request) => Promise<Response>) | undefined,
  fetched: [] as string[],
};

// Unlike vi.mock, doMock is not moved to the top of the file, so it can use the object above; it
// works for imports that come after it.
vi.doMock("electron", () => {
  class BrowserWindow extends EventEmitter {
    webContents = Object.assign(new EventEmitter(), {
      // biome-ignore lint/suspicious/noExplicitAny: as above.
      setWindowOpenHandler(handler: any) {
        // Kept on webContents itself, so that the test can play a page that asks for a new window.
        this.openWindow = handler;
      },
      openWindow: undefined as unknown,
    });
    constructor(readonly options: unknown) {
      super();
      electron.windows.push(this);
    }
    loadURL = async () => undefined;
    isDestroyed = () => false;
  }
  const protocol = {
    // Follows the kept handler, so the adapter's step of removing an old handler before adding one
    // runs as on the platform.
    isProtocolHandled: () => !!electron.http,
    unhandle: () => {
      electron.http = undefined;
    },
    handle: (_: string, handler: typeof electron.http) => {
      electron.http = handler;
    },
  };
  return {
    BrowserWindow,
    app: { getVersion: () => "1.0.5", getAppPath: () => "/app", getPath: () => "/data", isPackaged: true },
    ipcMain: { removeHandler: () => undefined, handle: electron.requests.set.bind(electron.requests) },
    net: { fetch: async (url: string) => void electron.fetched.push(url) },
    session: { defaultSession: { protocol } },
    dialog: {},
    screen: { getPrimaryDisplay: () => ({ workAreaSize: { width: 1093, height: 574 } }) },
    shell: {},
    ipcRenderer: {},
    contextBridge: {},
  };
});

const { electronHost } = await import("./electron.ts");

test("only the shop's own page reaches the program, from an address that never changes", async () => {
  const origin = "http://127.0.0.1:47832";
  const opened: string[] = [];
  const window = electronHost().openWindow({
    trustedOrigin: origin,
    height: 860,
    minHeight: 700,
    onReadyToShow: () => undefined,
    answer: async (request: string) => `answer to ${request}`,
    mayOpen: (url: string) => url.startsWith(origin),
    onNewWindow: (url: string) => opened.push(url),
    chooseBluetoothDevice: ([device]: { deviceId: string }[]) => device?.deviceId,
  } as unknown as WindowOptions);
  const { options, webContents } = electron.windows[0];
  expect(options.webPreferences).toMatchObject({ contextIsolation: true, nodeIntegration: false, sandbox: true });
  // Both the height of 860 and the least height of 700 exceed the work area, so both come down to
  // its 574.
  expect(options).toMatchObject({ height: 574, minHeight: 574 });
  expect(options.webPreferences.additionalArguments).toEqual([`--quenvo-origin=${origin}`]);

  const ask = electron.requests.get("quenvo-request")!;
  expect(await ask({ senderFrame: { origin } }, "getAppVersion")).toBe("answer to getAppVersion");
  // The refusal is thrown at once and not as a rejected promise, hence the function around the
  // call.
  expect(() => ask({ senderFrame: { origin: "https://example.com" } }, "getAuthSession")).toThrow("may not use");
  expect(() => ask({ senderFrame: null }, "getAuthSession")).toThrow("may not use");

  // Answers true when the adapter has stopped the page from going to the address.
  const leave = (url: string) => {
    const preventDefault = vi.fn();
    webContents.emit("will-navigate", { url, preventDefault });
    return preventDefault.mock.calls.length > 0;
  };
  expect([leave("https://example.com/"), leave(`${origin}/dashboard`)]).toEqual([true, false]);
  expect(webContents.openWindow({ url: "https://example.com/help" })).toEqual({ action: "deny" });
  expect(opened).toEqual(["https://example.com/help"]);

  const choose = vi.fn();
  const choice = { preventDefault: vi.fn() };
  // With no device found yet the adapter holds back its choice; answering now would end the search
  // before the printer shows up.
  webContents.emit("select-bluetooth-device", choice, [], choose);
  expect(choose).not.toHaveBeenCalled();
  webContents.emit("select-bluetooth-device", choice, [{ deviceId: "1", deviceName: "MTP-3" }], choose);
  expect(choose).toHaveBeenCalledExactlyOnceWith("1");

  // 47832 is the port in the origin itself, so nothing needs redirecting. With 50001 the page's
  // own requests change port, while those to another host keep their address.
  await window.load(`${origin}/`, 47832);
  expect(electron.http).toBeUndefined();
  await window.load(`${origin}/`, 50001);
  await electron.http?.(new Request(`${origin}/assets/a.js`));
  await electron.http?.(new Request("http://192.168.1.5/logo.png"));
  expect(electron.fetched).toEqual(["http://127.0.0.1:50001/assets/a.js", "http://192.168.1.5/logo.png"]);
});
