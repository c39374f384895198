/** The guests' page in its own right, without the stores, widgets and routes of the shop's own people. */
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { AppErrorBoundary } from "../../ui/page/AppErrorBoundary.tsx";
import { wearPlatformColours } from "../../ui/page/platformColours.ts";
import type { Answer, PublicTableMenu, TableAddress } from "./requests.ts";
import { TableDesk } from "./TableDesk.ts";
import { TableMenu } from "./TableMenu.tsx";

export function openTableMenu(
  root: HTMLElement,
  table: TableAddress,
  firstAnswer: Promise<Answer<PublicTableMenu>>,
): void {
  // The menu comes first, then the platform's colours.
  void firstAnswer.then(wearPlatformColours);
  const desk = new TableDesk(table, firstAnswer);
  createRoot(root).render(
    <StrictMode>
      <AppErrorBoundary contextLabel="Table QR Self-Ordering Menu">
        <TableMenu desk={desk} />
      </AppErrorBoundary>
    </StrictMode>,
  );
}
