import { act, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { saveThermalPrinterPrefs } from "../../engines/printing/preferences.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { PageProviders } from "../../ui/page/providers/index.tsx";
import { safeStorage } from "../../utils/safeStorage.ts";
import Demo from "./Demo.tsx";

test("the demonstration shop leaves the till's shop, trade and printer alone, and asks no server in its name", async () => {
  const server = vi.fn(async (..._call: Parameters<typeof fetch>) => new Response("{}"));
  vi.stubGlobal("fetch", server);
  safeStorage.setItem("zr_active_tenant_id", "till");
  safeStorage.setItem("quenvo_active_tenant_id", "till");
  safeStorage.setItem("quenvo_active_industry", "MOBILE_ELECTRONICS");
  saveThermalPrinterPrefs({ wifiIp: "192.168.1.7" });
  const kept = () =>
    ["zr_active_tenant_id", "quenvo_active_tenant_id", "quenvo_active_industry", "zr_thermal_printer_prefs_v1"].map(
      (key) => safeStorage.getItem(key),
    );
  const before = kept();
  await act(async () => {
    render(
      <PageProviders>
        <KitProvider>
          <Demo />
        </KitProvider>
      </PageProviders>,
    );
  });
  expect(await screen.findByText("My Quenvo")).toBeTruthy();
  saveThermalPrinterPrefs({ wifiIp: "10.0.0.1" }, "biz_default_shop");
  expect(kept()).toEqual(before);
  const shops = server.mock.calls.map(([, call]) => new Headers(call?.headers).get("x-tenant-id"));
  expect(shops).not.toContain("biz_default_shop");
  vi.unstubAllGlobals();
});
