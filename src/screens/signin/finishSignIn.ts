/** The common end of every sign-in: store the session, prepare the shop's books, and note who came in. */
import { sendBeforeArrivalOf } from "../../ui/page/signOut.ts";
import {
  type AuthSession,
  clearStaffSession,
  getStoredStaffSession,
  isOwnerSession,
  storeAuthSession,
  storeStaffSession,
} from "../../utils/apiBase.ts";
import { openBlankBooks } from "./openBlankBooks.ts";

interface Arrival {
  session: AuthSession;
  /** Stands in the activity log beside the entry, such as "Owner Password Login". */
  label: string;
  isStaffSignIn?: boolean;
}

export async function finishSignIn({ session, label, isStaffSignIn = false }: Arrival): Promise<void> {
  const shopId = session.tenant.id;
  if (session.isNewUser && shopId && !isStaffSignIn) await openBlankBooks(shopId);
  await sendBeforeArrivalOf(session);

  const above = getStoredStaffSession();
  const isStaffRole = session.user.role.toUpperCase().startsWith("STAFF_");
  if (isStaffSignIn || isStaffRole || above?.user.id === session.user.id) storeStaffSession(session);
  else {
    storeAuthSession(session);
    // Whoever has just given the owner's password works as the owner, and not behind the session that lay over it.
    if (above) clearStaffSession();
  }

  startShopDay(session, `${session.user.fullName} signed in`, label);
}

/** A member's arrival at the staff portal. A co-admin on a device without an owner takes the owner's place. */
export async function finishPortalSignIn(session: AuthSession, label: string): Promise<void> {
  await sendBeforeArrivalOf(session);
  if (session.user.role.toUpperCase() === "CO_ADMIN" && !isOwnerSession()) {
    clearStaffSession();
    storeAuthSession(session);
  } else {
    storeStaffSession(session);
  }
  startShopDay(session, `${session.user.fullName} signed in via /staff-login`, label);
}

/** Goes on behind the screen that opens now; neither a slow network nor a failure holds anybody up. */
function startShopDay({ isNewUser, tenant, user }: AuthSession, summary: string, label: string): void {
  if (!tenant.id) return;
  if (!isNewUser) {
    import("../../utils/restaurantOmniEngine/index.ts")
      .then(({ RestaurantOmniEngine }) => RestaurantOmniEngine.pullFromServer(tenant.id))
      .catch(() => undefined);
  }
  import("../../utils/staffActivityEngine.ts")
    .then(({ StaffActivityEngine }) =>
      StaffActivityEngine.logAction({
        businessId: tenant.id,
        actionType: "LOGIN",
        tableOrRef: label,
        actionSummary: `${summary} (${user.staffTitle || user.role})`,
      }),
    )
    .catch(() => undefined);
}
