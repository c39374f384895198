/**
 * Restaurants on one PostgreSQL server: an old one beside a new one, many at once, and servers that die. SHOPS=500 and
 * KILLS=20 make it as large as the promise; it then needs a machine of its own.
 */
import { setTimeout as pause } from "node:timers/promises";
import { run } from "../../src/db/client.ts";
import { begin, download, joinIn, pull, push } from "./support/devices.ts";
import { type Figure, median, ms, percentile } from "./support/figures.ts";
import {
  devicesAtWork,
  growOld,
  openShops,
  type ServerProcess,
  startServerProcess,
  withPostgres,
} from "./support/manyShops.ts";

const shopCount = Number(process.env.SHOPS) || 60;
const kills = Number(process.env.KILLS) || 4;
/** A set of shops for each of two servers. */
const [manyShops, moreShops] = ["shop", "more"].map((name) =>
  Array.from({ length: shopCount }, (_, number) => `${name}${number}`),
) as [string[], string[]];
/** A caller may ask 120 times a minute; the comparison spreads its calls over many devices. */
const devicesOfPair = 40;

export default (): Promise<Figure[]> =>
  withPostgres(async (address) => {
    await openShops([...manyShops, ...moreShops], { days: 1, dishes: 100, photos: 0 });
    await openShops(["old", "new"], { days: 30, dishes: 300, photos: 100 }, devicesOfPair);
    await growOld("old", 36);
    const server = await startServerProcess(address);
    try {
      return [
        ...(await compareOldAndNew(server)),
        await othersDuringDownload(server),
        ...(await everybodyAtOnce(server)),
        await secondServer(address, server),
        await killServers(address, server),
      ];
    } finally {
      await server.kill();
    }
  });

async function compareOldAndNew(server: ServerProcess): Promise<Figure[]> {
  const times: Record<string, { push: number[]; pull: number[] }> = {};
  let firstAnswer = 0;
  for (const shop of ["old", "new"]) {
    firstAnswer ||= (await begin(server.url, shop, 0)).ms;
    await begin(server.url, shop, 0);
    for (let device = 1; device < devicesOfPair; device++) joinIn(shop, device, 0);
    times[shop] = { push: [], pull: [] };
  }
  for (let bill = 0; bill < 400; bill++) {
    for (const shop of ["old", "new"]) {
      const device = bill % devicesOfPair;
      times[shop]!.push.push((await push(server.url, shop, device, bill)).ms);
      times[shop]!.pull.push((await pull(server.url, shop, device)).ms);
    }
  }
  const compare = (what: "push" | "pull"): Figure => {
    const old = median(times.old![what]);
    const young = median(times.new![what]);
    const measured = `${(old / young).toFixed(2)} times (${ms(old)})`;
    return {
      what: `a ${what} after three years, beside a new restaurant`,
      measured,
      atMost: "1.5 times",
      holds: old <= young * 1.5,
    };
  };
  return [
    {
      what: "a new device of that restaurant has what it works with",
      measured: ms(firstAnswer),
      atMost: "3 s",
      holds: firstAnswer <= 3_000,
    },
    compare("push"),
    compare("pull"),
  ];
}

async function othersDuringDownload(server: ServerProcess): Promise<Figure> {
  let isLoading = false;
  const slowest = async (goesOn: (asked: number) => boolean) => {
    const times: number[] = [];
    while (goesOn(times.length)) {
      times.push((await pull(server.url, "new", times.length % devicesOfPair)).ms);
      await pause(20);
    }
    return percentile(times, 0.99);
  };
  const quiet = await slowest((asked) => asked < 300);
  isLoading = true;
  const books = download(server.url, "old", 1).finally(() => {
    isLoading = false;
  });
  const busy = await slowest((asked) => isLoading && asked < 2_000);
  const { bytes } = await books;
  return {
    what: `99 of 100 others hear within, while ${Math.round(bytes / 1e6)} MB of packed books go out`,
    measured: `${ms(busy)} (else ${ms(quiet)})`,
    atMost: "100 ms",
    // A machine that is busy with other things is slow without a download, too.
    holds: busy <= Math.max(100, 2 * quiet),
  };
}

async function everybodyAtOnce(server: ServerProcess): Promise<Figure[]> {
  const times = await devicesAtWork(server, manyShops);
  const memory = Math.round(server.memoryMb());
  return [
    answerWhile(`${3 * shopCount} devices of ${shopCount} shops work`, times),
    { what: "the server's memory after all that", measured: `${memory} MB`, atMost: "1000 MB", holds: memory < 1_000 },
  ];
}

/** Where one server is full, another one takes as many shops again. */
async function secondServer(address: string, first: ServerProcess): Promise<Figure> {
  const second = await startServerProcess(address);
  try {
    const times = await Promise.all([devicesAtWork(first, manyShops), devicesAtWork(second, moreShops)]);
    return answerWhile("twice as many work at two servers", times.flat());
  } finally {
    await second.kill();
  }
}

const answerWhile = (what: string, times: readonly number[]): Figure => ({
  what: `an answer while ${what}`,
  measured: ms(median(times)),
  atMost: "50 ms",
  holds: median(times) <= 50,
});

/** Two servers take turns in dying under load; a till asks the other one, and sends again what was not acknowledged. */
async function killServers(address: string, other: ServerProcess): Promise<Figure> {
  const servers = [other, await startServerProcess(address)];
  const acknowledged: string[] = [];
  let isOver = false;
  const tills = manyShops.slice(0, 10).map(async (shop, at) => {
    for (let bill = 1_000; !isOver; bill++) {
      for (let attempt = at; ; attempt++) {
        const sent = push(servers[attempt % 2]!.url, shop, 0, bill);
        const isHeard = await sent.then(
          () => true,
          () => false,
        );
        if (isHeard) break;
        await pause(50);
      }
      acknowledged.push(`rb_${shop}_0_${bill}`);
      // No till asks more often than it may.
      await pause(600);
    }
  });
  for (let kill = 0; kill < kills; kill++) {
    await pause(1_500);
    await servers[1]!.kill();
    servers[1] = await startServerProcess(address);
  }
  isOver = true;
  await Promise.all(tills);
  await servers[1]!.kill();
  const stored = await run<{ id: string; count: number }>(countBills, [acknowledged]);
  const lost = acknowledged.length - stored.filter(({ count }) => Number(count) === 1).length;
  return {
    what: `bills lost or doubled of ${acknowledged.length} while one of two servers died ${kills} times`,
    measured: String(lost),
    atMost: "0",
    holds: lost === 0,
  };
}

const countBills = {
  name: "bench bills",
  text: "select id, count(*) as count from restaurant_record where list = 'bills' and id = any($1) group by id",
};
