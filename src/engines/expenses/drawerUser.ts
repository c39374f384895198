import type { ExpenseDraft } from "./types.ts";

/** Vouchers of the drawer carry this id: their money stands among the drawer's expenses already. */
export const drawerUser = "usr_owner";

/** Whether a voucher is a second paper for money that stands there. Older ones only carry the id. */
export const isOfDrawer = ({ drawerEntryId, createdByUserId }: ExpenseDraft): boolean =>
  !!drawerEntryId || createdByUserId === drawerUser;
