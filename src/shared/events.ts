/** Tells this window's open screens that something changed; in the server nobody listens. */
export function raiseEvent(name: string, detail?: unknown): void {
  if (typeof window !== "undefined") window.dispatchEvent(new CustomEvent(name, { detail }));
}
