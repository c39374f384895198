/** Speaks to WhatsApp as a linked device, through the multi-device client. Loaded when the first shop links. */
import type { SocketConfig, WAMessage } from "@whiskeysockets/baileys";
import type { InboundMessage, Link, LinkListener, WhatsAppClient } from "./client.ts";
import { openCredentials } from "./credentials.ts";
import type { LinkKeys } from "./keys.ts";

/** A bundle would load a client that stands among the imports with the server, which starts a third faster without. */
const {
  default: makeSocket,
  DisconnectReason,
  fetchLatestWaWebVersion,
  isLidUser,
  isPnUser,
  jidDecode,
  jidEncode,
  normalizeMessageContent,
} = await import("@whiskeysockets/baileys");

const silent: SocketConfig["logger"] = {
  level: "silent",
  child: () => silent,
  trace: () => {},
  debug: () => {},
  info: () => {},
  warn: () => {},
  error: () => {},
};

export const baileysClient: WhatsAppClient = {
  async connect(keys: LinkKeys, listener: LinkListener): Promise<Link> {
    const credentials = await openCredentials(keys);
    // The lookup gets five seconds at most. Its version is passed on only with `isLatest`;
    // otherwise the client runs with its own default.
    const { version, isLatest } = await fetchLatestWaWebVersion({ signal: AbortSignal.timeout(5_000) });
    const socket = makeSocket({
      auth: credentials.state,
      ...(isLatest && { version }),
      logger: silent,
      browser: ["Quenvo Rezu", "Chrome", "1.3.2"],
      syncFullHistory: false,
      markOnlineOnConnect: false,
    });

    // No await stands between making the socket and adding these handlers, so no network event
    // slips by. `save` writes the whole credentials object, whatever the event holds, and since
    // nobody awaits the handler, a failed write is caught here.
    socket.ev.on("creds.update", () => {
      credentials.save().catch((error) => console.error("[WhatsApp] A link's credentials were not saved:", error));
    });
    socket.ev.on("messages.upsert", async ({ messages }) => {
      const read = await Promise.all(messages.map((message) => readMessage(message, findNumber)));
      listener.onMessages(read.filter((message) => message !== undefined));
    });
    socket.ev.on("connection.update", async ({ qr, connection, lastDisconnect }) => {
      if (qr) listener.onPairingCode(qr);
      if (connection === "open") {
        listener.onOpen({ phone: digitsOf(socket.user?.id), name: socket.user?.name });
      }
      // Writes under way finish and later ones are dropped before the listener hears of the end:
      // `ShopLink` may then delete the keys or connect with them anew, and a late write would
      // interfere.
      if (connection === "close") {
        await credentials.close();
        listener.onClose({ isLoggedOut: statusOf(lastDisconnect?.error) === DisconnectReason.loggedOut });
      }
    });

    /** A sender may be known by a private id only; the client remembers whose it is. */
    const findNumber = async ({ remoteJid, remoteJidAlt }: WAMessage["key"]) => {
      // An address with a phone number wins, whichever field holds it. One that is neither that
      // nor a private id ends in an empty text without a lookup.
      const open = [remoteJid, remoteJidAlt].find((address) => address && isPnUser(address));
      if (open || !remoteJid || !isLidUser(remoteJid)) return digitsOf(open);
      return digitsOf(await socket.signalRepository.lidMapping.getPNForLID(remoteJid));
    };
    // Numbers found on WhatsApp, remembered for this connection, so later messages skip the
    // question. A refused number isn't kept and is asked about again.
    const reached = new Set<string>();
    const reach = async (phone: string): Promise<string> => {
      const address = jidEncode(phone, "s.whatsapp.net");
      if (reached.has(phone)) return address;
      // A number without WhatsApp takes a message silently, and the shop would believe that it arrived.
      const accounts = await socket.onWhatsApp(address);
      // Only an empty list means no; an undefined answer lets the message go out.
      if (accounts?.length === 0) throw new Error("This number is not on WhatsApp.");
      reached.add(phone);
      return address;
    };
    return {
      sendText: async (phone, text) => void (await socket.sendMessage(await reach(phone), { text })),
      sendDocument: async (phone, { content, mimeType = "application/pdf", fileName, caption = "" }) => {
        const document = Buffer.from(content);
        await socket.sendMessage(await reach(phone), { document, mimetype: mimeType, fileName, caption });
      },
      logOut: () => socket.logout(),
      // Credentials close first, so what the socket still reports while ending is no longer
      // written.
      end: async () => {
        await credentials.close();
        await socket.end(undefined);
      },
    };
  },
};

/**
 * The status is looked for under `output`, then under `data`. Without either it is 0, which is not
 * `loggedOut`, so `ShopLink` takes the end for a lost connection and reconnects.
 */
const statusOf = (error: unknown): number => {
  const { output, data } = (error ?? {}) as { output?: { statusCode?: number }; data?: { statusCode?: number } };
  return output?.statusCode ?? data?.statusCode ?? 0;
};

const digitsOf = (address: string | null | undefined): string => jidDecode(address ?? "")?.user ?? "";

async function readMessage(
  { key, message, pushName, messageTimestamp }: WAMessage,
  findNumber: (key: WAMessage["key"]) => Promise<string>,
): Promise<InboundMessage | undefined> {
  const text = textOf(message);
  if (key.fromMe || !key.id || !text) return undefined;
  // Groups and status updates have addresses of other kinds and so no number.
  const phone = await findNumber(key).catch(() => "");
  if (!phone) return undefined;
  // WhatsApp counts in seconds, `Date` in milliseconds: 1700000000 becomes 1700000000000.
  return { id: key.id, phone, name: pushName || undefined, text, sentAt: new Date(Number(messageTimestamp) * 1000) };
}

function textOf(sent: WAMessage["message"]): string {
  // Chats whose messages disappear wrap them once more.
  const message = normalizeMessageContent(sent);
  const list = message?.listResponseMessage;
  // The first text that isn't empty counts. A list answer gives its row id before its title, since
  // `parseCustomerOrderSelection` finds a dish by an id such as `menu_item_dish_3`.
  const texts = [
    message?.conversation,
    message?.extendedTextMessage?.text,
    message?.buttonsResponseMessage?.selectedDisplayText,
    message?.templateButtonReplyMessage?.selectedDisplayText,
    list?.singleSelectReply?.selectedRowId,
    list?.title,
  ];
  return (texts.find(Boolean) ?? "").trim();
}
