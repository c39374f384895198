/** Forms that reach the platform from outside: shops' feedback, and enquiries from the website and from adverts. */
import { picture } from "../http/body.ts";
import { type Route, routesOf } from "../http/route.ts";
import { listOwnFeedback, sendFeedback } from "../platform/feedback.ts";
import { answerMetaHandshake, takeEnquiry, takeMetaLeads } from "../platform/leads.ts";

const route = routesOf("/api", "public");

export const publicFormRoutes: Route[] = [
  // A screenshot comes along.
  { ...route("POST /feedback", "FEEDBACK_CREATE_FAILED", sendFeedback), largestBody: picture / 4 },
  route("GET /feedback/my", "FEEDBACK_LIST_FAILED", listOwnFeedback),
  route("POST /public/leads", "PUBLIC_LEAD_FAILED", takeEnquiry),
  route("GET /webhooks/meta-leads", "SERVER_ERROR", answerMetaHandshake),
  route("POST /webhooks/meta-leads", "META_WEBHOOK_FAILED", takeMetaLeads),
];
