/*
 * Feeds sample texts through the redaction and compares both the text and the flag, which must be
 * true exactly when something was replaced.
 */
import { expect, test } from "vitest";
import { redactIntegrationSecrets } from "./redact.ts";

/**
 * 22 characters, enough for the patterns that ask for at least 20.
 */
const signs = "0123456789abcdefghijkl";

// Lower-case "bearer" is found but gets the general replacement, since beginnings are compared
// with their case. "short12" has 7 characters, one too few.
test.each([
  [`Called with Bearer ${signs} today`, "Called with Bearer [REDACTED_TOKEN] today"],
  [`bearer ${signs}`, "[REDACTED_CREDENTIAL]"],
  [`whsec_${signs}, test_secret_${signs}`, "whsec_[REDACTED_SECRET], test_secret_[REDACTED_SECRET]"],
  [`sk_live_${signs}; ghp_${signs}`, "[REDACTED_API_KEY]; [REDACTED_CREDENTIAL]"],
  [`AIzaSy${signs}`, "AIzaSy[REDACTED_KEY]"],
  [`ya29.${signs} and 1//${signs}`, "[REDACTED_OAUTH_TOKEN] and [REDACTED_OAUTH_TOKEN]"],
  [`{"client_secret": "abc", "name": "Asha"}`, `{"[REDACTED_CREDENTIAL], "name": "Asha"}`],
  ["password: hunter2", "[REDACTED_CREDENTIAL]"],
  ["Bearer short12, and nothing else", "Bearer short12, and nothing else"],
])("%s", (text, redactedText) =>
  expect(redactIntegrationSecrets(text)).toEqual({ redactedText, hasRedacted: redactedText !== text }),
);
