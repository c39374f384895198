/** The shop's page. What the shop has stored is read while the code of its first screen is still on its way. */
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { openDocuments } from "../../utils/documents/index.ts";
import { AppRoot, prepareScreen } from "./AppRoot.tsx";

export async function openShop(root: HTMLElement): Promise<void> {
  await Promise.all([openDocuments(), prepareScreen(location.pathname)]);
  createRoot(root).render(
    <StrictMode>
      <AppRoot />
    </StrictMode>,
  );
}
