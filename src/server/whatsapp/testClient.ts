/** For tests: stands where WhatsApp would be. Shops pair, lose their connection, are logged out and get messages. */
import { nowMs } from "../../shared/clock.ts";
import type { InboundMessage, Link, LinkListener, WhatsAppClient } from "./link/client.ts";
import type { LinkKeys } from "./link/keys.ts";

export interface SentMessage {
  shop: string;
  phone: string;
  text: string;
}

export class TestConnection implements Link {
  hasEnded = false;
  constructor(
    readonly keys: LinkKeys,
    readonly listener: LinkListener,
    private readonly world: TestWhatsApp,
  ) {}

  get shop(): string {
    return this.keys.shop;
  }
  /** The phone scans the code; from then on there are keys that restore the link. */
  async pair(phone = "919826041200"): Promise<void> {
    if (!this.hasEnded) await this.keys.write("creds", JSON.stringify({ phone }));
    this.listener.onOpen({ phone, name: "Asha" });
  }
  drop(): void {
    this.listener.onClose({ isLoggedOut: false });
  }
  deliver(message: Partial<InboundMessage> & { text: string }): void {
    const id = `message ${++this.world.deliveries}`;
    this.listener.onMessages([{ id, phone: "919811100011", name: "Ravi", sentAt: new Date(nowMs()), ...message }]);
  }

  async sendText(phone: string, text: string): Promise<void> {
    if (this.hasEnded || this.world.isDown) throw new Error("Connection Closed");
    this.world.sent.push({ shop: this.shop, phone, text });
  }
  async sendDocument(phone: string, { fileName }: { fileName: string }): Promise<void> {
    await this.sendText(phone, fileName);
  }
  async logOut(): Promise<void> {
    this.world.loggedOut.push(this.shop);
  }
  async end(): Promise<void> {
    if (this.hasEnded) return;
    this.hasEnded = true;
    // The real client reports the end of a connection also to the one who asked for it.
    this.listener.onClose({ isLoggedOut: false });
  }
}

export class TestWhatsApp implements WhatsAppClient {
  readonly connections: TestConnection[] = [];
  readonly sent: SentMessage[] = [];
  readonly loggedOut: string[] = [];
  deliveries = 0;
  isDown = false;
  /** Set to keep a start under way until it is called. */
  slowStart?: Promise<void>;

  async connect(keys: LinkKeys, listener: LinkListener): Promise<Link> {
    await this.slowStart;
    const connection = new TestConnection(keys, listener, this);
    this.connections.push(connection);
    if (await keys.read("creds")) setImmediate(() => void connection.pair());
    else setImmediate(() => listener.onPairingCode(`code ${this.connections.length}`));
    return connection;
  }

  /** The newest connection of a shop. */
  of(shop: string): TestConnection {
    const found = this.connections.findLast((connection) => connection.shop === shop);
    if (!found) throw new Error(`${shop} has no connection.`);
    return found;
  }
}
