import type { LinkKeys } from "./keys.ts";

/**
 * What a shop's link asks of whoever speaks WhatsApp's protocol. A phone is the digits of a number with its
 * country code, such as `919826041200`.
 */
export interface WhatsAppClient {
  /** Connects with the keys of an earlier link; without any, a pairing code follows. */
  connect(keys: LinkKeys, listener: LinkListener): Promise<Link>;
}

export interface LinkListener {
  /** A text to be shown as QR code and scanned by the shop's phone; each new one replaces the last. */
  onPairingCode(code: string): void;
  onOpen(account: { phone: string; name?: string }): void;
  /** The connection is over, whoever ended it. After `isLoggedOut` the credentials are worth nothing. */
  onClose(end: { isLoggedOut: boolean }): void;
  onMessages(messages: InboundMessage[]): void;
}

/** A text from one person; group chats, status updates and the shop's own messages are never among them. */
export interface InboundMessage {
  id: string;
  phone: string;
  name?: string;
  text: string;
  sentAt: Date;
}

export interface OutboundDocument {
  content: Uint8Array;
  mimeType?: string;
  fileName: string;
  caption?: string;
}

export interface Link {
  /** Both settle once the message is on its way and throw when it is not. */
  sendText(phone: string, text: string): Promise<void>;
  sendDocument(phone: string, document: OutboundDocument): Promise<void>;
  /** Takes this server off the phone's list of linked devices. */
  logOut(): Promise<void>;
  /** Closes the connection and keeps the link; afterwards no key is written any more. */
  end(): Promise<void>;
}
