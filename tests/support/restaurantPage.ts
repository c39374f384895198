/** The restaurant's engine in a window without screens, talking to the running server. */
import "../../src/shared/olderBrowsers.ts";
import { openDocuments, whenSaved } from "../../src/utils/documents/index.ts";
import { DukanStoreEngine } from "../../src/utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine, whenPushed } from "../../src/utils/restaurantOmniEngine/index.ts";

const restaurant = { engine: RestaurantOmniEngine, counter: DukanStoreEngine, whenPushed, whenSaved };

declare global {
  interface Window {
    restaurant?: typeof restaurant;
  }
}

// The session lies in the address; the page stands on a port of its own.
const { server, session } = JSON.parse(decodeURIComponent(location.hash.slice(1)));
const send = window.fetch.bind(window);
window.fetch = (path, options) => send(`${server}${path}`, options);
await openDocuments();
const { storeAuthSession } = await import("../../src/utils/authSession.ts");
storeAuthSession(session);
window.restaurant = restaurant;
