/** The page begins here. What the shop has stored is read while the code of its first screen is still on its way. */
import "./ui/styles.css";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { AppRoot, prepareScreen } from "./screens/shell/AppRoot.tsx";
import { openDocuments } from "./utils/documents/index.ts";

async function showPage(root: HTMLElement): Promise<void> {
  if (import.meta.env.DEV && location.pathname === "/kit") {
    const { KitPage } = await import("./screens/kit/KitPage.tsx");
    return createRoot(root).render(<KitPage />);
  }
  await Promise.all([openDocuments(), prepareScreen(location.pathname)]);
  createRoot(root).render(
    <StrictMode>
      <AppRoot />
    </StrictMode>,
  );
}

const root = document.getElementById("root");
if (root) void showPage(root);
