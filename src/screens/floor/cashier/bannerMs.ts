/** How long the cashier's messages stay. */
export const bannerMs = 3200;
