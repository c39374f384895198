/** Runs in the window before the page's own scripts, and gives the bridge to the shop's page alone. */
import { contextBridge, ipcRenderer, webFrame } from "electron";
import { buildBridge } from "../bridge.ts";
import { requestChannel } from "./channel.ts";

const origin = process.argv.find((argument) => argument.startsWith("--quenvo-origin="))?.split("=")[1];
if (location.origin === origin) {
  const bridge = buildBridge({
    platform: process.platform,
    request: (name, argument) => ipcRenderer.invoke(requestChannel, name, argument),
    listen: (event, listener) => {
      const hear = (_: unknown, payload: unknown) => listener(payload);
      ipcRenderer.on(event, hear);
      return () => ipcRenderer.off(event, hear);
    },
    getZoom: () => webFrame.getZoomFactor(),
    setZoom: (factor) => webFrame.setZoomFactor(factor),
  });
  contextBridge.exposeInMainWorld("quenvoDesktop", bridge);
}
