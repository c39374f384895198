import { useRef } from "react";
import { useAdminToken } from "./adminRequest.ts";
import { MasterSuperAdminPortal } from "./MasterSuperAdminPortal.tsx";
import { SuperAdminUnlockScreen } from "./signIn/SuperAdminUnlockScreen.tsx";

interface ConsoleDoorProps {
  cancelLabel: string;
  onCancel(): void;
  onBackToApp(): void;
}

/** The console behind its sign-in. After twelve hours the door closes; what was being typed is still there behind it. */
export function ConsoleDoor({ cancelLabel, onCancel, onBackToApp }: ConsoleDoorProps) {
  const isOpen = useAdminToken() !== "";
  const wasOpen = useRef(isOpen);
  if (isOpen) wasOpen.current = true;
  return (
    <>
      {!isOpen && <SuperAdminUnlockScreen cancelLabel={cancelLabel} onCancel={onCancel} />}
      {wasOpen.current && (
        <div hidden={!isOpen}>
          <MasterSuperAdminPortal onBackToApp={onBackToApp} />
        </div>
      )}
    </>
  );
}
