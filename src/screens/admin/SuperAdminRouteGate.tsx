/** The console at an address of its own, `/super-admin` or `/admin`. */
import { navigateToPath } from "../../ui/page/paths.ts";
import { ConsoleDoor } from "./ConsoleDoor.tsx";

export default function SuperAdminRouteGate() {
  return (
    <ConsoleDoor
      cancelLabel="Back to Home"
      onCancel={() => navigateToPath("/")}
      onBackToApp={() => navigateToPath("/app")}
    />
  );
}
