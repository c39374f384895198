/** Who runs a restaurant may do everything there; its staff what the area's own list allows. */
const runTheRestaurant = new Set(["SUPER_ADMIN", "ADMIN", "RESTAURANT_OWNER", "RESTAURANT_MANAGER"]);

export const hasOutletRight = <Right extends string>(
  role: string | undefined,
  right: Right,
  ofStaff: ReadonlySet<Right>,
): boolean => runTheRestaurant.has(role ?? "") || (role === "RESTAURANT_STAFF" && ofStaff.has(right));
