/** Forms that reach the platform from outside: shops' feedback, and enquiries from the website and from adverts. */
import { picture } from "../http/body.ts";
import type { Route } from "../http/route.ts";
import { listOwnFeedback, sendFeedback } from "../platform/feedback.ts";
import { answerMetaHandshake, takeEnquiry, takeMetaLeads } from "../platform/leads.ts";

const metaLeads = "/api/webhooks/meta-leads";

export const publicFormRoutes: Route[] = [
  {
    method: "POST",
    path: "/api/feedback",
    guard: "public",
    // A screenshot comes along.
    largestBody: picture / 4,
    failureCode: "FEEDBACK_CREATE_FAILED",
    handle: sendFeedback,
  },
  {
    method: "GET",
    path: "/api/feedback/my",
    guard: "public",
    failureCode: "FEEDBACK_LIST_FAILED",
    handle: listOwnFeedback,
  },
  {
    method: "POST",
    path: "/api/public/leads",
    guard: "public",
    failureCode: "PUBLIC_LEAD_FAILED",
    handle: takeEnquiry,
  },
  { method: "GET", path: metaLeads, guard: "public", handle: answerMetaHandshake },
  { method: "POST", path: metaLeads, guard: "public", failureCode: "META_WEBHOOK_FAILED", handle: takeMetaLeads },
];
