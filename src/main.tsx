/** The page begins here, and is one of three: a table's menu for its guests, the website for strangers, or the shop's page. */
import "./shared/olderBrowsers.ts";
import "./ui/page/styles.css";
import { showFirstFigures } from "./screens/dashboard/firstFigures.ts";
import { keptOrder } from "./screens/guest/keptOrder.ts";
import { askForMenu, type TableAddress } from "./screens/guest/requests.ts";
import { showFirstWords } from "./screens/website/firstWords.ts";
import { storedOrSystemTheme } from "./ui/page/firstTheme.ts";
import {
  asksForDeveloperMode,
  isLegalRegistryPath,
  isMerchantAppPath,
  isWebsitePath,
  parseQrOrderPath,
} from "./ui/page/paths.ts";
import { isDesktopAppEnvironment } from "./utils/apiAddress.ts";
import { readAhead } from "./utils/documents/indexedStore.ts";

// Guests and other tills choose names. To one that is "__proto__" every table of words would answer an object, and no
// screen can draw that.
Reflect.deleteProperty(Object.prototype, "__proto__");

const root = document.getElementById("root");
const isDeveloper = asksForDeveloperMode(location);
// Counters that were installed before the website had this address still begin here.
if (location.pathname === "/" && window.matchMedia?.("(display-mode: standalone)").matches) {
  history.replaceState(null, "", "/app");
}
const table = isDeveloper ? null : parseQrOrderPath(location.pathname);
const isKit = import.meta.env.DEV && location.pathname === "/kit";
const isWebsite = !isDeveloper && !isKit && !isDesktopAppEnvironment() && isWebsitePath(location.pathname);
if (root && table) void showMenu(root, table);
else if (root && isWebsite) void showWebsite(root);
else if (root) showShop(root).catch((error: unknown) => sayTooOld(root, error));

/** Code that did not come is the line's fault, which the page's own notice names. All else that stops here is the browser's. */
function sayTooOld(root: HTMLElement, error: unknown): void {
  console.error(error);
  if (/import/i.test(String(error))) return;
  root.style.cssText = "padding: 40vh 16px 0; font: 600 16px/24px system-ui; text-align: center";
  root.textContent =
    "Yeh browser is page ke liye purana lagta hai. Browser update karein, ya naye Chrome ya doosre phone mein kholein.";
}

/** The sign-in belongs to the shop's page, which is fetched when somebody asks for it. */
async function showWebsite(root: HTMLElement): Promise<void> {
  document.documentElement.classList.add(storedOrSystemTheme());
  if (!isLegalRegistryPath(location.pathname)) {
    showFirstWords(root);
    // Asked for together: on a slow line the asking takes as long as the answer.
    void import("./screens/website/landing/MerchantLandingPage.tsx").catch(() => undefined);
  }
  const { openWebsite } = await import("./screens/website/openWebsite.tsx");
  await openWebsite(root, async () => (await import("./screens/shell/signInOverWebsite.tsx")).fetchSignIn());
}

async function showShop(root: HTMLElement): Promise<void> {
  if (import.meta.env.DEV && isKit) {
    const [{ createRoot }, { KitPage }] = await Promise.all([
      import("react-dom/client"),
      import("./screens/kit/KitPage.tsx"),
    ]);
    return createRoot(root).render(<KitPage />);
  }
  if (isMerchantAppPath(location.pathname) && !location.search && !location.hash) {
    void showFirstFigures(root).catch(() => undefined);
  }
  // Years of books take longest: they are read while the code that shows them is still on its way.
  readAhead();
  // Asked for together: on a slow line the asking takes as long as the answer.
  void import("./screens/shell/Routes.tsx").catch(() => undefined);
  const { openShop } = await import("./screens/shell/openShop.tsx");
  await openShop(root);
}

/** A guest may have a slow line: the menu is asked for while the code that shows it is still on its way. */
async function showMenu(root: HTMLElement, table: TableAddress): Promise<void> {
  document.documentElement.classList.toggle("dark", !!window.matchMedia?.("(prefers-color-scheme: dark)").matches);
  // In the phone's own font, whose letters need no loading.
  root.style.cssText = "padding: 40vh 16px 0; font: 600 16px/24px system-ui; text-align: center";
  root.textContent = "Loading Live Table Menu...";
  const answer = askForMenu(table, keptOrder(table)?.sessionId);
  try {
    const { openTableMenu } = await import("./screens/guest/openTableMenu.tsx");
    root.style.cssText = "";
    openTableMenu(root, table, answer);
  } catch {
    root.textContent = "The menu could not be loaded. Internet check karke page dobara kholein.";
  }
}
