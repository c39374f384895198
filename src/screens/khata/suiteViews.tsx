/** The suites of dues as views of their own. */
import type { ViewProps } from "../../ui/page/view.ts";
import Phase10aTester from "./suites/Phase10aTester.tsx";
import Phase10bTester from "./suites/Phase10bTester.tsx";

export const Phase10aView = ({ openView }: ViewProps) => (
  <Phase10aTester isOpen onClose={() => openView("receivables")} />
);

export const Phase10bView = ({ openView }: ViewProps) => (
  <Phase10bTester isOpen onClose={() => openView("receivables-analytics")} />
);
