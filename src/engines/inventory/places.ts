/**
 * The shop's own store goes by two names: the inventory's first location and the main branch. A movement keeps the name
 * that it was given; what lies there is one heap.
 */
export const placeOf = (businessId: string, locationId: string): string =>
  locationId === `br_main_${businessId}` ? `loc_main_${businessId}` : locationId;

/** Whether it is another branch, whose goods nobody finds on the shop's own shelf. */
export const isOtherBranch = (businessId: string, locationId: string): boolean =>
  locationId.startsWith("br_") && locationId !== `br_main_${businessId}`;
