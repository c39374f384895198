import { afterEach, beforeEach, expect, test } from "vitest";
import { setClock } from "../../../shared/clock.ts";
import { OperationalAlertingEngine as engine, PLATFORM_OPERATIONS_ACTOR as lead } from "./index.ts";

let now: number;
let putBack: () => void;
beforeEach(() => {
  now = Date.parse("2026-12-26T10:00:00Z");
  setClock(() => now);
  putBack = engine.keepState();
  engine.resetToInitialState();
});
afterEach(() => {
  putBack();
  setClock();
});

const raise = (component = "Printer gateway") =>
  engine.ingestAlert(
    {
      ruleId: "rule_billing_webhook_failure",
      component,
      domain: "BILLING",
      severity: "HIGH",
      title: "Stuck",
      message: "No answer",
      tenantId: "PLATFORM",
    },
    lead,
  );

test("a suppressed alert stays quiet until its time is over, and then comes back as a new one", () => {
  const { alert } = raise();
  engine.suppressAlert(alert.id, lead, 60, "Maintenance");
  now += 59 * 60_000;
  expect(raise()).toMatchObject({ isNew: false, alert: { id: alert.id, status: "SUPPRESSED", occurrenceCount: 2 } });
  now += 2 * 60_000;
  expect(raise()).toMatchObject({ isNew: true, alert: { status: "TRIGGERED" } });
});

test("five messages a quarter of an hour, and the next window begins with the next message", () => {
  const sent = () => engine.checkRateLimit("PLATFORM", "Till", "EMAIL");
  expect(Array.from({ length: 6 }, sent)).toEqual([true, true, true, true, true, false]);
  now += 15 * 60_000 + 1;
  expect(sent()).toBe(true);
});

test.each([
  ["http://hooks.example.com/x", "secure HTTPS"],
  ["https://10.0.0.8/x", "forbidden"],
  ["https://192.168.1.4/x", "forbidden"],
  ["https://169.254.169.254/x", "forbidden"],
])("the webhook %s is refused: %s", (webhookUrl, reason) => {
  const input = { tenantId: "PLATFORM", channel: "WEBHOOK" as const, isConfigured: true, webhookUrl };
  expect(engine.updateChannelConfig(input, lead)).toMatchObject({ error: expect.stringContaining(reason) });
});

test("nobody reads a webhook's whole address again, and who may not see the channels gets none", () => {
  const webhookUrl = "https://hooks.example.com/services/room/verysecrettoken";
  engine.updateChannelConfig({ tenantId: "PLATFORM", channel: "WEBHOOK", isConfigured: true, webhookUrl }, lead);
  const seen = JSON.stringify([engine.getChannelConfigs(lead), engine.getAuditTrail(lead)]);
  expect(seen).toContain("••••••••");
  expect(seen).not.toContain("verysecret");
  expect(engine.getChannelConfigs({ ...lead, role: "AUDITOR", permissions: [] })).toEqual([]);
});
