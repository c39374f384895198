/** The server is there and no longer has this page's code. */
export class OutdatedPage extends Error {}

const pauseMs = 500;

/**
 * Fetches a part of the page that is loaded late. One lost answer of a thin line or a busy server costs nobody their tap:
 * it is asked for again first. A counter stays open for weeks, and the files of earlier versions go one day: then only a
 * reload brings the new ones, and it would be wrong to blame the network.
 */
export async function fetchCode<Code>(load: () => Promise<Code>): Promise<Code> {
  try {
    return await load().catch(load);
  } catch (error) {
    const isThere = await isServerThere();
    await new Promise((done) => setTimeout(done, pauseMs));
    return load().catch(() => {
      throw isThere ? new OutdatedPage("The server no longer has this page's code.", { cause: error }) : error;
    });
  }
}

async function isServerThere(): Promise<boolean> {
  try {
    return (await fetch("/", { method: "HEAD", cache: "no-store", signal: AbortSignal.timeout(4000) })).ok;
  } catch {
    return false;
  }
}
