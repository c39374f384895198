/** The page begins here; each part of it is fetched only when its address asks for it. */
import "./ui/styles.css";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";

async function showPage(root: HTMLElement): Promise<void> {
  if (import.meta.env.DEV && location.pathname === "/kit") {
    const { KitPage } = await import("./screens/kit/KitPage.tsx");
    createRoot(root).render(
      <StrictMode>
        <KitPage />
      </StrictMode>,
    );
  }
}

const root = document.getElementById("root");
if (root) void showPage(root);
