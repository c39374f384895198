/**
 * One shop's own WhatsApp number with this server as a linked device. The link outlives restarts and lost
 * connections and ends only when the phone or the shop ends it.
 */
import QRCode from "qrcode";
import type { Lease } from "../../../db/leases.ts";
import type { WhatsAppSessionStatus } from "../../../shared/whatsapp.ts";
import type { InboundMessage, Link, LinkListener, WhatsAppClient } from "./client.ts";
import type { LinkKeys } from "./keys.ts";

export const reconnectAfterMs = 3500;
const loggedOut = "Session logged out from phone. Scan QR again to reconnect.";

export interface ShopLinkOptions {
  keys: LinkKeys;
  /** Of several servers one holds a shop's link; nothing when it is another one. */
  claim(): Promise<Lease | undefined>;
  client(): Promise<WhatsAppClient>;
  /** Asked before every connection: a shop that is gone is not linked again. */
  mayConnect(): Promise<boolean>;
  receive(messages: InboundMessage[]): void;
}

export class ShopLink {
  status: WhatsAppSessionStatus["status"] = "DISCONNECTED";
  phoneNumber: string | null = null;
  displayName: string | null = null;
  lastError: string | null = null;

  private qrImage: string | null = null;
  private link?: Link;
  private lease?: Lease;
  private isStarting = false;
  private reconnectTimer?: NodeJS.Timeout;
  /** The start that counts. What the connection of an overtaken one still reports changes nothing. */
  private turn = {};
  /** Connections and credentials are touched by one step at a time. */
  private lastStep: Promise<void> = Promise.resolve();

  constructor(private readonly options: ShopLinkOptions) {}

  get qrDataUrl(): string | null {
    return this.status === "QR_READY" ? this.qrImage : null;
  }
  /** The open connection, through which messages go out. */
  get openLink(): Link | undefined {
    return this.status === "CONNECTED" ? this.link : undefined;
  }

  /** Connects, or shows a new pairing code; settles before the phone has answered. */
  async start(): Promise<void> {
    if (this.isStarting || this.status === "CONNECTED") return;
    const turn = this.takeTurn();
    this.isStarting = true;
    Object.assign(this, { status: "CONNECTING", lastError: null });
    await this.next(() => this.connect(turn));
  }

  /** Ends the link for good, also when it is only just being started. */
  async disconnect(): Promise<void> {
    this.takeTurn();
    this.forget();
    this.lastError = null;
    await this.next(async () => {
      const { link } = this;
      this.link = undefined;
      await link?.logOut().catch(() => undefined);
      await link?.end().catch(() => undefined);
      await this.removeCredentials();
      await this.letGo();
    });
  }

  /** Closes the connection when the server stops; the link is restored when it starts again. */
  async close(): Promise<void> {
    this.takeTurn();
    this.status = "DISCONNECTED";
    await this.next(async () => {
      await this.endConnection();
      await this.letGo();
    });
  }

  private takeTurn(): object {
    clearTimeout(this.reconnectTimer);
    this.isStarting = false;
    this.turn = {};
    return this.turn;
  }

  private next(step: () => Promise<void>): Promise<void> {
    this.lastStep = this.lastStep.then(step);
    return this.lastStep;
  }

  private async connect(turn: object): Promise<void> {
    if (turn !== this.turn) return;
    try {
      await this.endConnection();
      const { client, keys, mayConnect } = this.options;
      if (!(await mayConnect())) throw new Error("This shop is closed.");
      await this.hold();
      const connection = await (await client()).connect(keys, this.listener(turn));
      if (turn === this.turn) this.link = connection;
      else await connection.end();
    } catch (error) {
      if (turn !== this.turn) return;
      this.status = "DISCONNECTED";
      this.lastError = (error as Error).message || "Unable to start WhatsApp WebSocket session.";
    } finally {
      if (turn === this.turn) this.isStarting = false;
    }
  }

  private async hold(): Promise<void> {
    if (this.lease && !this.lease.lost.aborted) return;
    const lease = await this.options.claim();
    if (!lease) throw new Error("Another server is connecting this shop. Please try again.");
    this.lease = lease;
    // Two connections with the same keys would end the link.
    lease.lost.addEventListener("abort", () => {
      if (this.lease === lease) void this.close();
    });
  }

  private async letGo(): Promise<void> {
    const { lease } = this;
    this.lease = undefined;
    await lease?.release();
  }

  private listener(turn: object): LinkListener {
    const whileCurrent =
      <Args extends unknown[]>(act: (...args: Args) => void) =>
      (...args: Args) => {
        if (turn === this.turn) act(...args);
      };
    return {
      onPairingCode: whileCurrent((code) => void this.showCode(code, turn)),
      onOpen: whileCurrent(({ phone, name }) => {
        this.forget();
        this.status = "CONNECTED";
        this.phoneNumber = phone ? `+${phone}` : null;
        this.displayName = name || "WhatsApp Connected";
        this.lastError = null;
      }),
      onClose: whileCurrent(({ isLoggedOut }) => {
        this.takeTurn();
        this.lastError = null;
        if (isLoggedOut) {
          this.forget();
          this.lastError = loggedOut;
          void this.next(async () => {
            await this.endConnection();
            await this.removeCredentials();
            await this.letGo();
          });
        } else {
          this.status = "CONNECTING";
          this.reconnectTimer = setTimeout(() => void this.start(), reconnectAfterMs);
        }
      }),
      onMessages: whileCurrent((messages) => this.options.receive(messages)),
    };
  }

  private async showCode(code: string, turn: object): Promise<void> {
    try {
      const image = await QRCode.toDataURL(code, { width: 280, margin: 1 });
      if (turn !== this.turn || this.status === "CONNECTED") return;
      this.qrImage = image;
      this.status = "QR_READY";
      this.lastError = null;
    } catch (error) {
      this.lastError = (error as Error).message || "Failed to render QR code.";
    }
  }

  private forget(): void {
    this.status = "DISCONNECTED";
    this.qrImage = null;
    this.phoneNumber = null;
    this.displayName = null;
  }

  private async endConnection(): Promise<void> {
    const { link } = this;
    this.link = undefined;
    await link?.end().catch(() => undefined);
  }

  private async removeCredentials(): Promise<void> {
    await this.options.keys.removeAll().catch((error) => {
      console.error("[WhatsApp] The credentials of an ended link could not be removed:", error);
    });
  }
}
