/** What the operator works with in the console: shops, their feedback, enquiries and notices. */
import { type Route, routesOf } from "../http/route.ts";
import { answerFeedback, listFeedback } from "../platform/feedback.ts";
import { changeLead, listLeads } from "../platform/leadList.ts";
import { listNotices, sendNotice } from "../platform/notices.ts";
import { editShop } from "../platform/shops/edit.ts";
import { listShops } from "../platform/shops/list.ts";
import { deleteForGood, listBin, moveToBin, restoreFromBin } from "../platform/shops/recycleBin.ts";

const route = routesOf("/api/admin", "platform");

export const platformConsoleRoutes: Route[] = [
  route("GET /trial-leads", "ADMIN_LEADS_FAILED", listShops),
  route("PATCH /trial-leads/:tenantId", "UPDATE_SHOP_FAILED", editShop),
  route("POST /trial-leads/:tenantId/soft-delete", "SOFT_DELETE_FAILED", moveToBin),
  route("GET /recycle-bin", "RECYCLE_BIN_LIST_FAILED", listBin),
  route("POST /recycle-bin/:tenantId/restore", "RESTORE_FAILED", restoreFromBin),
  route("DELETE /recycle-bin/:tenantId/permanent", "PERMANENT_DELETE_FAILED", deleteForGood),

  route("GET /feedback", "ADMIN_FEEDBACK_LIST_FAILED", listFeedback),
  route("PATCH /feedback/:id", "ADMIN_FEEDBACK_UPDATE_FAILED", answerFeedback),

  route("GET /crm/leads", "CRM_LEADS_FETCH_FAILED", listLeads),
  route("PATCH /crm/leads/:id", "CRM_LEAD_UPDATE_FAILED", changeLead),
  route("GET /crm/messages", "CRM_MESSAGES_FETCH_FAILED", listNotices),
  route("POST /crm/messages", "CRM_MESSAGE_SEND_FAILED", sendNotice),
];
