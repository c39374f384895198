/** A link's keys, one file each, written whole: a torn file would cost the shop its link. */
import { readFile, rm } from "node:fs/promises";
import { join } from "node:path";
import {
  type AuthenticationState,
  BufferJSON,
  initAuthCreds,
  proto,
  type SignalDataTypeMap,
} from "@whiskeysockets/baileys";
import { writeFileWhole } from "../../jsonFiles.ts";

export interface Credentials {
  state: AuthenticationState;
  save(): Promise<void>;
  /** Waits for everything reported so far; what a dying connection still reports is dropped. */
  close(): Promise<void>;
}

export async function openCredentials(folder: string): Promise<Credentials> {
  let isClosed = false;
  const lastWrites = new Map<string, Promise<void>>();

  const pathOf = (name: string) => join(folder, `${name.replaceAll("/", "__").replaceAll(":", "-")}.json`);
  const read = async (name: string) => {
    await lastWrites.get(name);
    const text = await readFile(pathOf(name), "utf8").catch(() => "");
    return text ? JSON.parse(text, BufferJSON.reviver) : null;
  };
  /** Changes of one file happen in their order; the files themselves side by side. */
  const write = (name: string, value: unknown): Promise<void> => {
    if (isClosed) return Promise.resolve();
    const text = value ? JSON.stringify(value, BufferJSON.replacer) : "";
    const writing = (lastWrites.get(name) ?? Promise.resolve())
      .catch(() => undefined)
      .then(() => (text ? writeFileWhole(pathOf(name), text) : rm(pathOf(name), { force: true })));
    lastWrites.set(name, writing);
    const forget = () => lastWrites.get(name) === writing && lastWrites.delete(name);
    writing.then(forget, forget);
    return writing;
  };

  const creds = (await read("creds")) ?? initAuthCreds();
  return {
    state: {
      creds,
      keys: {
        async get<Type extends keyof SignalDataTypeMap>(type: Type, ids: string[]) {
          const found = await Promise.all(
            ids.map(async (id) => {
              const value = await read(`${type}-${id}`);
              const isSyncKey = type === "app-state-sync-key" && value;
              return [id, isSyncKey ? proto.Message.AppStateSyncKeyData.fromObject(value) : value];
            }),
          );
          return Object.fromEntries(found);
        },
        async set(data) {
          const entries = Object.entries(data).flatMap(([type, values]) =>
            Object.entries(values ?? {}).map(([id, value]) => write(`${type}-${id}`, value)),
          );
          await Promise.all(entries);
        },
      },
    },
    // Before the phone has agreed there is no link to restore.
    save: async () => (creds.me ? write("creds", creds) : undefined),
    close: async () => {
      isClosed = true;
      await Promise.allSettled(lastWrites.values());
    },
  };
}
