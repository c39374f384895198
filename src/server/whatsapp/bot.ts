/** Answers customers on the shop's WhatsApp: the menu, an order that goes to the kitchen, a prepared reply. */
import { billTotals, COUNTERS } from "../../shared/bill.ts";
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { groupIndian, sumOf } from "../../shared/money.ts";
import type { LiveShopProfile, WhatsAppBotLogEntry, WhatsAppShopConfig } from "../../shared/whatsapp.ts";
import { afterClearings } from "../../utils/restaurantOmniEngine/merge/marks.ts";
import type { RestaurantKot, RestaurantOmniState, WhatsAppOrder } from "../../utils/restaurantOmniEngine/types.ts";
import type { OpenBooks } from "../restaurant/books/openBooks.ts";
import { publicGst } from "../restaurant/guestView.ts";
import { changeServerCopy, readBooks } from "../restaurant/snapshots.ts";
import { changeWhatsAppConfig, getTenantWhatsAppButtonConfig } from "./config.ts";
import { formatWhatsAppMenuListMessage, type OrderedLine, parseCustomerOrderSelection, readShopMenu } from "./menu.ts";
import { sendWhatsAppTextMessage } from "./sessions.ts";
import { firstOf, getLiveShopProfileForWhatsApp, realPhone } from "./shopProfile.ts";
import { applyTemplateVariables, lines, rule } from "./templates.ts";

export interface CustomerText {
  customerPhone: string;
  customerName?: string;
  incomingText: string;
  /** False answers the caller only: the owner tries the bot. */
  sendReply: boolean;
}

export interface BotAnswer {
  matchedType: WhatsAppBotLogEntry["matchedType"] | "NONE";
  replyText: string;
  orderNumber?: string;
  orderTotal?: number;
}

export async function processInboundWhatsAppMessage(tenantId: string, message: CustomerText): Promise<BotAnswer> {
  const { customerPhone, customerName, sendReply } = message;
  const incomingText = message.incomingText.trim();
  const config = await getTenantWhatsAppButtonConfig(tenantId);
  const shop = await getLiveShopProfileForWhatsApp(tenantId);
  const { menu, soldOut } = await readShopMenu(tenantId);

  const ordered = parseCustomerOrderSelection(incomingText, menu);
  const missed = parseCustomerOrderSelection(incomingText, soldOut);
  const answer: BotAnswer =
    ordered.length > 0
      ? await takeOrder(tenantId, { ...message, shop, config, ordered, missed })
      : missed.length > 0
        ? { matchedType: "AUTO_REPLY", replyText: lines(soldOutText(missed), askForMenu) }
        : answerInWords(incomingText, config, shop, customerName, () =>
            formatWhatsAppMenuListMessage(shop.shopName, shop.shopAddress, shop.ownerPhone, menu),
          );

  const { matchedType, replyText, orderNumber } = answer;
  if (matchedType === "NONE" || !replyText) return answer;
  if (sendReply) await sendWhatsAppTextMessage(tenantId, customerPhone, replyText);
  const entry: WhatsAppBotLogEntry = {
    id: newId("bot", 4),
    customerPhone,
    customerName,
    incomingText,
    replyText,
    matchedType,
    orderNumber,
    createdAt: nowIso(),
  };
  await changeWhatsAppConfig(tenantId, ({ recentBotLogs }) => ({
    recentBotLogs: [entry, ...recentBotLogs].slice(0, 30),
  }));
  return answer;
}

interface NewOrder extends CustomerText {
  shop: LiveShopProfile;
  config: WhatsAppShopConfig;
  ordered: OrderedLine[];
  /** Asked for as well, but run out. */
  missed: OrderedLine[];
}

/** Silence would leave the customer waiting for food that nobody cooks. */
const soldOutText = (missed: readonly OrderedLine[]): string =>
  `😔 Abhi khatam hai: ${missed.map(({ item }) => item.name).join(", ")}.`;
const askForMenu = "Kuch aur mangwana ho to *menu* likh kar bhejein.";

const rupees = (amount: number): string => groupIndian(amount, "upToThree");

async function takeOrder(tenantId: string, order: NewOrder): Promise<BotAnswer> {
  const { customerPhone, customerName, shop, config, ordered, sendReply } = order;
  const total = sumOf(ordered, ({ item, quantity }) => item.price * quantity);
  // The till adds the tax to these prices, and asks for whole rupees then.
  const { restaurantMeta = {} } = await readBooks(tenantId, ["restaurantMeta"]);
  const bill = billTotals(
    ordered.map(({ item, quantity }) => ({ price: item.price, quantity })),
    { gst: publicGst(restaurantMeta) },
    COUNTERS.toTheRupee,
  );
  const orderTotal = bill.taxOnTop > 0 ? bill.total : total;
  // The customer reads "confirmed" only when a power cut could no longer take the ticket away.
  const orderNumber = await changeServerCopy(tenantId, "whatsapp_bot", (books) => bookTicket(books, order, total), {
    lists: ["whatsappOrders"],
  });

  const summary = ordered.map(
    ({ item, quantity }) => `• ${item.name} × ${quantity} = ₹${rupees(item.price * quantity)}`,
  );
  if (bill.taxOnTop > 0) summary.push(`GST: ₹${groupIndian(bill.taxOnTop, "paise")}`);
  const owner = [config.ownerWhatsAppPhone, config.callPhone, shop.ownerPhone].map((phone) => realPhone(phone ?? ""));
  const alertPhone = firstOf(...owner);
  if (sendReply && alertPhone) {
    void sendWhatsAppTextMessage(
      tenantId,
      alertPhone,
      lines(
        `🔔 *NEW WHATSAPP ORDER (#${orderNumber})*`,
        `👤 Customer: ${customerName || "Customer"} (${customerPhone})`,
        ...[rule, ...summary, rule],
        `*Total: ₹${rupees(orderTotal)}*`,
        "✅ Delivered automatically to Quenvo Live Orders / KDS screen.",
      ),
    );
  }
  const replyText = lines(
    `✅ *Order Confirmed at ${shop.shopName}!*`,
    `🧾 *Order / KOT #${orderNumber}*`,
    ...[rule, ...summary, rule],
    `*Grand Total: ₹${rupees(orderTotal)}*`,
    order.missed.length > 0 && soldOutText(order.missed),
    "Hamari kitchen / counter team ne aapka order receive kar liya hai!",
    shop.ownerPhone !== "" && `📞 For Support & Enquiry: ${shop.ownerPhone}`,
  );
  return { matchedType: "MENU_ORDER", replyText, orderNumber, orderTotal };
}

/** Reads the next ticket number and takes it in one step, so that no two orders share one. */
async function bookTicket(
  books: OpenBooks,
  { customerPhone, customerName, ordered }: NewOrder,
  total: number,
): Promise<string> {
  const kotNumber = books.state.nextKotNumber || 101;
  const createdAt = nowIso();
  const kot: RestaurantKot = {
    id: newId("kot_wa", 4),
    kotNumber,
    tableId: "whatsapp_order",
    tableLabel: `WhatsApp Order (${customerName || customerPhone})`,
    orderType: "PARCEL",
    waiterName: "WhatsApp Bot",
    orderSource: "QR_CUSTOMER",
    items: ordered.map(({ item: { id: dishId, name, isVeg }, quantity: qty }) => ({
      dishId,
      name,
      portion: "FULL",
      qty,
      isVeg,
    })),
    note: `WhatsApp Order · ${customerName || "Customer"} (${customerPhone})`,
    createdAt,
    ...afterClearings(books.state, createdAt),
    qrConfirmed: true,
    qrConfirmedAt: createdAt,
    status: "NEW",
  };
  const orderNumber = `WA-${kotNumber}`;
  const record: WhatsAppOrder = {
    id: kot.id,
    orderNumber,
    kotNumber,
    customerName: customerName || "WhatsApp Customer",
    customerPhone,
    items: ordered.map(({ item: { id: dishId, name, price: unitPrice }, quantity: qty }) => ({
      dishId,
      name,
      qty,
      unitPrice,
    })),
    total,
    createdAt,
    status: "NEW",
  };
  const news: Partial<RestaurantOmniState> = { kots: [kot], whatsappOrders: [record], nextKotNumber: kotNumber + 1 };
  const blank = { tables: [], menu: [], bills: [], khataCustomers: [], kitchenExpenses: [] };
  if (books.head) await books.join(news);
  else books.begin({ ...blank, ...news });
  return orderNumber;
}

const menuWords = ["menu", "order food", "order"];

function answerInWords(
  incomingText: string,
  config: WhatsAppShopConfig,
  shop: LiveShopProfile,
  customerName: string | undefined,
  menuText: () => string,
): BotAnswer {
  const nothing: BotAnswer = { matchedType: "NONE", replyText: "" };
  const said = incomingText.toLowerCase();
  if (!said || said.includes(rule)) return nothing;
  const buttons = config.templates
    .flatMap((template) => template.buttons)
    .map((button) => ({
      ...button,
      keyword: (button.triggerKeyword || button.label).trim().toLowerCase(),
    }));

  const menuKeywords = buttons.filter(({ type }) => type === "MENU_LIST").map(({ keyword }) => keyword);
  const asksByButton = said.includes("order food") || said === "food menu" || menuKeywords.includes(said);
  if (menuWords.includes(said) || (menuKeywords.length > 0 && asksByButton)) {
    return { matchedType: "MENU_LIST", replyText: menuText() };
  }

  const reply = buttons.find(
    ({ type, autoReplyText, keyword, label }) =>
      type === "AUTO_REPLY" &&
      autoReplyText &&
      ((keyword !== "" && said.includes(keyword)) || label.trim().toLowerCase() === said),
  );
  if (!reply) return nothing;
  const replyText = applyTemplateVariables(reply.autoReplyText, {
    shop_name: shop.shopName,
    shop_address: shop.shopAddress,
    owner_phone: shop.ownerPhone,
    review_link: config.gbpReviewLink ?? "",
    customer_name: customerName || "Customer",
  });
  return { matchedType: "AUTO_REPLY", replyText };
}
