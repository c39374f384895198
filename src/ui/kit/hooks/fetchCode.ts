/** The server is there and no longer has this page's code. */
export class OutdatedPage extends Error {}

/**
 * Fetches a part of the page that is loaded late. A counter stays open for weeks, and the files of earlier versions go
 * one day: then only a reload brings the new ones, and it would be wrong to blame the network.
 */
export async function fetchCode<Code>(load: () => Promise<Code>): Promise<Code> {
  try {
    return await load();
  } catch (error) {
    if (!(await isServerThere())) throw error;
    // Perhaps the line failed only for a moment.
    return load().catch(() => {
      throw new OutdatedPage("The server no longer has this page's code.", { cause: error });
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
