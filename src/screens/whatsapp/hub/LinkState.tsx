import { MessageCircle, MessageCircleOff, Send, Smartphone } from "lucide-react";
import { hasRealPhone, type PendingUdhaar, remindDebtors } from "../../../engines/messageRounds/index.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { readablePhone } from "../../../shared/phones.ts";
import { InkKey, MainButton } from "../../../ui/kit/MainButton.tsx";
import { showToast } from "../../../ui/kit/useToast.ts";
import styles from "./Hub.module.css";
import type { Hub } from "./useHub.ts";

/** How the link stands, in one sentence, with the next step: linking the phone, and then reminding everybody. */
export function LinkState({ hub, debtors }: { hub: Hub; debtors: readonly PendingUdhaar[] }) {
  const { link, status, isLinked, isLoading, isBusy } = hub;
  const reachable = debtors.filter(hasRealPhone);
  const [title, line] = wordsOf(hub);
  const remind = () => {
    if (reachable.length === 0) {
      showToast("No pending Udhaar customers with 10-digit mobile numbers found.", "warning");
    } else if (remindDebtors(hub.businessId) === 0) showToast("Ek round abhi chal raha hai.", "warning");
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
            <InkKey disabled={isBusy} onClick={() => void hub.disconnect()}>
              {isLinked ? "Disconnect" : "Cancel"}
            </InkKey>
          )}
          {isLinked && debtors.length > 0 && (
            <MainButton icon={<Send size={20} aria-hidden />} onClick={remind}>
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

function wordsOf({ link, status, isLoading }: Hub): [title: string, line: string] {
  if (isLoading && !link) return ["WhatsApp dekha ja raha hai…", "Ek pal rukein."];
  if (status === "CONNECTED") {
    const who = [link?.displayName, link?.phoneNumber && readablePhone(link.phoneNumber)].filter(Boolean).join(" · ");
    return ["WhatsApp juda hai", who || "Bill aur reminder seedhe shop ke number se jaate hain."];
  }
  if (status === "CONNECTING") return ["WhatsApp jud raha hai…", "QR code kuch hi pal mein aayega."];
  if (status === "QR_READY") return ["QR code scan karein", "Shop ke phone se, neeche likhe tareeke se."];
  return [
    "WhatsApp juda nahi hai",
    link?.lastError || "Jodne ke baad bill, reminder aur closing seedhe shop ke number se jaate hain.",
  ];
}
