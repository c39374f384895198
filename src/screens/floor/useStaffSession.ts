import { useStore } from "../../ui/useStore.ts";
import { AUTH_SESSION_UPDATED_EVENT, STAFF_SESSION_UPDATED_EVENT } from "../../utils/apiBase.ts";
import { type ActiveStaffSession, getActiveSession } from "../../utils/counterStaffEngineSession.ts";

const events = [AUTH_SESSION_UPDATED_EVENT, STAFF_SESSION_UPDATED_EVENT];

/** Who works here now, and what they may do. */
export const useStaffSession = (): ActiveStaffSession => useStore(getActiveSession, events);
