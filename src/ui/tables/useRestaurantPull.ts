/** One timer a window that fetches what other devices of a restaurant have booked, however many screens ask for it. */
import { useEffect } from "react";

const restaurantPullMs = 5_000;

const askers = new Map<string, number>();
const timers = new Map<string, ReturnType<typeof setInterval>>();

/** Fetches at once and then every 5 seconds, until every asker has stopped. */
export function keepPullingRestaurant(businessId: string): () => void {
  askers.set(businessId, (askers.get(businessId) ?? 0) + 1);
  if (!timers.has(businessId)) {
    const pull = () => void pullRestaurant(businessId);
    pull();
    timers.set(businessId, setInterval(pull, restaurantPullMs));
  }
  let isStopped = false;
  return () => {
    if (isStopped) return;
    isStopped = true;
    const left = (askers.get(businessId) ?? 1) - 1;
    askers.set(businessId, left);
    if (left > 0) return;
    clearInterval(timers.get(businessId));
    timers.delete(businessId);
    askers.delete(businessId);
  };
}

/** Never fails: without a network the next pull brings everything. */
export async function pullRestaurant(businessId: string): Promise<void> {
  try {
    const { RestaurantOmniEngine } = await import("../../utils/restaurantOmniEngine/index.ts");
    await RestaurantOmniEngine.followServer(businessId);
  } catch (error) {
    console.warn("[SHELL] The restaurant's books could not be fetched.", error);
  }
}

export function useRestaurantPull(businessId: string | undefined): void {
  useEffect(() => (businessId ? keepPullingRestaurant(businessId) : undefined), [businessId]);
}
