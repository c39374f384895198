import { afterAll, beforeAll, expect, test } from "vitest";
import { openMailbox } from "../mail/testMailbox.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
let mail: Awaited<ReturnType<typeof openMailbox>>;
beforeAll(async () => {
  process.env.OTP_SECRET = "only for this test";
  mail = await openMailbox();
  server = await startTestServer();
});
afterAll(async () => {
  await server.stop();
  await mail.close();
});

const meena = {
  shopName: "Meena Kirana",
  ownerName: "Meena Sharma",
  phone: "098260 41200",
  email: "Meena@Example.in",
  city: "Indore",
  businessCategory: "Kirana / Retail",
  password: " secret1 ",
};

test("a new owner signs up, signs in by every name and leaves", async () => {
  const made = await server.call("POST /api/auth/signup", meena);
  console.log(JSON.stringify(made));
  expect(made.status).toBe(201);
  for (const identifier of ["meena@example.in", "+91 98260-41200", "Meena Kirana"]) {
    const answer = await server.call("POST /api/auth/password-login", { identifier, password: "secret1" });
    expect([identifier, answer.status]).toEqual([identifier, 200]);
  }
  const sent = await server.call("POST /api/auth/otp/send", { phone: "9826041200" });
  console.log(sent);
  const opened = await server.call("POST /api/auth/otp/verify", {
    phone: "9826041200",
    otp: mail.codeFor("meena@example.in"),
  });
  console.log(opened.body);
  expect(opened.status).toBe(200);
});
