/** The server of `startServerProcess`: says where it listens, and that is all. */
import { startServer } from "../../../server.ts";

const [dataFolder, port] = process.argv.slice(2);
const { url } = await startServer({ port: Number(port), host: "127.0.0.1", dataFolder, withDuties: false });
console.log(url.replace("localhost", "127.0.0.1"));
