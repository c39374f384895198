/** The shop's page. What the shop has stored is read while the code of its first screen is still on its way. */
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { awaitInstallOffer } from "../../ui/page/usePwaInstallPrompt.ts";
import { openDocuments } from "../../utils/documents/index.ts";
import { AppRoot, prepareScreen } from "./AppRoot.tsx";

/** Before the page's own notice, which blames the internet. */
const longestOpeningMs = 8000;
const booksAreLate =
  "Books khulne mein der lag rahi hai. Dukaan ki doosri windows aur print dialog band karein; phir bhi na khulein to browser dobara start karein.";

export async function openShop(root: HTMLElement): Promise<void> {
  awaitInstallOffer();
  const notice = root.querySelector(".late");
  const late = setTimeout(() => notice?.replaceChildren(booksAreLate), longestOpeningMs);
  await Promise.all([openDocuments().finally(() => clearTimeout(late)), prepareScreen(location.pathname)]);
  createRoot(root).render(
    <StrictMode>
      <AppRoot />
    </StrictMode>,
  );
}
