/*
 * Lets the shop try a message on its WhatsApp bot, lists what the bot has answered, and shows a
 * restaurant the menu text its customers get. The log rows live in the hub: the simulator posts a
 * typed message to the server and, when the response carries new log rows, puts them into the hub,
 * so the list below it redraws without a fetch of its own. The menu preview asks the server
 * separately and shares just the business id with the rest.
 */
import { Button, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { groupIndian } from "../../../shared/money.ts";
import { phoneDigits, readablePhone } from "../../../shared/phones.ts";
import type { WhatsAppBotLogEntry, WhatsAppMenuItem } from "../../../shared/whatsapp.ts";
import { countOf } from "../../../shared/words.ts";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { useServer } from "../../../ui/page/useServer.ts";
import { callServer } from "../../../utils/callServer.ts";
import styles from "./Hub.module.css";
import type { Hub } from "./useHub.ts";

/**
 * Any field may be absent, so the simulator has a fallback sentence for the text, counts a missing
 * total as 0, and tests that the logs are an array before using them.
 */
interface BotAnswer {
  replyText?: string;
  matchedType?: string;
  orderNumber?: string;
  orderTotal?: number;
  recentBotLogs?: WhatsAppBotLogEntry[];
}

interface BotTabProps {
  hub: Hub;
  /** Only its customers are sent a menu to order from. */
  isRestaurant: boolean;
}

/** A try at what the bot would answer, what it has answered, and the menu that it sends. */
export function BotTab({ hub, isRestaurant }: BotTabProps) {
  return (
    <div className={styles.columns}>
      <div className={styles.stack}>
        <Simulator hub={hub} isRestaurant={isRestaurant} />
        <PageTitle section compact title="Bot ke jawab" line="Aakhri 30 message" />
        <div>
          {hub.botLogs.map((log) => (
            <ListRow
              key={log.id}
              name={log.customerName || readablePhone(log.customerPhone)}
              beside={log.orderNumber}
              details={log.incomingText}
              time={rowTime(log.createdAt)}
            />
          ))}
          {hub.botLogs.length === 0 && <EmptyText>Bot ne abhi tak kisi ko jawab nahi diya</EmptyText>}
        </div>
      </div>
      {isRestaurant && <MenuSent businessId={hub.businessId} />}
    </div>
  );
}

/**
 * The heading counts the menu items while the body prints the text the server has already
 * formatted; the two are separate fields of one answer. As long as there is no answer, both use
 * their fallbacks: 0 items and the line for an empty menu.
 */
function MenuSent({ businessId }: { businessId: string }) {
  const menu = useServer<{ formattedMenu?: string; menuItems?: WhatsAppMenuItem[] }>(
    "/api/tenants/whatsapp/menu-preview",
    businessId,
  );
  const items = menu.answer?.menuItems?.length ?? 0;
  return (
    <section className={styles.stack}>
      <PageTitle section compact title="Menu jo grahak ko jaata hai" line={countOf(items, "item")} />
      <pre className={styles.body}>{menu.answer?.formattedMenu || "Menu khaali hai."}</pre>
    </section>
  );
}

/**
 * Sends one typed message as if a customer had written it. The phone number decides how far the
 * try reaches: without a full number the reply stays on this screen, but a message that picks a
 * dish still places an order.
 */
function Simulator({ hub, isRestaurant }: BotTabProps) {
  const [phone, setPhone] = useState("");
  const [name, setName] = useState("");
  // The starting text is chosen on the first draw alone; if isRestaurant changes later, whatever
  // stands in the field is kept.
  const [text, setText] = useState(isRestaurant ? "Order Food" : "Bill");
  const [reply, setReply] = useState("");
  const [isBusy, setBusy] = useState(false);
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    // Blank text is dropped without a word. The busy check keeps a second submit from going out
    // during the first, which matters because a dish message would place the order twice.
    if (!text.trim() || isBusy) return;
    setBusy(true);
    const digits = phoneDigits(phone);
    // Ten digits or more ask the server to send the reply to that number as well. With 7 digits
    // sendReply is false, yet those 7 still go along as customerPhone; with none, the filler
    // number below takes their place.
    const sendReply = digits.length >= 10;
    const answer = await callServer<BotAnswer>("/api/tenants/whatsapp/bot-simulate", {
      businessId: hub.businessId,
      body: {
        incomingText: text.trim(),
        customerPhone: digits || "9999999999",
        customerName: name.trim() || "WhatsApp Customer",
        sendReply,
      },
    });
    // The form is freed before the result is looked at, so a refused try can be repeated at once.
    setBusy(false);
    // A failure ends here, and the reply of the try before it stays on the screen.
    if (!answer.success) return showToast(answer.message, "error");
    // An empty reply counts as no match, and the fallback sentence is set so that the reply box
    // still appears.
    setReply(answer.replyText || "No matching Auto-Reply or Menu trigger found for that keyword.");
    // Without a list in the answer the hub keeps the log it has, instead of losing it to
    // undefined.
    if (Array.isArray(answer.recentBotLogs)) hub.setBotLogs(answer.recentBotLogs);
    // This one match type means that an order was placed, so the owner gets a toast with its
    // number and total on top of the reply shown in the form.
    if (answer.matchedType === "MENU_ORDER") {
      const total = groupIndian(answer.orderTotal ?? 0);
      // Without a number nothing leaves the shop, so the owner is not told either.
      const where = sendReply ? "KDS Live Orders & Admin WhatsApp" : "KDS Live Orders";
      showToast(`Order #${answer.orderNumber} (₹${total}) sent to ${where}!`, "success");
    }
  };
  return (
    <form className={formStyles.form} onSubmit={(event) => void submit(event)} noValidate>
      <PageTitle section compact title="Bot try karein" />
      <p className={styles.note}>
        Jawab yahin dikhta hai; number likhenge to us par bhi jaayega.
        {isRestaurant && ' Dish chunne wala message, jaise "1x2", sach mein kitchen ko order deta hai.'}
      </p>
      <TextInput label="Grahak likhta hai" value={text} onChange={(event) => setText(event.currentTarget.value)} />
      <div className={formStyles.pair}>
        <TextInput
          label="Mobile (optional)"
          type="tel"
          inputMode="tel"
          value={phone}
          onChange={(event) => setPhone(event.currentTarget.value)}
        />
        <TextInput label="Name (optional)" value={name} onChange={(event) => setName(event.currentTarget.value)} />
      </div>
      <div>
        <Button type="submit" variant="default" loading={isBusy}>
          Jawab dekhein
        </Button>
      </div>
      {reply && (
        <pre className={styles.body} role="status">
          {reply}
        </pre>
      )}
    </form>
  );
}
