/**
 * One guest's phone at one table. It reads the menu, sends an order once and lets it be changed while the server allows
 * that. Other phones at the table order for themselves; this one knows its own order by the id that came with it.
 */
import { nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import type { DishPortion } from "../../utils/restaurantOmniEngine/types.ts";
import {
  type Cart,
  type CartLine,
  cartOf,
  countOf,
  joined,
  lineOf,
  without,
  withPlates,
  withPricesOf,
} from "./cart.ts";
import { type GuestDetails, keepOrder, keepOrderUnderWay, keptOrder, orderUnderWay } from "./keptOrder.ts";
import {
  type Answer,
  askForMenu,
  confirmOrder,
  type GuestOrder,
  type OrderBody,
  type OrderTaken,
  type PublicDish,
  type PublicTableMenu,
  type Refusal,
  type SharedOrder,
  sendOrder,
  type TableAddress,
} from "./requests.ts";

export interface TableState {
  menu: (PublicTableMenu & { menu: PublicDish[]; categories: string[] }) | undefined;
  isLoading: boolean;
  /** Why there is no menu yet. */
  trouble: string;
  /** This phone's last order; locked once it is `CONFIRMED`. */
  order: GuestOrder | null;
  /** The table's last order while this phone has none: another one sent it, and may change it. */
  tableOrder: SharedOrder | null;
  /** The cart is a change of that order. */
  isEditing: boolean;
  cart: Cart;
  guest: GuestDetails;
  isCartOpen: boolean;
  /** Sent again while no answer comes: nobody knows then whether the order has arrived. */
  sending: "" | "SENDING" | "AGAIN";
  isConfirming: boolean;
  /** What became of the last try to order, when it failed. */
  message: string;
  placed: { kotNumber: number; tableLabel: string; itemsCount: number } | undefined;
}

const pollMs = 5_000;
const newOrderKey = () => newId("order", 16);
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
  /** Stays with the cart until the kitchen has answered, so that it is cooked once however often it is sent. */
  #orderKey: string;
  /** The kitchen may have the cart already as an order of its own. */
  #isUnheard: boolean;

  constructor(table: TableAddress, firstAnswer?: Promise<Answer<PublicTableMenu>>) {
    this.#table = table;
    this.#firstAnswer = firstAnswer;
    // The phone closed the page, or the guest opened it anew, before the kitchen had answered.
    const underWay = orderUnderWay(table);
    this.#orderKey = underWay?.orderKey ?? newOrderKey();
    this.#isUnheard = !!underWay;
    this.#state = {
      menu: undefined,
      isLoading: true,
      trouble: "",
      order: keptOrder(table),
      tableOrder: null,
      isEditing: false,
      cart: underWay?.cart ?? [],
      guest: underWay?.guest ?? { name: "", phone: "", note: "" },
      isCartOpen: !!underWay,
      sending: "",
      isConfirming: false,
      message: underWay ? noAnswer : "",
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
    // Paid, or cancelled: the news of it is old.
    if (!answer.qrSession && answer.tableActiveKots.length === 0) this.#set({ placed: undefined });
  }

  /** Orders of other phones at the table come without their id. */
  #hearOrder(told: PublicTableMenu["qrSession"]): void {
    const ticket = this.#state.menu?.tableActiveKots.find(({ kotNumber }) => kotNumber === told?.kotNumber);
    const isCooking = !!ticket && ticket.status !== "NEW";
    const order = told && isCooking ? { ...told, status: "CONFIRMED" as const } : told;
    const own = order && "sessionId" in order ? (order as GuestOrder) : undefined;
    this.#set({ tableOrder: own ? null : order });
    if (own) this.#follow(own);
    else if (this.#state.order) this.#follow(null);
  }

  /** Keeps the phone's own order and watches its time on the server's clock. */
  #follow(order: GuestOrder | null): void {
    clearTimeout(this.#windowTimer);
    const isOver = order?.status === "EDITABLE" && this.secondsLeft(order) === 0;
    const next = isOver ? { ...order, status: "CONFIRMED" as const } : order;
    // Paid while the guest was changing it: the kitchen has it all the same.
    const ordered = next ?? this.#state.order;
    keepOrder(this.#table, next);
    this.#set({ order: next });
    if (next?.status !== "EDITABLE") this.#endEditing(ordered);
    else this.#windowTimer = setTimeout(() => this.#follow(next), this.#msLeft(next) - 999);
    if (isOver) void this.#confirmOnce(order.sessionId);
  }

  #msLeft = (order: SharedOrder): number => Date.parse(order.editExpiresAt) - nowMs() - this.#serverAheadMs;

  readonly secondsLeft = (order: SharedOrder): number => Math.max(0, Math.floor(this.#msLeft(order) / 1000) || 0);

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
    if (isEditing || (this.#isUnheard && cart.length > 0)) {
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
  #endEditing(ordered: GuestOrder | null | undefined): void {
    const { isEditing, cart, isCartOpen, sending } = this.#state;
    if (!isEditing || sending) return;
    const rest = ordered ? without(cart, ordered.items) : cart;
    const newOnes = rest.length > 0 ? " What you added is still here: send it as a new order." : "";
    const message = `Your order can't be changed any more and stays as it was.${newOnes}`;
    this.#set({ isEditing: false, cart: rest, message: isCartOpen ? message : "" });
  }

  /** Sends the cart as a new order, or as the change of the open one. */
  readonly send = async (): Promise<void> => {
    const { cart, guest, order, isEditing, sending } = this.#state;
    if (sending || cart.length === 0) return;
    const edited = isEditing && order?.status === "EDITABLE" ? order : undefined;
    // The next good news comes into sight anew, also below the last one.
    this.#set({ sending: "SENDING", message: "", placed: undefined });
    if (!edited) keepOrderUnderWay(this.#table, { orderKey: this.#orderKey, cart, guest });
    const answer = await this.#sendUntilHeard(edited ? "PUT" : "POST", {
      orderKey: this.#orderKey,
      ...(order?.sessionId && { sessionId: order.sessionId }),
      items: cart.map(({ dishId, portion, qty }) => ({ dishId, portion, qty })),
      ...bodyOf(guest, !!edited),
    });
    this.#isUnheard = !answer && !edited;
    if (answer) keepOrderUnderWay(this.#table, undefined);
    // A menu answer that was under way meanwhile does not know this order.
    this.#lastHeard = ++this.#lastAsked;
    if (answer?.success) this.#taken(answer);
    else if (answer) this.#refused(answer, edited);
    else this.#set({ message: noAnswer });
    this.#set({ sending: "" });
    if (this.#state.order?.status !== "EDITABLE") this.#endEditing(this.#state.order ?? order);
    if (this.#isOpen) void this.#look();
  };

  /** A lost answer may belong to an order that the kitchen has: the server knows its key and answers again. */
  async #sendUntilHeard(method: "POST" | "PUT", order: OrderBody): Promise<Answer<OrderTaken>> {
    for (const pauseMs of [1_000, 4_000]) {
      const answer = await sendOrder(this.#table, method, order);
      if (answer || !this.#isOpen) return answer;
      this.#set({ sending: "AGAIN" });
      await wait(pauseMs);
    }
    return sendOrder(this.#table, method, order);
  }

  #taken({ kot, qrSession, table }: OrderTaken): void {
    const { menu, cart, guest } = this.#state;
    const ordered = qrSession?.items ?? kot?.items ?? [];
    const rest = without(cart, ordered);
    this.#orderKey = newOrderKey();
    this.#set({
      placed: {
        kotNumber: kot?.kotNumber ?? qrSession?.kotNumber ?? 1,
        tableLabel: table?.label || menu?.table.label || this.#table.tableId,
        itemsCount: countOf(ordered),
      },
      isEditing: false,
      // Picked after a first try whose answer was lost.
      isCartOpen: rest.length > 0,
      message:
        rest.length > 0 ? "Your order has reached the kitchen without these dishes. Send them as a new one." : "",
      cart: rest,
      guest: { ...guest, note: "" },
    });
    this.#hearOrder(qrSession);
  }

  #refused(refusal: Refusal, edited: GuestOrder | undefined): void {
    this.#set({ message: plainWords[refusal.error] ?? (refusal.message || "Unable to place order.") });
    const isLocked = refusal.error === "QR_ORDER_LOCKED" || refusal.error === "SESSION_MISMATCH";
    if (edited && isLocked) this.#follow({ ...edited, status: "CONFIRMED" });
  }
}

const noAnswer =
  "The kitchen did not answer. Please check the internet and send your order again: it will be cooked only once.";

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
