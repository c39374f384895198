/**
 * What this device keeps of partner restaurants. Each document holds the records of all businesses together, so it is
 * read under no business id, and every operation looks at whose record it touches.
 */
import { raiseEvent } from "../../shared/events.ts";
import { defineRecordList } from "../../utils/books/recordList.ts";
import { type Book, defineBook } from "../../utils/documents/index.ts";
import type {
  RestaurantAuditEvent,
  RestaurantDocument,
  RestaurantPartnerProfile,
  RestaurantPartnerUser,
} from "./types.ts";

export const RESTAURANT_PROFILES_KEY = "tolvenu_restaurant_profiles_v1";
export const RESTAURANT_USERS_KEY = "tolvenu_restaurant_users_v1";
export const RESTAURANT_DOCUMENTS_KEY = "tolvenu_restaurant_documents_v1";
export const RESTAURANT_AUDIT_KEY = "tolvenu_restaurant_audit_v1";

/** Raised after every change of an outlet, its papers, its accounts or who is signed in. */
export const PARTNER_UPDATED_EVENT = "tolvenu:partner-updated";

/** Under which "business" the documents of all businesses are read and changed. */
export const allBusinesses = "";

/** What becomes of every book that holds all businesses: the partners', their menus and their orders. */
export const sharedFate = {
  backup: { staysHere: "One document for all shops of this device: a shop's backup takes its own outlets out of it." },
  reset: "never",
} as const;
const updatedEvent = PARTNER_UPDATED_EVENT;

export type Profiles = Readonly<Record<string, RestaurantPartnerProfile>>;

export const profiles: Book<Profiles> = defineBook<Profiles>({
  keyOf: () => RESTAURANT_PROFILES_KEY,
  isKey: (key) => key === RESTAURANT_PROFILES_KEY,
  blank: () => ({}),
  ...sharedFate,
});
profiles.subscribe(() => raiseEvent(updatedEvent));

export const users = defineRecordList<RestaurantPartnerUser>({
  prefix: RESTAURANT_USERS_KEY,
  updatedEvent,
  ...sharedFate,
});
export const papers = defineRecordList<RestaurantDocument>({
  prefix: RESTAURANT_DOCUMENTS_KEY,
  updatedEvent,
  ...sharedFate,
});
/** Newest first. */
export const trail = defineRecordList<RestaurantAuditEvent>({
  prefix: RESTAURANT_AUDIT_KEY,
  updatedEvent,
  ...sharedFate,
});
