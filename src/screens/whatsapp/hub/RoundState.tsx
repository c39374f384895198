/*
 * Shows how far the last round of messages has come, with a key to stop it; once it is over, the
 * keys offer to repeat the failed ones or to hide the panel. The round is read from the engine's
 * store and redrawn on its event, and the figures are counted anew from the letters each time. The
 * one thing kept here is which round was hidden.
 */
import { Button } from "@mantine/core";
import { useState } from "react";
import {
  countLetters,
  isUnderWay,
  MESSAGE_ROUND_UPDATED_EVENT,
  type RoundHead,
  readRound,
  repeatFailed,
  stopRound,
} from "../../../engines/messageRounds/index.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import styles from "./Hub.module.css";

/**
 * Keyed by the type of waitsFor, so a new reason for waiting does not compile until it has a text.
 * The empty key means that nothing is holding the round up.
 */
const waitTexts: Record<RoundHead["waitsFor"], string> = {
  "": "",
  LIMIT: "Server ne thoda rukne ko kaha hai, apne aap aage badhega.",
  NETWORK: "Internet ka intezaar hai, apne aap aage badhega.",
  LINK: "WhatsApp link ka intezaar hai, apne aap aage badhega.",
};

/** How far the last round of messages is, and whom it did not reach. */
export function RoundState({ businessId }: { businessId: string }) {
  const { head, letters } = useStore(() => readRound(businessId), MESSAGE_ROUND_UPDATED_EVENT);
  // Holds the id of the hidden round and not a plain yes or no, so the next round, with another
  // id, shows by itself.
  const [closedId, close] = useState("");
  if (!head.id || closedId === head.id) return null;
  const { total, waiting, sent, skipped, failed } = countLetters(letters);
  const isOpen = isUnderWay(head);
  // Counts what no longer waits, not just what was sent: with 20 letters and 8 waiting it says 12
  // / 20, even if 2 of the 12 failed.
  const done = total - waiting;
  // Five names at most are printed, so 8 missed letters give five names and "aur 3". The reason
  // shown is that of the first one alone.
  const missed = letters.filter(({ state }) => state === "FAILED");
  return (
    <section className={styles.round} aria-label="Messages">
      <div className={styles.roundHead}>
        <b>
          {head.kind === "REMINDERS" ? "Udhaar reminders" : "Campaign"}: {isOpen ? `${done} / ${total}` : "poora hua"}
        </b>
        <span>
          {sent} sent · {skipped} skipped · {failed} failed
        </span>
        {isOpen ? (
          <Button variant="default" onClick={() => stopRound(businessId)}>
            Rokein
          </Button>
        ) : (
          <>
            {failed > 0 && (
              <Button variant="default" onClick={() => repeatFailed(businessId)}>
                {failed} ko dobara bhejein
              </Button>
            )}
            <Button variant="subtle" color="gray" onClick={() => close(head.id)}>
              Hatayein
            </Button>
          </>
        )}
      </div>
      <progress value={done} max={total} aria-label="Sent so far" />
      {isOpen && head.waitsFor && <p role="status">{waitTexts[head.waitsFor]}</p>}
      {missed.length > 0 && (
        <p>
          Nahi pahuncha:{" "}
          {missed
            .slice(0, 5)
            .map(({ name }) => name)
            .join(", ")}
          {missed.length > 5 && ` aur ${missed.length - 5}`}. {missed[0]?.reason}
        </p>
      )}
    </section>
  );
}
