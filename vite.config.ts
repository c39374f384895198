import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { offlinePage } from "./scripts/offlinePlugin.ts";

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
        // A counter on a slow line should ask for few files: one for React, which changes rarely and stays cached,
        // one for what every page needs, guests' menus included, and one for the merchant's shell.
        codeSplitting: {
          groups: [
            { name: "react", test: /node_modules[\\/](react|react-dom|scheduler)[\\/]/, priority: 3 },
            { name: "page", test: /src[\\/]screens[\\/]shell[\\/]AppRoot\.tsx/, priority: 2 },
            { name: "shell", test: /src[\\/]screens[\\/]shell[\\/](Routes|MerchantGate)\.tsx/, priority: 1 },
          ],
        },
      },
    },
  },
});
