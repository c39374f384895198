/** Fetches a part of the page that is loaded late, also again after a network failure. */

/** Stylesheets whose fetch failed. The bundler asks for each only once, so a second attempt would draw without them. */
const missingStyles = new Set<HTMLLinkElement>();

if (typeof document !== "undefined") {
  const note = ({ target }: Event) => {
    if (target instanceof HTMLLinkElement && target.rel === "stylesheet") missingStyles.add(target);
  };
  // A failed resource tells only its own element; on the way down the document hears of it too.
  document.addEventListener("error", note, true);
}

export async function fetchCode<Code>(load: () => Promise<Code>): Promise<Code> {
  const missing = [...missingStyles];
  missingStyles.clear();
  await Promise.all(missing.map(fetchStyleAgain));
  return load();
}

function fetchStyleAgain(link: HTMLLinkElement): Promise<unknown> {
  const next = link.cloneNode() as HTMLLinkElement;
  const answered = new Promise((resolve) => {
    next.onload = resolve;
    next.onerror = resolve;
  });
  link.replaceWith(next);
  return answered;
}
