/*
 * Turns the state of the WhatsApp link into a banner with a title, a line and the keys that fit
 * that state, followed by a warning or the QR code when there is one. A linked shop can also start
 * a reminder round for its debtors. The head of the last round, read through a store subscription,
 * decides whether that key is shown and whether it asks before starting. Linking and unlinking go
 * through the hub, while the round goes straight to the message engine.
 */
import { MessageCircle, MessageCircleOff, Send, Smartphone } from "lucide-react";
import { useState } from "react";
import {
  hasRealPhone,
  isUnderWay,
  MESSAGE_ROUND_UPDATED_EVENT,
  type PendingUdhaar,
  readRound,
  remindDebtors,
} from "../../../engines/messageRounds/index.ts";
import { nowMs } from "../../../shared/clock.ts";
import { isSameDay, time12 } from "../../../shared/days.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { readablePhone } from "../../../shared/phones.ts";
import { InkKey, MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import styles from "./Hub.module.css";
import type { Hub } from "./useHub.ts";

/** How the link stands, in one sentence, with the next step: linking the phone, and then reminding everybody. */
export function LinkState({ hub, debtors }: { hub: Hub; debtors: readonly PendingUdhaar[] }) {
  const { link, status, isLinked, isLoading, isBusy } = hub;
  // Just a linked phone gets the question before disconnecting. Cancel on a waiting QR code calls
  // the same hub.disconnect at once, as there is no working link to lose yet.
  const [isEnding, setEnding] = useState(false);
  // Used for the figures on the keys alone: remindDebtors gets the business id and not this list.
  // With 5 debtors of whom 3 have a real number, the key says 3 and adds up those 3 amounts, but
  // it is shown because of the 5.
  const reachable = debtors.filter(hasRealPhone);
  const [title, line] = wordsOf(hub);
  // Read again on the round event, so the remind key goes away while a round is under way and
  // comes back after it.
  const head = useStore(() => readRound(hub.businessId).head, MESSAGE_ROUND_UPDATED_EVENT);
  // A campaign does not count, nor does a round that has not ended. The test for an empty endedAt
  // comes first, so isSameDay is never given an empty time.
  const wasToday = head.kind === "REMINDERS" && head.endedAt !== "" && isSameDay(head.endedAt, nowMs());
  // Opens the question that stands before a second reminder round on the same day.
  const [isRepeating, setRepeating] = useState(false);
  // Reached both straight from the key and from the question about repeating. Closing the question
  // at the end therefore does nothing on the first path and is needed on the second.
  const remind = () => {
    // The call starts the round, and its result tells whether anybody was in it. Zero leads to the
    // warning, which can happen because the key also shows when no debtor has a real number.
    if (remindDebtors(hub.businessId) === 0) {
      showToast("No pending Udhaar customers with 10-digit mobile numbers found.", "warning");
    }
    setRepeating(false);
  };
  const Icon = isLinked ? MessageCircle : MessageCircleOff;
  return (
    <>
      <section className={styles.state} data-ink="" data-linked={isLinked || undefined} aria-label="WhatsApp link">
        <Icon size={40} strokeWidth={1.75} aria-hidden />
        <div role="status">
          <h1>{title}</h1>
          <p>{line}</p>
        </div>
        <div className={styles.stateKeys}>
          {(isLinked || status === "QR_READY") && (
            <InkKey disabled={isBusy} onClick={() => (isLinked ? setEnding(true) : void hub.disconnect())}>
              {isLinked ? "Disconnect" : "Cancel"}
            </InkKey>
          )}
          {isLinked && debtors.length > 0 && !isUnderWay(head) && (
            <MainButton
              icon={<Send size={20} aria-hidden />}
              onClick={() => (wasToday ? setRepeating(true) : remind())}
            >
              <span className={styles.twoLines}>
                Sabko yaad dilayein{" "}
                <small>
                  {reachable.length} grahak, {formatInr(sumOf(reachable, ({ amount }) => amount))}
                </small>
              </span>
            </MainButton>
          )}
          {status === "DISCONNECTED" && (
            <MainButton
              icon={<Smartphone size={20} aria-hidden />}
              busy={isBusy}
              disabled={isLoading}
              onClick={() => void hub.connect()}
            >
              Link WhatsApp
            </MainButton>
          )}
        </div>
      </section>
      {isRepeating && (
        <Confirm
          title="Aaj phir yaad dilayein?"
          message={`Aaj ${time12(head.endedAt)} par sabko reminder ja chuka hai.`}
          confirmLabel={`${reachable.length} ko phir bhejein`}
          onCancel={() => setRepeating(false)}
          onConfirm={remind}
        />
      )}
      {isEnding && (
        <Confirm
          title={`Disconnect ${link?.displayName || "WhatsApp"}?`}
          message="Iske baad bill aur reminder apne aap nahi jaayenge. Dobara jodne ke liye QR phir se scan karna hoga."
          confirmLabel="Disconnect"
          danger
          onCancel={() => setEnding(false)}
          onConfirm={async () => {
            // The question stays open until the disconnect has settled; closing it first would
            // show the old state without a sign that something is going on.
            await hub.disconnect();
            setEnding(false);
          }}
        />
      )}
      {hub.warning && (
        <p className={styles.trouble} role="alert">
          {hub.warning}
        </p>
      )}
      {status === "QR_READY" && link?.qrDataUrl && (
        <section className={styles.pairing}>
          <img src={link.qrDataUrl} alt="WhatsApp QR code" />
          <ol>
            <li>Shop ke phone par WhatsApp kholein.</li>
            <li>Settings → Linked devices → Link a device.</li>
            <li>Yeh QR code scan karein.</li>
          </ol>
        </section>
      )}
    </>
  );
}

/**
 * Picks the sentences by the first test that fits, so the order counts: a missing link is dealt
 * with before the status is read, and the last return takes each status that the tests above did
 * not.
 */
function wordsOf({ link, status, isLoading }: Hub): [title: string, line: string] {
  // Applies to the first load alone. When a link is already known, a later load leaves its words
  // standing.
  if (isLoading && !link) return ["WhatsApp dekha ja raha hai…", "Ek pal rukein."];
  // The phone may well be linked: without an answer nobody knows.
  if (!link) return ["WhatsApp ka haal pata nahi", "Server se jawab aate hi yahan dikhega."];
  if (status === "CONNECTED") {
    // Missing parts are filtered out before joining, so a name without a number gives the name
    // with no stray dot. With neither, the result is an empty string and the general sentence
    // below is used.
    const who = [link?.displayName, link?.phoneNumber && readablePhone(link.phoneNumber)].filter(Boolean).join(" · ");
    return ["WhatsApp juda hai", who || "Bill aur reminder seedhe shop ke number se jaate hain."];
  }
  if (status === "CONNECTING") return ["WhatsApp jud raha hai…", "QR code kuch hi pal mein aayega."];
  if (status === "QR_READY") return ["QR code scan karein", "Shop ke phone se, neeche likhe tareeke se."];
  // The last error, when there is one, takes the place of the general hint, so the owner reads why
  // the link is down beside the key that links it again.
  return [
    "WhatsApp juda nahi hai",
    link?.lastError || "Jodne ke baad bill, reminder aur closing seedhe shop ke number se jaate hain.",
  ];
}
