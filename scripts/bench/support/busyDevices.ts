/** Devices in a process of their own, so that they never wait for each other: `URL SECONDS SHOP SHOP …`, answers the times. */
import { workFor } from "./devices.ts";

const [url = "", seconds, ...shops] = process.argv.slice(2);
process.stdout.write(JSON.stringify(await workFor(Number(seconds), url, shops)), () => process.exit());
