/**
 * The only door to the platform's operations engines. Each builds on those above it, and they are loaded in this order.
 * Consoles and suites fetch it; nothing that a counter's start loads may import it.
 */

export * from "./alerting/index.ts";
export * from "./controlCenter/index.ts";
export * from "./dataGovernance/index.ts";
export * from "./governance/index.ts";
export * from "./jobs/index.ts";
export * from "./observability/index.ts";
export * from "./resilience/index.ts";
export * from "./security/index.ts";
