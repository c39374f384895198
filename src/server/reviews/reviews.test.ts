import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import type { GbpReview } from "../../shared/reviews.ts";
import { openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

/** Stands where Google would be. */
const google = {
  reviews: [] as object[],
  status: 200,
  asked: [] as URL[],
  /** What happens in the shop while Google thinks. */
  meanwhile: async () => {},
};
const places = createServer(async (request, response) => {
  google.asked.push(new URL(request.url ?? "/", "http://places"));
  await google.meanwhile();
  response.writeHead(google.status).end(JSON.stringify({ result: { reviews: google.reviews } }));
});

let server: TestServer;
let owner: SignedInPerson;
const at = "/api/tenants/gbp/reviews";
const call = (way: string, body?: unknown) => server.call(way, body, owner);
const ids = ({ reviews }: { reviews: GbpReview[] }) => reviews.map(({ id }) => id);

beforeAll(async () => {
  places.listen(0, "127.0.0.1");
  await once(places, "listening");
  vi.stubEnv("GOOGLE_PLACES_API_URL", `http://127.0.0.1:${(places.address() as AddressInfo).port}`);
  vi.stubEnv("GOOGLE_PLACES_API_KEY", "");
  server = await startTestServer();
});
afterAll(async () => {
  await server.stop();
  places.close();
  vi.unstubAllEnvs();
});
beforeEach(async () => {
  owner = await openShop(server);
  Object.assign(google, { reviews: [], status: 200, asked: [], meanwhile: async () => {} });
});

const fromGoogle = (author_name: string, rating: number, time: number, text = "Theek hai") => ({
  author_name,
  rating,
  time,
  text,
});

test("a new shop finds three samples, and the first real reviews take their place", async () => {
  const { body: first } = await call(`GET ${at}`);
  expect(ids(first)).toEqual(["gbp_rev_1", "gbp_rev_2", "gbp_rev_3"]);
  expect(first.summary).toEqual({ total: 3, averageRating: 4.7, pendingCount: 2, repliedCount: 1 });

  google.reviews = [fromGoogle("Ravi K.", 3, 1_780_000_000), fromGoogle("आशा", 3.4, 1_780_000_100)];
  const { body } = await call(`POST ${at}/sync`, { placeId: "place 1", apiKey: "typed key" });
  expect(body).toMatchObject({
    syncSource: "GOOGLE_PLACES_API",
    syncMessage: "Synced 2 live reviews from Google Places API.",
    summary: { total: 2, averageRating: 3 },
  });
  expect(ids(body)).toEqual(["gplace_1780000100_", "gplace_1780000000_ravik"]);
  expect(google.asked.map(({ searchParams }) => [searchParams.get("place_id"), searchParams.get("key")])).toEqual([
    ["place 1", "typed key"],
  ]);
});

test("an answer stays when the review comes again, also one that is written while Google thinks", async () => {
  google.reviews = [fromGoogle("Ravi", 2, 1_780_000_000)];
  const typed = { placeId: "p", apiKey: "k" };
  const [id] = ids((await call(`POST ${at}/sync`, typed)).body);
  google.reviews = [fromGoogle("Ravi", 5, 1_780_000_000, "Ab accha hai")];
  google.meanwhile = async () => {
    await call(`POST ${at}/${id}/reply`, { replyText: " Maaf kijiye " });
    await call(`POST ${at}`, { customerName: "Asha", reviewText: "Badhiya", reviewDate: "2020-01-01" });
  };
  const { body } = await call(`POST ${at}/sync`, typed);
  expect(body.reviews).toMatchObject([
    { id, rating: 5, reviewText: "Ab accha hai", replyStatus: "REPLIED", replyText: "Maaf kijiye" },
    { customerName: "Asha", source: "MANUAL" },
  ]);
});

test("without a place, a key or an answer the stored reviews are shown, and it says why", async () => {
  const refreshed = "GBP Review feed refreshed cleanly.";
  expect((await call(`POST ${at}/sync`, { apiKey: "k" })).body.syncMessage).toBe(refreshed);
  expect((await call(`POST ${at}/sync`, { placeId: "p", apiKey: "  " })).body.syncMessage).toContain("Showing stored");
  expect(google.asked).toHaveLength(0);
  google.status = 403;
  google.reviews = [fromGoogle("Ravi", 2, 1)];
  const { body } = await call(`POST ${at}/sync`, { placeId: "p", apiKey: "k" });
  expect([body.syncSource, body.summary.total]).toEqual(["LOCAL_GBP_CACHE", 3]);
});

test("what is noted by hand gets whole stars, and what cannot be kept is refused", async () => {
  const add = (more: object) => call(`POST ${at}`, { customerName: "Asha", reviewText: "Badhiya", ...more });
  const stars = [7, 2.6, -3, "many", 0].map(async (rating) => (await add({ rating })).body.review.rating);
  expect(await Promise.all(stars)).toEqual([5, 3, 1, 5, 5]);

  const refusals = [
    await add({ reviewText: " " }),
    await add({ reviewDate: "kal" }),
    await call(`POST ${at}/gbp_rev_1/reply`, { replyText: " " }),
    await call(`POST ${at}/nobody/reply`, { replyText: "Shukriya" }),
  ];
  expect(refusals.map(({ status, body }) => [status, body.error, body.message])).toEqual([
    [400, "VALIDATION_ERROR", "Customer name and review text are required."],
    [500, "GBP_REVIEW_ADD_FAILED", "The review's date is not a date."],
    [400, "VALIDATION_ERROR", "Reply message is required."],
    [400, "GBP_REPLY_FAILED", "Review record not found."],
  ]);
});
