import { type ReactNode, useCallback, useState } from "react";
import { lazyLayer } from "../kit/layers/lazyPart.tsx";

const AdminPinDialog = lazyLayer(() => import("./AdminPinDialog.tsx"));

export interface GuardedAction {
  title: string;
  description?: string;
  confirmLabel?: string;
  /** Something is taken away. */
  danger?: boolean;
  /** Runs with the verified PIN, which an operation that checks again can take on. */
  action(pin: string): void;
}

/**
 * `const { request, gate } = usePinGate(businessId)`: put `gate` into the screen once, and call
 * `request({ title, action })` for whatever needs the admin PIN.
 */
export function usePinGate(
  businessId: string,
  onOpenSettingsPin?: () => void,
): { request(guarded: GuardedAction): void; gate: ReactNode } {
  const [guarded, setGuarded] = useState<GuardedAction>();
  const request = useCallback((next: GuardedAction) => setGuarded(next), []);
  const gate = guarded && (
    <AdminPinDialog
      key={guarded.title}
      businessId={businessId}
      actionTitle={guarded.title}
      actionDescription={guarded.description}
      confirmLabel={guarded.confirmLabel}
      danger={guarded.danger}
      onOpenSettingsPin={onOpenSettingsPin}
      onCancel={() => setGuarded(undefined)}
      onVerified={(pin) => {
        setGuarded(undefined);
        guarded.action(pin);
      }}
    />
  );
  return { request, gate };
}
