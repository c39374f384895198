/**
 * One guest's phone at one table. It reads the menu, sends an order once and lets it be changed while the server allows
 * that. Other phones at the table order for themselves; this one knows its own order by the id that came with it.
 */
import { nowMs } from "../../shared/clock.ts";
import type { DishPortion } from "../../utils/restaurantOmniEngine/types.ts";
import {
  type Cart,
  type CartLine,
  cartOf,
  countOf,
  isSameOrder,
  joined,
  lineOf,
  without,
  withPlates,
  withPricesOf,
} from "./cart.ts";
import { keepOrder, keptOrder } from "./keptOrder.ts";
import {
  type Answer,
  askForMenu,
  confirmOrder,
  type GuestOrder,
  type OpenTicket,
  type OrderTaken,
  type PublicDish,
  type PublicTableMenu,
  type Refusal,
  sendOrder,
  type TableAddress,
} from "./requests.ts";

export interface GuestDetails {
  name: string;
  phone: string;
  note: string;
}

export interface TableState {
  menu: (PublicTableMenu & { menu: PublicDish[]; categories: string[] }) | undefined;
  isLoading: boolean;
  /** Why there is no menu yet. */
  trouble: string;
  /** This phone's last order; locked once it is `CONFIRMED`. */
  order: GuestOrder | null;
  /** The cart is a change of that order. */
  isEditing: boolean;
  cart: Cart;
  guest: GuestDetails;
  isCartOpen: boolean;
  /** While nobody knows whether the order has arrived, it is being looked for. */
  sending: "" | "SENDING" | "LOOKING";
  isConfirming: boolean;
  /** What became of the last try to order, when it failed. */
  message: string;
  placed: { kotNumber: number; tableLabel: string; itemsCount: number } | undefined;
}

const pollMs = 5_000;
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

export class TableDesk {
  readonly #table: TableAddress;
  readonly #listeners = new Set<() => void>();
  #state: TableState;
  /** What the entry of the page has asked while the code of this screen was on its way. */
  #firstAnswer: Promise<Answer<PublicTableMenu>> | undefined;
  #serverAheadMs = 0;
  /** Calls are numbered: an answer older than what is known already changes nothing. */
  #lastAsked = 0;
  #lastHeard = 0;
  #waiting = 0;
  #isOpen = false;
  #windowTimer: ReturnType<typeof setTimeout> | undefined;
  #confirmedId = "";

  constructor(table: TableAddress, firstAnswer?: Promise<Answer<PublicTableMenu>>) {
    this.#table = table;
    this.#firstAnswer = firstAnswer;
    this.#state = {
      menu: undefined,
      isLoading: true,
      trouble: "",
      order: keptOrder(table),
      isEditing: false,
      cart: [],
      guest: { name: "", phone: "", note: "" },
      isCartOpen: false,
      sending: "",
      isConfirming: false,
      message: "",
      placed: undefined,
    };
  }

  readonly read = (): TableState => this.#state;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  #set(changes: Partial<TableState>): void {
    this.#state = { ...this.#state, ...changes };
    for (const listener of this.#listeners) listener();
  }

  /** Begins to follow the table; answers the way to stop. */
  readonly open = (): (() => void) => {
    this.#isOpen = true;
    void this.load();
    const poll = () => {
      // A phone in the pocket needs no menu, and a slow line no second question before the first is answered.
      if (this.#waiting === 0 && document.visibilityState !== "hidden") void this.#look();
    };
    const timer = setInterval(poll, pollMs);
    document.addEventListener("visibilitychange", poll);
    window.addEventListener("online", poll);
    return () => {
      this.#isOpen = false;
      clearInterval(timer);
      clearTimeout(this.#windowTimer);
      document.removeEventListener("visibilitychange", poll);
      window.removeEventListener("online", poll);
    };
  };

  /** The first load, and the guest's own try after it has failed. */
  readonly load = async (): Promise<void> => {
    this.#set({ isLoading: true });
    const answer = await this.#look();
    const trouble = answer?.success ? "" : answer?.message || "Unable to connect to restaurant menu.";
    this.#set({ isLoading: false, trouble: this.#state.menu ? "" : trouble });
  };

  async #look(): Promise<Answer<PublicTableMenu>> {
    const turn = ++this.#lastAsked;
    const { order, menu } = this.#state;
    const first = this.#firstAnswer;
    this.#firstAnswer = undefined;
    this.#waiting += 1;
    const answer = await (first ?? askForMenu(this.#table, order?.sessionId, menu?.menuVersion));
    this.#waiting -= 1;
    if (answer?.success && this.#isOpen && turn > this.#lastHeard) {
      this.#lastHeard = turn;
      this.#hear(answer);
    }
    return answer;
  }

  #hear(answer: PublicTableMenu & { serverAheadMs?: number }): void {
    this.#serverAheadMs = answer.serverAheadMs ?? this.#serverAheadMs;
    const { menu: known, cart } = this.#state;
    const { menu: dishes = known?.menu ?? [], categories = known?.categories ?? [] } = answer;
    const menu = { ...answer, menu: dishes, categories };
    this.#set({ menu, trouble: "", ...(answer.menu && cart.length > 0 && { cart: withPricesOf(cart, answer.menu) }) });
    this.#hearOrder(answer.qrSession);
  }

  #hearOrder(told: PublicTableMenu["qrSession"]): void {
    const { order, menu } = this.#state;
    if (told && "sessionId" in told) {
      const ticket = ticketOf(told, menu?.tableActiveKots);
      const isCooking = !!ticket && ticket.status !== "NEW";
      this.#follow(isCooking ? { ...told, status: "CONFIRMED" } : told);
    } else if (order) {
      // Somebody else at the table has ordered since. This order stays in the kitchen; only the waiter can change it.
      this.#follow(told && ticketOf(order, menu?.tableActiveKots) ? { ...order, status: "CONFIRMED" } : null);
    }
  }

  /** Keeps the phone's own order and watches its time on the server's clock. */
  #follow(order: GuestOrder | null): void {
    clearTimeout(this.#windowTimer);
    const isOver = order?.status === "EDITABLE" && this.secondsLeft(order) === 0;
    const next = isOver ? { ...order, status: "CONFIRMED" as const } : order;
    keepOrder(this.#table, next);
    this.#set({ order: next });
    if (next?.status !== "EDITABLE") this.#endEditing();
    else this.#windowTimer = setTimeout(() => this.#follow(next), this.#msLeft(next) - 999);
    if (isOver) void this.#confirmOnce(order.sessionId);
  }

  #msLeft = (order: GuestOrder): number => Date.parse(order.editExpiresAt) - nowMs() - this.#serverAheadMs;

  readonly secondsLeft = (order: GuestOrder): number => Math.max(0, Math.floor(this.#msLeft(order) / 1000) || 0);

  async #confirmOnce(sessionId: string): Promise<void> {
    if (this.#confirmedId === sessionId) return;
    this.#confirmedId = sessionId;
    // The server confirms it by itself too, so a lost call does no harm.
    await confirmOrder(this.#table, sessionId);
    await this.#look();
  }

  readonly confirmNow = async (): Promise<void> => {
    const { order, isConfirming } = this.#state;
    if (isConfirming || order?.status !== "EDITABLE") return;
    this.#set({ isConfirming: true });
    const answer = await confirmOrder(this.#table, order.sessionId);
    this.#set({ isConfirming: false });
    if (!answer?.success || !answer.qrSession) return;
    this.#lastHeard = ++this.#lastAsked;
    this.#hearOrder(answer.qrSession);
    void this.#look();
  };

  readonly add = (dish: PublicDish, portion: DishPortion): void => {
    if (dish.isAvailable) this.#set({ cart: withPlates(this.#state.cart, lineOf(dish, portion)), message: "" });
  };

  readonly change = (line: CartLine, more: number): void =>
    this.#set({ cart: withPlates(this.#state.cart, line, more), message: "" });

  readonly describe = (guest: Partial<GuestDetails>): void => this.#set({ guest: { ...this.#state.guest, ...guest } });

  readonly showCart = (isCartOpen: boolean): void => this.#set({ isCartOpen });
  readonly closeBanner = (): void => this.#set({ placed: undefined });

  /** Dishes picked since the order was sent join the change, because a guest who adds them here wants them. */
  readonly startEditing = (): void => {
    const { order, isEditing, cart, guest } = this.#state;
    if (order?.status !== "EDITABLE") return;
    if (isEditing) {
      this.showCart(true);
      return;
    }
    this.#set({
      isEditing: true,
      isCartOpen: true,
      message: "",
      cart: joined(cartOf(order), cart),
      guest: {
        name: order.customerName ?? guest.name,
        phone: order.customerPhone ?? guest.phone,
        note: order.note ?? guest.note,
      },
    });
  };

  /** What is ordered already leaves the cart: the next tap on its button would order it again. */
  #endEditing(): void {
    const { isEditing, order, cart, isCartOpen, sending } = this.#state;
    if (!isEditing || sending) return;
    const rest = order ? without(cart, order.items) : cart;
    const newOnes = rest.length > 0 ? " What you added is still here: send it as a new order." : "";
    const message = `Your order can't be changed any more and stays as it was.${newOnes}`;
    this.#set({ isEditing: false, cart: rest, message: isCartOpen ? message : "" });
  }

  /** Sends the cart as a new order, or as the change of the open one. */
  readonly send = async (): Promise<void> => {
    const { cart, guest, order, isEditing, sending } = this.#state;
    if (sending || cart.length === 0) return;
    const edited = isEditing && order?.status === "EDITABLE" ? order : undefined;
    this.#set({ sending: "SENDING", message: "" });
    const sentMs = nowMs() + this.#serverAheadMs;
    const answer = await sendOrder(this.#table, edited ? "PUT" : "POST", {
      ...(order?.sessionId && { sessionId: order.sessionId }),
      items: cart.map(({ dishId, portion, qty }) => ({ dishId, portion, qty })),
      ...bodyOf(guest, !!edited),
    });
    // A menu answer that was under way meanwhile does not know this order.
    this.#lastHeard = ++this.#lastAsked;
    if (answer?.success) this.#taken(answer, cart);
    else if (answer) this.#refused(answer, edited);
    else await this.#findOut(cart, sentMs, edited);
    this.#set({ sending: "" });
    if (this.#state.order?.status !== "EDITABLE") this.#endEditing();
    if (this.#isOpen) void this.#look();
  };

  #taken({ kot, qrSession, table }: OrderTaken, sent: Cart): void {
    const { menu, cart, guest } = this.#state;
    this.#set({
      placed: {
        kotNumber: kot?.kotNumber ?? qrSession.kotNumber ?? 1,
        tableLabel: table?.label || menu?.table.label || this.#table.tableId,
        itemsCount: countOf(qrSession.items),
      },
      isEditing: false,
      isCartOpen: false,
      cart: without(cart, sent),
      guest: { ...guest, note: "" },
    });
    this.#hearOrder(qrSession);
  }

  #refused(refusal: Refusal, edited: GuestOrder | undefined): void {
    this.#set({ message: plainWords[refusal.error] ?? (refusal.message || "Unable to place order.") });
    const isLocked = refusal.error === "QR_ORDER_LOCKED" || refusal.error === "SESSION_MISMATCH";
    if (edited && isLocked) this.#follow({ ...edited, status: "CONFIRMED" });
  }

  /** The answer was lost, maybe after the kitchen had the order. Sending it again could cook everything twice. */
  async #findOut(sent: Cart, sentMs: number, edited: GuestOrder | undefined): Promise<void> {
    this.#set({ sending: "LOOKING" });
    const lastNumber = this.#state.order?.kotNumber;
    // The clocks of phone and server are compared over the same slow line.
    const isNew = ({ kotNumber, createdAt }: OpenTicket) =>
      kotNumber !== lastNumber && Date.parse(createdAt) > sentMs - 2_000;
    const isThisOrder = (ticket: OpenTicket) =>
      (edited ? ticket.kotNumber === edited.kotNumber : isNew(ticket)) && isSameOrder(sent, ticket.items);

    for (let looks = 0; looks < 2 && this.#isOpen; ) {
      await wait(looks === 0 ? 1_000 : 4_000); // twice, since a slow line may still be carrying it
      const answer = await this.#look();
      if (!answer?.success) continue;
      const ticket = answer.tableActiveKots.find(isThisOrder);
      const order = edited ? (this.#state.order ?? edited) : ticket && orderOf(ticket, sent);
      if (ticket && order) return this.#taken({ qrSession: order }, sent);
      looks += 1;
    }
    this.#set({ message: "Your order did not reach the kitchen. Please check the internet and send it again." });
  }
}

/** The id that allows changes was lost with the answer; from here on only the waiter can change this order. */
const orderOf = ({ kotNumber, createdAt }: OpenTicket, sent: Cart): GuestOrder => ({
  sessionId: "",
  startedAt: createdAt,
  editExpiresAt: createdAt,
  status: "CONFIRMED",
  kotNumber,
  items: sent,
});

const ticketOf = ({ kotNumber }: { kotNumber: number }, tickets: readonly OpenTicket[] = []): OpenTicket | undefined =>
  tickets.find((ticket) => ticket.kotNumber === kotNumber);

/** In a change an empty text takes the former one away; in a new order it is left out. */
function bodyOf({ name, phone, note }: GuestDetails, isEdit: boolean) {
  const texts = { customerName: name.trim(), customerPhone: phone.trim(), note: note.trim() };
  return isEdit ? texts : Object.fromEntries(Object.entries(texts).filter(([, text]) => text));
}

/** Where the server speaks to programs, a guest reads this. */
const plainWords: Record<string, string> = {
  RESTAURANT_NOT_FOUND: "This restaurant takes no orders here right now. Please ask the waiter.",
  TABLE_NOT_FOUND: "This table's code is not known any more. Please ask the waiter.",
  INVALID_ITEMS: "These dishes are not on the menu any more. Please choose again.",
  RATE_LIMIT_EXCEEDED: "Too many orders at once. Please wait a minute and try again.",
};
