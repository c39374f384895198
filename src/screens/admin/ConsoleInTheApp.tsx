/** The console as one of the app's views. */
import type { ViewProps } from "../../ui/page/view.ts";
import { ConsoleDoor } from "./ConsoleDoor.tsx";

export default function ConsoleInTheApp({ openView }: ViewProps) {
  const back = () => openView("dashboard");
  return <ConsoleDoor cancelLabel="Back to App" onCancel={back} onBackToApp={back} />;
}
