import { AUTH_SESSION_UPDATED_EVENT, STAFF_SESSION_UPDATED_EVENT } from "../../utils/apiBase.ts";
import { type ActiveStaffSession, getActiveSession } from "../../utils/counterStaffEngine/session.ts";
import { useStore } from "../kit/hooks/useStore.ts";

const events = [AUTH_SESSION_UPDATED_EVENT, STAFF_SESSION_UPDATED_EVENT];

/** What the signed-in person may see and do here. */
export const useStaffSession = (): ActiveStaffSession => useStore(getActiveSession, events);
