/** The shop's page. What the shop has stored is read while the code of its first screen is still on its way. */
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { awaitInstallOffer } from "../../ui/page/usePwaInstallPrompt.ts";
import { beginningThere } from "../../utils/documents/index.ts";
import { AppRoot, canOpenEarly, prepareScreen } from "./AppRoot.tsx";
import { openBooks } from "./openBooks.ts";

/**
 * The rupee and the lights of stock and tables come with the styles. Taken up only when the first of them is shown, they
 * would have the whole page measured again, just when the first bill opens.
 */
const takeUpSigns = () => void document.fonts.load('1em "Plus Jakarta Sans"', "₹🟢").catch(() => undefined);

/** Before the page's own notice, which blames the internet. */
const longestOpeningMs = 8000;
const booksAreLate =
  "Books khulne mein der lag rahi hai. Dukaan ki doosri windows aur print dialog band karein; phir bhi na khulein to browser dobara start karein.";

export async function openShop(root: HTMLElement): Promise<void> {
  awaitInstallOffer();
  const notice = root.querySelector(".late");
  const late = setTimeout(() => notice?.replaceChildren(booksAreLate), longestOpeningMs);
  const areOpen = openBooks().finally(() => clearTimeout(late));
  // A bill can be begun while the bills of years are still being read, if the first screen can wait for them as well.
  const isReady = beginningThere.then(() => canOpenEarly(location.pathname)).catch(() => false);
  const mayBegin = isReady.then((isEarly) => (isEarly ? undefined : areOpen));
  await Promise.all([Promise.race([areOpen, mayBegin]), prepareScreen(location.pathname).then(takeUpSigns)]);
  createRoot(root).render(
    <StrictMode>
      <AppRoot />
    </StrictMode>,
  );
}
