import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { offlinePage } from "./scripts/offlinePlugin.ts";

const guestScreens = /src[\\/]screens[\\/]guest[\\/](?!requests|keptOrder)/;

/** The merchant page. Screens are fetched when first opened; `dist/` is what server and desktop shell serve. */
export default defineConfig({
  plugins: [react(), offlinePage()],
  build: {
    target: "es2022",
    outDir: "dist",
    // The server's own bundle may lie beside the page.
    emptyOutDir: false,
    assetsInlineLimit: 2048,
    chunkSizeWarningLimit: 700,
    rolldownOptions: {
      output: {
        // A slow line should be asked for few files: one for React, which changes rarely and stays cached, one for the
        // light widgets of a table's menu, which the counter uses too, one for what every page of the shop needs, and
        // one for the merchant's shell.
        codeSplitting: {
          groups: [
            { name: "react", test: /node_modules[\\/](react|react-dom|scheduler)[\\/]/, priority: 4 },
            { name: "menu", test: guestScreens, priority: 4, includeDependenciesRecursively: false },
            { name: "light", test: /src[\\/](main\.tsx|screens[\\/]guest[\\/])/, priority: 3 },
            { name: "page", test: /src[\\/]screens[\\/]shell[\\/]openShop\.tsx/, priority: 2 },
            { name: "shell", test: /src[\\/]screens[\\/]shell[\\/](Routes|MerchantGate)\.tsx/, priority: 1 },
          ],
        },
      },
    },
  },
});
