/** What every request passes before it meets a route, in this order. */
import compression from "compression";
import type { Express, RequestHandler } from "express";
import { SecurityHardeningEngine } from "../../utils/securityHardeningEngine.ts";
import { settings } from "../settings.ts";
import { limitRate } from "./rateLimit.ts";

export function mountChain(app: Express): void {
  app.disable("x-powered-by");
  app.use(answerOrigin);
  app.use(setSecurityHeaders);
  app.use(compression());
  app.use("/api", limitRate);
}

const allowedMethods = "GET, POST, PUT, PATCH, DELETE, OPTIONS";
const allowedHeaders =
  "Content-Type, Authorization, x-tenant-id, x-admin-pin, x-admin-secret, x-admin-token, x-deploy-secret, " +
  "x-admin-deploy-secret, x-device-key, x-filename, x-asset-name";

/** The desktop shell's page comes from a loopback port of its own. Other origins are served, but not to their scripts. */
const answerOrigin: RequestHandler = (request, response, next) => {
  const origin = request.get("origin");
  if (origin && (/^https?:\/\/(127\.0\.0\.1|localhost)(:\d+)?$/i.test(origin) || origin === settings.webOrigin)) {
    response.set({
      "Access-Control-Allow-Origin": origin,
      Vary: "Origin",
      "Access-Control-Allow-Credentials": "true",
      "Access-Control-Allow-Methods": allowedMethods,
      "Access-Control-Allow-Headers": allowedHeaders,
    });
  }
  if (request.method === "OPTIONS") response.status(204).end();
  else next();
};

const setSecurityHeaders: RequestHandler = (_request, response, next) => {
  response.set(SecurityHardeningEngine.getSecurityHeaders());
  next();
};
