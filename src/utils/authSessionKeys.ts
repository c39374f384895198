/** Where this till keeps who is signed in. Apart, because the page's first lines of code look there, too. */
export const AUTH_SESSION_CACHE_KEY = "zr_auth_session_cache_v1";
export const STAFF_SESSION_STORAGE_KEY = "qnw_staff_session";
/** The staff member who worked last; while it stands, nobody becomes the owner without being asked. */
export const OWNER_LOCK_KEY = "qnw_owner_lock_v1";
