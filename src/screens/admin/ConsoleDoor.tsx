import { Modal } from "@mantine/core";
import { useRef } from "react";
import { useLayer } from "../../ui/kit/hooks/useLayer.ts";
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
  const signIn = <SuperAdminUnlockScreen cancelLabel={cancelLabel} onCancel={onCancel} />;
  if (!wasOpen.current) return signIn;
  return (
    <>
      <div hidden={!isOpen}>
        <MasterSuperAdminPortal onBackToApp={onBackToApp} />
      </div>
      {!isOpen && <OverEverything>{signIn}</OverEverything>}
    </>
  );
}

/** A form that was open when the door closed lies over the page, so the sign-in has to lie over the form. */
function OverEverything({ children }: { children: React.ReactNode }) {
  useLayer(true);
  return (
    <Modal.Root
      opened
      fullScreen
      padding={0}
      closeOnEscape={false}
      closeOnClickOutside={false}
      transitionProps={{ duration: 0 }}
      onClose={() => undefined}
    >
      <Modal.Content aria-label="Sign in again" radius={0}>
        {children}
      </Modal.Content>
    </Modal.Root>
  );
}
