/**
 * Stops people who try PIN after PIN: four digits are few, and whoever has patience tries all of them within days. So
 * each count has a limit for ten minutes and one for the day. Wrong tries are counted for each address over all names,
 * for each account and address, whatever name was typed, and for each account over all addresses but those from which
 * its person is signed in. A device on which the person has signed in before is counted by itself. So whoever tries from
 * everywhere gets nowhere, and locks nobody out of the own shop.
 */
import type { Request } from "express";
import { nowMs } from "../../shared/clock.ts";
import { countedAddress, deviceOf } from "../http/clientAddress.ts";
import { Refusal, refuse } from "../http/route.ts";
import {
  forgetAllTries,
  forgetTries,
  type Limits,
  settleTries,
  type TakenTry,
  takeTry,
  tenMinutes,
} from "./secretTries.ts";
import { accounts } from "./store.ts";

interface Most {
  atOnce: number;
  aDay: number;
}
/** Many shops may share the address of their mobile network. */
const perAddress: Most = { atOnce: 30, aDay: 600 };
const perAccountAndAddress: Most = { atOnce: 10, aDay: 50 };
const perAccount: Most = { atOnce: 50, aDay: 100 };
const dayMs = 24 * 60 * 60_000;

/** The platform's operator has a long password: who tries it from many addresses is slowed down, and locks nobody out. */
export const operator = "platform-admin";

/** Called before the secret of an account is compared. */
export type Guess = (userId: string) => Promise<void>;

/** Runs one try at a secret; a refusal is a wrong one. */
export async function countingGuesses<T>(
  request: Pick<Request, "headers" | "socket">,
  attempt: (guess: Guess) => Promise<T>,
): Promise<T> {
  const address = countedAddress(request);
  const device = deviceOf(request);
  const taken: TakenTry[] = [];
  let isAddressCounted = false;
  const take = async (limits: Record<string, Most>, isExempt?: IsExempt) => {
    const here = isAddressCounted ? {} : { [`address ${address}`]: perAddress };
    isAddressCounted = true;
    taken.push(...(await roomFor({ ...here, ...limits }, isExempt)));
  };
  const guess: Guess = async (userId) => {
    const everywhere = `account ${userId}`;
    if (device && (await accounts().isKnownDevice(userId, device))) {
      taken.push(...(await roomFor({ [`${everywhere} on ${device}`]: perAccountAndAddress })));
      return;
    }
    const here = `${everywhere} ${address}`;
    const isAtHome = async (key: string) => key === everywhere && (await accounts().isSignedInFrom(userId, address));
    const all = userId === operator ? {} : { [everywhere]: perAccount };
    return take({ [here]: perAccountAndAddress, ...all }, isAtHome);
  };
  const leave = await enter(address);
  try {
    const result = await attempt(guess);
    await settleTries(taken, false);
    return result;
  } catch (error) {
    const isWrong = error instanceof Refusal && error.code !== tooMany;
    // A name that nobody has is a try, too.
    if (isWrong && taken.length === 0) await take({});
    await settleTries(taken, isWrong);
    throw error;
  } finally {
    leave();
  }
}

/** A new password begins without the old one's wrong tries: whoever forgot it has a queue waiting. */
export const forgiveGuesses = (userId: string): Promise<void> => forgetTries(`account ${userId}`);

/** Counts one more of something that may happen only so often, within ten minutes unless told otherwise, or says no. */
export async function isAllowedAgain(what: string, limit: number, withinMs?: number): Promise<boolean> {
  const taken = await takeTry({ [what]: limit }, withinMs);
  if ("key" in taken) return false;
  await settleTries([taken], true);
  return true;
}

export const forgetGuesses = forgetAllTries;

const tooMany = "TOO_MANY_ATTEMPTS";

type IsExempt = (key: string) => Promise<boolean>;

async function roomFor(limits: Record<string, Most>, isExempt: IsExempt = async () => false): Promise<TakenTry[]> {
  const each = Object.entries(limits);
  const ofDay = " today";
  const now = await roomWithin(
    tenMinutes,
    Object.fromEntries(each.map(([key, { atOnce }]) => [key, atOnce])),
    isExempt,
  );
  try {
    const today = Object.fromEntries(each.map(([key, { aDay }]) => [key + ofDay, aDay]));
    return [now, await roomWithin(dayMs, today, (key) => isExempt(key.slice(0, -ofDay.length)))];
  } catch (error) {
    await settleTries([now], false);
    throw error;
  }
}

/** Waits while open tries may still prove right and make room; a full key can be left out for those who are exempt. */
async function roomWithin(ms: number, limits: Limits, isExempt: IsExempt): Promise<TakenTry> {
  for (;;) {
    const taken = await takeTry(limits, ms);
    if ("keys" in taken) return taken;
    const { key, retryAt } = taken;
    if (retryAt === undefined) await new Promise((resolve) => setTimeout(resolve, 50));
    else if (await isExempt(key)) {
      const { [key]: _, ...others } = limits;
      return roomWithin(ms, others, isExempt);
    } else {
      const retryAfterSeconds = Math.ceil((retryAt - nowMs()) / 1000);
      const whatToDo =
        retryAfterSeconds <= tenMinutes / 1000
          ? "Please wait a few minutes and try again."
          : "Please sign in with a code by email, or ask the shop's owner for a new PIN.";
      refuse(429, tooMany, `Too many wrong attempts. ${whatToDo}`, { retryAfterSeconds });
    }
  }
}

/** Two keys are derived at a time; more tries of one address than that would only wait inside, with room taken. */
const atOnce = 4;
const inside = new Map<string, { running: number; waiting: (() => void)[] }>();

async function enter(address: string): Promise<() => void> {
  const gate = inside.get(address) ?? { running: 0, waiting: [] };
  inside.set(address, gate);
  if (gate.running < atOnce) gate.running++;
  else await new Promise<void>((resolve) => gate.waiting.push(resolve));
  return () => {
    const next = gate.waiting.shift();
    if (next) next();
    else if (--gate.running === 0) inside.delete(address);
  };
}
