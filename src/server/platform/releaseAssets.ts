/**
 * The files of a release, streamed to disk as they arrive. Counters that update read `latest.yml` and download what it
 * names, so a new installer and its block map wait beside the old ones until the feed that describes them is there;
 * then all three take their places together.
 */
import { createHash } from "node:crypto";
import { createReadStream, createWriteStream, existsSync } from "node:fs";
import { mkdir, readFile, rename, rm } from "node:fs/promises";
import { basename, join, resolve } from "node:path";
import { Readable, Transform } from "node:stream";
import { pipeline } from "node:stream/promises";
import { Busboy, type BusboyHeaders } from "@fastify/busboy";
import type { Request } from "express";
import { nowMs } from "../../shared/clock.ts";
import { randomBase36 } from "../../shared/ids.ts";
import { readReleaseFeed } from "../../shared/releaseRules.ts";
import { settings } from "../settings.ts";
import { installerName } from "./releases.ts";

export const feedName = "latest.yml";
const blockMapName = `${installerName}.blockmap`;
const listedNames = [installerName, blockMapName, feedName];

/** The listed spelling of an asset's name, whatever folders or capitals it came with; nothing for any other file. */
export function sanitizeReleaseAssetFilename(raw: unknown): string | undefined {
  const name = basename(
    String(raw ?? "")
      .trim()
      .split("?")[0]!
      .replaceAll("\\", "/"),
  );
  const android = /^Quenvo-v([\d.]+)\.apk$/i.exec(name);
  if (android) return `Quenvo-v${android[1]}.apk`;
  return listedNames.find((listed) => listed.toLowerCase() === name.toLowerCase());
}

export interface StoredAsset {
  filename: string;
  sizeBytes: number;
  sha512: string;
  /** What has to come before counters are offered this file. */
  waitsFor?: string;
}

export const getPrimaryDownloadsDir = (): string => resolve(settings.downloadsFolder);

export async function streamReleaseAssetToDisk(request: Request): Promise<StoredAsset> {
  await mkdir(getPrimaryDownloadsDir(), { recursive: true });
  const query = request.query.filename;
  const given = (typeof query === "string" && query) || request.get("x-filename") || request.get("x-asset-name");
  const type = request.get("content-type") ?? "";
  const isForm = /multipart\/form-data/i.test(type);
  if (isForm && !/boundary=/i.test(type)) throw new Error("Invalid multipart/form-data boundary header.");

  // A caller who has gone sends no end; what he sent until then is no file.
  const left = new AbortController();
  request.on("close", () => request.complete || left.abort());
  try {
    if (isForm) return await storePart(request, given, left.signal);
    const name = requireName(given, "");
    return await store(request, name, "Uploaded file payload is empty (0 bytes).", left.signal);
  } catch (error) {
    if (!left.signal.aborted && !request.errored) throw error;
    throw new Error(isForm ? "Multipart upload aborted by client." : "Upload stream aborted by client.");
  }
}

function requireName(given: unknown, kind: string): string {
  const name = sanitizeReleaseAssetFilename(given);
  if (name) return name;
  throw new Error(`Invalid or missing ${kind}release asset filename. Allowed: ${listedNames.join(", ")}`);
}

/** Stores the first part that has a file name, else the first part: forms put short fields before their file. */
function storePart(request: Request, given: string | undefined, left: AbortSignal): Promise<StoredAsset> {
  return new Promise((resolve, reject) => {
    let storing: Promise<StoredAsset> | undefined;
    let firstField: string | undefined;
    const begin = async (source: Readable, fileName?: string) =>
      store(source, requireName(given || fileName, "multipart "), "Uploaded multipart file is empty (0 bytes).", left);
    const fail = (error: unknown) => {
      request.unpipe(form);
      request.resume();
      reject(error);
    };
    const form = new Busboy({
      headers: request.headers as BusboyHeaders,
      isPartAFile: (_field, _type, fileName) => fileName !== undefined,
      limits: { fields: 50, fieldSize: 64 * 1024, headerSize: 32 * 1024 },
    });
    form.on("field", (_name, value) => {
      firstField ??= value;
    });
    form.on("file", (_name, file, fileName) => {
      if (storing) file.resume();
      else {
        storing = begin(file, fileName);
        storing.catch(fail);
      }
    });
    form.on("error", fail);
    form.on("finish", () => {
      if (!storing && firstField !== undefined) storing = begin(Readable.from([Buffer.from(firstField)]));
      if (storing) storing.then(resolve, fail);
      else fail(new Error("No multipart file payload found in request body."));
    });
    left.addEventListener("abort", () => fail(left.reason));
    request.pipe(form);
  });
}

async function store(source: Readable, filename: string, ifEmpty: string, left: AbortSignal): Promise<StoredAsset> {
  const arriving = join(getPrimaryDownloadsDir(), `.upload-${filename}-${nowMs()}-${randomBase36(4)}.tmp`);
  const digest = createHash("sha512");
  let sizeBytes = 0;
  const measure = new Transform({
    transform(piece: Buffer, _encoding, pass) {
      digest.update(piece);
      sizeBytes += piece.length;
      pass(null, piece);
    },
  });
  try {
    await pipeline(source, measure, createWriteStream(arriving), { signal: left });
    if (sizeBytes === 0) throw new Error(ifEmpty);
    const waitsFor = await inTurn(() => place(arriving, filename));
    return { filename, sizeBytes, sha512: digest.digest("base64"), ...(waitsFor && { waitsFor }) };
  } catch (error) {
    await rm(arriving, { force: true });
    throw error;
  }
}

let lastPlacing: Promise<unknown> = Promise.resolve();
function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const placing = lastPlacing.then(work);
  lastPlacing = placing.catch(() => undefined);
  return placing;
}

const placeOf = (name: string): string => join(getPrimaryDownloadsDir(), name);
const waitingRoomOf = (name: string): string => placeOf(`.next-${name}`);

/** Answers which file is still missing before counters are offered this one. */
async function place(arrived: string, filename: string): Promise<string | undefined> {
  if (!listedNames.includes(filename)) {
    await rename(arrived, placeOf(filename));
    return undefined;
  }
  await rename(arrived, waitingRoomOf(filename));
  const waiting = listedNames.filter((name) => existsSync(waitingRoomOf(name)));
  const pathOf = (name: string) => (waiting.includes(name) ? waitingRoomOf(name) : placeOf(name));
  if (existsSync(pathOf(feedName)) && existsSync(pathOf(installerName))) {
    const { sha512 } = readReleaseFeed(await readFile(pathOf(feedName), "utf8"));
    if (sha512 && sha512 !== (await digestOf(pathOf(installerName)))) {
      return filename === feedName ? installerName : feedName;
    }
    const isNew = waiting.includes(installerName) && sha512 !== (await digestOf(placeOf(installerName)));
    if (isNew && !waiting.includes(blockMapName)) return blockMapName;
  }
  // The feed comes last: until then counters read the old one.
  for (const name of waiting) await rename(waitingRoomOf(name), placeOf(name));
  return undefined;
}

async function digestOf(path: string): Promise<string | undefined> {
  if (!existsSync(path)) return undefined;
  const digest = createHash("sha512");
  await pipeline(createReadStream(path), digest);
  return digest.digest("base64");
}
