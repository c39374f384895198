/**
 * Gives both ends of a request the same channel name.
 */
export const requestChannel = "quenvo-request";
