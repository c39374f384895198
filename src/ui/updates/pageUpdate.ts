/** A browser's counter gets a new version with its page. Its files are on the device before anybody hears of it. */
import { isPageOutdated, onSavingTrouble } from "../../utils/documents/index.ts";
import { whenAtRest } from "./whenAtRest.ts";

const lookMs = 6 * 60 * 60 * 1000;
const quietMs = 10 * 60 * 1000;

/**
 * A counter stays open for weeks, and a browser looks for a new version only when a page is opened. Once one has arrived,
 * the page is loaded anew when nobody has touched it for a while, and never over a bill that was begun.
 */
export function followNewVersions(workers: ServiceWorkerContainer, reload = () => location.reload()): () => void {
  const registration = workers.register("/sw.js").catch(() => undefined);
  const timer = setInterval(() => void registration.then((worker) => worker?.update()).catch(() => {}), lookMs);
  // The first worker of a new device brings the version that is open already.
  let isFirst = !workers.controller;
  let stopWaiting = () => {};
  const arrived = () => {
    stopWaiting();
    if (!isFirst) stopWaiting = whenAtRest(reload, quietMs);
    isFirst = false;
  };
  workers.addEventListener("controllerchange", arrived);
  return () => {
    clearInterval(timer);
    stopWaiting();
    workers.removeEventListener("controllerchange", arrived);
  };
}

/**
 * Another window of this counter may run the new version already, and have taken the books along: only a page that is
 * loaded anew can save in them again.
 */
export function followNewBooks(reload = () => location.reload()): () => void {
  let stopWaiting = () => {};
  const look = () => {
    stopWaiting();
    if (isPageOutdated()) stopWaiting = whenAtRest(reload, quietMs);
  };
  look();
  const stopListening = onSavingTrouble(look);
  return () => {
    stopListening();
    stopWaiting();
  };
}
