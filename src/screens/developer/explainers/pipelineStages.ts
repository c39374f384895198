/** What a request passes on the server, in its order. */
export interface PipelineStage {
  /**
   * Counts from 1 without a gap, because the Previous and Next buttons add or take one and then
   * look the stage up by this number. It is also the React key of the row.
   */
  step: number;
  layer: string;
  /**
   * Where the work is done: a path, the name of an engine or a product, as fits the stage. It is
   * shown as text and not as a link, so a moved file has to be corrected here by hand.
   */
  tech: string;
  purpose: string;
  /**
   * Drawn as a ticked list with each text as its key, so the checks of one stage must differ.
   */
  securityChecks: readonly string[];
  /**
   * What the caller meets when the stage refuses, with the status and code where there is one. The
   * first two stages name the browser, since there it is the browser that enforces the rule.
   */
  failureAction: string;
}

/**
 * The list order is the order of the rows, and the last step must equal the limit in the drawing.
 * The order carries meaning: the guard of stage 5 asks about the person whom stage 4 has found,
 * and the body is read in stage 6 only after both. By these texts a request with an unknown token
 * ends at stage 4 with 401, so its body is not read and no handler runs.
 */
export const pipelineStages: readonly PipelineStage[] = [
  {
    step: 1,
    layer: "Ingress & Origin",
    tech: "src/server/http/chain.ts",
    purpose: "Says which pages may read the API's answers. Programs without a browser are not concerned.",
    securityChecks: ["Only the own page and one named origin get answers", "Preflight calls end here"],
    failureAction: "The browser keeps the answer from the foreign page.",
  },
  {
    step: 2,
    layer: "Security Headers",
    tech: "SecurityHardeningEngine",
    purpose: "Tells browsers what the page may load and that nobody may frame it.",
    securityChecks: ["Content policy", "No framing", "No guessing of file types"],
    failureAction: "The browser refuses what the headers forbid.",
  },
  {
    step: 3,
    layer: "Rate Limit",
    tech: "src/server/http/rateLimit.ts",
    purpose:
      "Gives each signed-in device and each guest table a share of its own, since a shop's tills share one address.",
    securityChecks: ["120 requests a minute for each caller", "A ceiling for each address"],
    failureAction: "429 RATE_LIMIT_EXCEEDED, with the seconds to wait.",
  },
  {
    step: 4,
    layer: "Session",
    tech: "src/server/accounts/sessions.ts",
    purpose: "Finds the person behind the token. The database holds only the token's hash.",
    securityChecks: ["The token is known", "It has not ended"],
    failureAction: "401 UNAUTHENTICATED or SESSION_EXPIRED.",
  },
  {
    step: 5,
    layer: "Shop & Module Guard",
    tech: "src/server/http/admit.ts",
    purpose: "Asks for what the route names as its guard: membership, a module, a role or the platform's own people.",
    securityChecks: [
      "The person belongs to the shop",
      "The membership is not paused",
      "The guard's module or role is there",
    ],
    failureAction: "403, with the code of the reason, such as MODULE_ACCESS_DENIED.",
  },
  {
    step: 6,
    layer: "Input",
    tech: "src/server/http/body.ts",
    purpose: "Reads the body, now that somebody may send one, and only as much as the route needs.",
    securityChecks: ["Length", "Depth and number of parts", "One text for each query field"],
    failureAction: "413 PAYLOAD_TOO_LARGE or 400 INVALID_REQUEST.",
  },
  {
    step: 7,
    layer: "Handler & Service",
    tech: "src/server/routes",
    purpose: "Does the work for the shop that the guard has found, and answers with success or a refusal in words.",
    securityChecks: ["Values fit the rules", "Records of other shops are not found"],
    failureAction: "A refusal with a code and a sentence. What nobody expected is logged without secrets.",
  },
  {
    step: 8,
    layer: "Database",
    tech: "PostgreSQL, src/db/repositories",
    purpose: "Reads and changes rows whose key begins with the shop. Balances and stock change in one statement.",
    securityChecks: ["The shop is part of every key", "Values are parameters, never part of the statement"],
    failureAction: "The transaction is rolled back. Row-level security as a second lock is planned.",
  },
];
