/** A link's keys as the client wants them: written one after the other, and none after the connection has ended. */
import type { AuthenticationState, SignalDataTypeMap } from "@whiskeysockets/baileys";
import type { LinkKeys } from "./keys.ts";

const { BufferJSON, initAuthCreds, proto } = await import("@whiskeysockets/baileys");

export interface Credentials {
  state: AuthenticationState;
  save(): Promise<void>;
  /** Waits for everything reported so far; what a dying connection still reports is dropped. */
  close(): Promise<void>;
}

export async function openCredentials(keys: LinkKeys): Promise<Credentials> {
  let isClosed = false;
  const lastWrites = new Map<string, Promise<void>>();

  const read = async (name: string) => {
    await lastWrites.get(name);
    const text = await keys.read(name);
    return text ? JSON.parse(text, BufferJSON.reviver) : null;
  };
  /** Changes of one key happen in their order; different keys side by side. */
  const write = (name: string, value: unknown): Promise<void> => {
    if (isClosed) return Promise.resolve();
    const text = value ? JSON.stringify(value, BufferJSON.replacer) : "";
    const writing = (lastWrites.get(name) ?? Promise.resolve())
      .catch(() => undefined)
      .then(() => keys.write(name, text));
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
