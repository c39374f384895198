import react from "@vitejs/plugin-react";
import { defineConfig, type Plugin } from "vite";
import { hoverWithPointer } from "./scripts/hoverPlugin.ts";
import { offlinePage } from "./scripts/offlinePlugin.ts";

const guestScreens = /src[\\/]screens[\\/]guest[\\/]/;
/** What strangers open: not the dining site, nor the tables by which the shell finds both, or every counter would load them. */
const websiteScreens = /src[\\/]screens[\\/]website[\\/](?!dining|cookies|firstWords|(pages|views)\.ts)/;
const legalPages = /src[\\/]screens[\\/]website[\\/]legalPages/;

/** Every page draws with React: it is asked for with the first files, and not once they have been read. */
const reactAtOnce: Plugin = {
  name: "react-at-once",
  transformIndexHtml: {
    order: "post",
    handler: (_, { bundle = {} }) =>
      Object.values(bundle)
        .filter((file) => file.type === "chunk" && file.name === "react")
        .map(({ fileName }) => ({
          tag: "link",
          attrs: { rel: "modulepreload", crossorigin: true, href: `/${fileName}` },
          injectTo: "head",
        })),
  },
};

/** The merchant page. Screens are fetched when first opened; `dist/` is what server and desktop shell serve. */
export default defineConfig({
  plugins: [react(), reactAtOnce, offlinePage()],
  css: { postcss: { plugins: [hoverWithPointer] } },
  // A worker fetches its larger parts only when it needs them, as the page does.
  worker: { format: "es" },
  build: {
    target: "es2022",
    outDir: "dist",
    // The server's own bundle may lie beside the page.
    emptyOutDir: false,
    assetsInlineLimit: 2048,
    chunkSizeWarningLimit: 1100,
    rolldownOptions: {
      // Some engines are fetched late by one screen and needed at once by another; that is no news for who starts the shop.
      checks: { ineffectiveDynamicImport: false },
      output: {
        // A slow line should be asked for few files. `first` is small and finds out who is there; `menu` is a table's
        // menu for its guests and `light` the widgets it is made of, which the counter uses too; `site` and `front` are
        // the same for the website; `page` is what every page of the shop needs, `shell` the merchant's. React changes
        // rarely and stays cached.
        codeSplitting: {
          groups: [
            { name: "first", test: /src[\\/]main\.tsx/, priority: 5 },
            { name: "react", test: /node_modules[\\/](react|react-dom|scheduler)[\\/]/, priority: 4 },
            { name: "menu", test: guestScreens, priority: 4, includeDependenciesRecursively: false },
            { name: "light", test: guestScreens, priority: 3 },
            { name: "legal", test: legalPages, priority: 4.5, includeDependenciesRecursively: false },
            { name: "site", test: websiteScreens, priority: 4, includeDependenciesRecursively: false },
            { name: "front", test: websiteScreens, priority: 2.5 },
            { name: "page", test: /src[\\/]screens[\\/]shell[\\/]openShop\.tsx/, priority: 2 },
            { name: "shell", test: /src[\\/]screens[\\/]shell[\\/](Routes|MerchantGate)\.tsx/, priority: 1 },
            // A kirana's first view leaves the tables out. So does its first bill: what both print and ask for stands here.
            {
              name: "home",
              test: /src[\\/](screens[\\/]dashboard[\\/]shop[\\/]ShopDashboard|ui[\\/]kit[\\/]fields[\\/]MoneyField|utils[\\/](printing[\\/]shopCopy|restaurantOmniEngine[\\/]paidBy))\.tsx?/,
              priority: 0.5,
            },
            {
              name: "evening",
              test: /src[\\/]screens[\\/]dashboard[\\/]restaurant[\\/]RestaurantDashboard\.tsx/,
              priority: 0.4,
            },
            // The first bill, and what a counter opens after it.
            {
              name: "bill",
              test: /src[\\/]screens[\\/]pos[\\/](SalesPos|quick[\\/]QuickBillingPos)\.tsx/,
              priority: 0.3,
            },
            {
              name: "next",
              test: /src[\\/]screens[\\/](dashboard[\\/]DashboardLayers|shell[\\/](header[\\/]CommandPalette|sidebar[\\/]MenuDrawer))\.tsx/,
              priority: 0.2,
            },
            // What the dashboard fetches once it stands: each file more costs a slow processor ten milliseconds.
            {
              name: "account",
              test: /src[\\/](engines[\\/]account[\\/]index\.ts|screens[\\/]dashboard[\\/](JoinedNotice|shop[\\/]ShopSections)\.tsx)/,
              priority: 0.1,
            },
          ],
        },
      },
    },
  },
});
