/**
 * Keeps the page's files on the device, so that a counter opens at once and without a network.
 * The build fills in its own name and its list of files.
 */
const build = "BUILD";
const files = ["FILES"];

const buildCache = `page-${build}`;
const firstFile = "/index.html";
const merchantPaths = /^\/(app|dashboard|staff-login)(\/|$)/i;

self.addEventListener("install", (event) => {
  event.waitUntil(keepBuild().then(() => self.skipWaiting()));
});

self.addEventListener("activate", (event) => {
  event.waitUntil(dropOldBuilds().then(() => self.clients.claim()));
});

self.addEventListener("fetch", (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (request.method !== "GET" || origin !== self.location.origin || /^\/(api|downloads)\//.test(pathname)) return;
  if (request.mode === "navigate") event.respondWith(openPage(request, pathname));
  else if (files.includes(pathname) || pathname.startsWith("/assets/")) event.respondWith(openFile(request));
});

/** Six files at a time over a thin line. What an earlier build or a broken-off try has kept is not fetched again. */
async function keepBuild() {
  const cache = await caches.open(buildCache);
  const left = [...files];
  const keepNext = async () => {
    for (let file = left.pop(); file; file = left.pop()) {
      if (await cache.match(file)) continue;
      // Only a name with its content's mark in it means the same file as before.
      const known = file.startsWith("/assets/") ? await caches.match(file) : undefined;
      const response = known ?? (await fetch(file, { cache: "no-cache" }));
      if (!response.ok) throw new Error(`${file}: ${response.status}`);
      if (file === firstFile && !(await isOfThisBuild(response.clone()))) throw new Error("A newer build is arriving.");
      await cache.put(file, response);
    }
  };
  await Promise.all(Array.from({ length: 6 }, keepNext));
}

/**
 * The server may get its next build while this one is still on its way. That one's first file asks for scripts which are
 * not kept here, and the counter would not open without a network.
 */
async function isOfThisBuild(page) {
  const scripts = (await page.text()).matchAll(/"(\/assets\/[^"]+)"/g);
  return [...scripts].every(([, file]) => files.includes(file));
}

/** One build back stays: a counter that was open during the update may still ask for its screens. */
async function dropOldBuilds() {
  const kept = (await caches.keys()).filter((name) => name.startsWith("page-") && name !== buildCache);
  await Promise.all(kept.slice(0, -1).map((name) => caches.delete(name)));
}

/** The merchant's page comes from the device; public pages come fresh, and from the device without a network. */
async function openPage(request, pathname) {
  const kept = () => caches.open(buildCache).then((cache) => cache.match(firstFile));
  if (merchantPaths.test(pathname)) return (await kept()) ?? fetch(request);
  try {
    return await fetch(request);
  } catch (error) {
    const page = await kept();
    if (page) return page;
    throw error;
  }
}

async function openFile(request) {
  return (await caches.match(new URL(request.url).pathname, { ignoreVary: true })) ?? fetch(request);
}
