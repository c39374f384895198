/** Vouchers of the drawer carry this id: their money stands among the drawer's expenses already. */
export const drawerUser = "usr_owner";
