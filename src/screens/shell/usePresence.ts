import { useEffect } from "react";

const everyMs = 15_000;

/** Tells the owner's activity monitor which screen this person is on, and hears when his rights have changed. */
export function usePresence(businessId: string, view: string, token: string | undefined, onChange?: () => void): void {
  useEffect(() => {
    if (!token || !businessId) return;
    const tell = async () => {
      try {
        const { StaffActivityEngine } = await import("../../utils/staffActivityEngine.ts");
        if (!(await StaffActivityEngine.sendPresenceHeartbeat(businessId, view))) onChange?.();
      } catch {
        // The next heartbeat tells it.
      }
    };
    void tell();
    const timer = setInterval(() => void tell(), everyMs);
    return () => clearInterval(timer);
  }, [businessId, view, token, onChange]);
}
