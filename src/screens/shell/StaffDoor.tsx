/** The staff's sign-in at an address of its own; from there only the owner gets back to the owner's screens. */
import { useState } from "react";
import { lazyLayer } from "../../ui/kit/layers/lazyPart.tsx";
import { navigateToPath } from "../../ui/page/paths.ts";
import { isOwnerLocked, isOwnerSession } from "../../utils/apiBase.ts";
import { Page } from "./Page.tsx";

const OwnerCheck = lazyLayer(() => import("./OwnerCheck.tsx"));

const openApp = () => navigateToPath("/app");
const openWebsite = () => navigateToPath("/");

export function StaffDoor() {
  const [isAsking, setAsking] = useState(false);
  // A staff member's session lies over the owner's: without the check the way back would end on the member's screens.
  const backToAdmin = () => (isOwnerLocked() ? setAsking(true) : openApp());
  return (
    <>
      <Page
        id="staff-login"
        props={{
          onAuthenticated: openApp,
          onBackToWebsite: openWebsite,
          ...(isOwnerSession() && { onBackToAdmin: backToAdmin }),
        }}
      />
      {isAsking && <OwnerCheck onCancel={() => setAsking(false)} onPassed={openApp} />}
    </>
  );
}
