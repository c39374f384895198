/**
 * Stops people who try PIN after PIN: four digits are few, and whoever has patience tries all of them within days. So
 * each count has a limit for ten minutes and one for the day. Wrong tries are counted for each address over all names,
 * and for each door, whatever name was typed, at one address and over all of them. A device with which the door was
 * opened before is counted by itself. Where its person is signed in, others use up no room of his; and a new PIN opens
 * the door also in a network that has none left. So whoever tries from everywhere gets nowhere, and locks nobody out.
 */
import type { Request } from "express";
import { dayMs, nowMs } from "../../shared/clock.ts";
import { countedAddress, deviceOf } from "../http/clientAddress.ts";
import { Refusal, refuse } from "../http/route.ts";
import { placesFor } from "../turns.ts";
import {
  forgetAllTries,
  forgetTries,
  type Limits,
  settleTries,
  type TakenTry,
  takeTry,
  tenMinutes,
  wasTried,
} from "./secretTries.ts";
import { accounts, type Door } from "./store.ts";

interface Most {
  atOnce: number;
  aDay: number;
}
/** Many shops may share the address of their mobile network. */
const perAddress: Most = { atOnce: 30, aDay: 600 };
const perDoorAndAddress: Most = { atOnce: 10, aDay: 50 };
const perDoor: Most = { atOnce: 50, aDay: 100 };

/** The platform's operator has a long password: who tries it from many addresses is slowed down, and locks nobody out. */
export const operator = "platform-admin";

/** Compares a secret with that of a door, where there is room for another try. An owner's account belongs to his shop. */
export type Guess = (door: Door, compare: () => Promise<boolean>, shop?: string | null) => Promise<boolean>;

const nameOf = ({ userId, tenantId }: Door) => (tenantId ? `place ${userId} ${tenantId}` : `account ${userId}`);
const newSecretOf = (door: Door) => `${nameOf(door)} has a new secret`;
const hasNewSecret = (door: Door) => wasTried(newSecretOf(door), dayMs);

/** Two keys are derived at a time; more tries of one address than these would only wait inside, with room taken. */
const enter = placesFor(4);

/**
 * Runs one try at a secret; a refusal is a wrong one. A right one may have missed other doors on its way: there it was a
 * guess, or whoever chooses the secret of one door would try all of them at the others for nothing. Colleagues share a
 * title and a till, and open their shop together: what they use up of each other's is of the day, and only by new PINs.
 */
export async function countingGuesses<T>(
  request: Pick<Request, "headers" | "socket">,
  attempt: (guess: Guess) => Promise<T>,
): Promise<T> {
  const address = countedAddress(request);
  const device = deviceOf(request);
  const anybodyHere = `address ${address}`;
  const tried: { door: Door; shop: string | null; taken: Room; isRight: boolean }[] = [];
  const allTaken = () => tried.flatMap(({ taken }) => taken);
  /** Whoever gets in uses up nothing of his network's: many may share it. */
  const withoutAddress = ({ keys, mark }: TakenTry) => ({
    keys: keys.filter((key) => !key.startsWith(anybodyHere)),
    mark,
  });
  const roomAt = async (door: Door): Promise<Room> => {
    const everywhere = nameOf(door);
    if (device && (await accounts().isKnownDevice(door, device))) {
      return roomFor({ [`${everywhere} on ${device}`]: perDoorAndAddress });
    }
    const here = `${everywhere} ${address}`;
    const isExempt = async (key: string) =>
      key !== here &&
      ((await accounts().isSignedInFrom(door, address)) || (key === anybodyHere && (await hasNewSecret(door))));
    const limits = {
      ...(!allTaken().some(({ keys }) => keys.includes(anybodyHere)) && { [anybodyHere]: perAddress }),
      [here]: perDoorAndAddress,
      ...(door.userId !== operator && { [everywhere]: perDoor }),
    };
    return roomFor(limits, isExempt);
  };
  const guess: Guess = async (door, compare, shop = door.tenantId) => {
    const one = { door, shop, taken: await roomAt(door), isRight: false };
    tried.push(one);
    one.isRight = await compare();
    return one.isRight;
  };
  const leave = await enter(address);
  try {
    const result = await attempt(guess);
    const opened = tried.filter(({ isRight }) => isRight);
    const isNew =
      opened.length < tried.length && (await Promise.all(opened.map(({ door }) => hasNewSecret(door)))).includes(true);
    for (const { taken, isRight, shop } of tried) {
      const isColleague = shop !== null && opened.some((one) => one.shop === shop);
      const missed = isRight ? [] : isColleague ? taken.slice(isNew ? 1 : 2) : taken;
      await settleTries(missed.map(withoutAddress), true);
    }
    await settleTries(allTaken(), false);
    return result;
  } catch (error) {
    const taken = allTaken();
    const isWrong = error instanceof Refusal && (error.code !== tooMany || taken.length > 0);
    // A name that nobody has is a try, too, but it guesses nothing for which a network should be shut for a day.
    if (isWrong && taken.length === 0) taken.push(await roomWithin(tenMinutes, { [anybodyHere]: perAddress.atOnce }));
    await settleTries(taken, isWrong);
    throw error;
  } finally {
    leave();
  }
}

/** A new secret begins without the old one's wrong tries: whoever forgot it has a queue waiting. */
export async function noteNewSecret(door: Door): Promise<void> {
  await forgetTries(nameOf(door));
  await isAllowedAgain(newSecretOf(door), 1, dayMs);
}

/** Counts one more of something that may happen only so often, within ten minutes unless told otherwise, or says no. */
export async function isAllowedAgain(what: string, limit: number, withinMs?: number): Promise<boolean> {
  const taken = await takeTry({ [what]: limit }, withinMs);
  if ("key" in taken) return false;
  await settleTries([taken], true);
  return true;
}

export const forgetGuesses = forgetAllTries;

const tooMany = "TOO_MANY_ATTEMPTS";

/** Taken for ten minutes, and for the day. */
type Room = [now: TakenTry, today: TakenTry];
type IsExempt = (key: string) => Promise<boolean>;

async function roomFor(limits: Record<string, Most>, isExempt?: IsExempt): Promise<Room> {
  const each = Object.entries(limits);
  const ofDay = " today";
  const now = await roomWithin(
    tenMinutes,
    Object.fromEntries(each.map(([key, { atOnce }]) => [key, atOnce])),
    isExempt,
  );
  try {
    const today = Object.fromEntries(each.map(([key, { aDay }]) => [key + ofDay, aDay]));
    return [now, await roomWithin(dayMs, today, isExempt && ((key) => isExempt(key.slice(0, -ofDay.length))))];
  } catch (error) {
    await settleTries([now], false);
    throw error;
  }
}

/** Waits while open tries may still prove right and make room; a full key can be left out for those who are exempt. */
async function roomWithin(ms: number, limits: Limits, isExempt?: IsExempt): Promise<TakenTry> {
  for (;;) {
    const taken = await takeTry(limits, ms);
    if ("keys" in taken) return taken;
    const { key, retryAt } = taken;
    if (retryAt === undefined) await new Promise((resolve) => setTimeout(resolve, 50));
    else if (await isExempt?.(key)) {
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
