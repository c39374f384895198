/*
 * Mounts a screen into one shared element, takes the time until it is painted and unmounts it
 * again, so that calls made one after another each start from an empty place.
 */
import type { ReactNode } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { KitProvider } from "../../../src/ui/page/KitProvider.tsx";

const place = document.createElement("div");
document.body.append(place);

/** Milliseconds until a screen is painted. */
export async function timeOpening(screen: ReactNode): Promise<number> {
  const root = createRoot(place);
  const start = performance.now();
  flushSync(() => root.render(<KitProvider>{screen}</KitProvider>));
  // The frame's callback runs before the paint, the task it queues normally after it.
  await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)));
  const time = performance.now() - start;
  root.unmount();
  return time;
}
