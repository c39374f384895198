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
        // React changes rarely, so a returning counter keeps it from its cache when the shop's code is new.
        codeSplitting: { groups: [{ name: "react", test: /node_modules[\\/](react|react-dom|scheduler)[\\/]/ }] },
      },
    },
  },
});
