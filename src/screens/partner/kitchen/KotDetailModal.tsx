/** One ticket in full: its dishes, wishes, notes and story, and every step it may take. */
import { Button, Textarea } from "@mantine/core";
import { Printer } from "lucide-react";
import { useRef, useState } from "react";
import {
  type KitchenActor,
  type KitchenOrderTicket,
  type KotPriority,
  restaurantKitchenEngine as kitchen,
  kitchenAndSave,
  PARTNER_KITCHEN_EVENT,
} from "../../../engines/partnerKitchen/index.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { printPart } from "../../../ui/kit/hooks/usePrinting.ts";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { vegKinds } from "../food.ts";
import { CancelTicket } from "./CancelTicket.tsx";
import { wishesOf } from "./KotCard.tsx";
import { KotElapsed } from "./KotElapsed.tsx";
import styles from "./kitchen.module.css";
import { nextSteps, priorityTones, statusTones, whenText } from "./words.ts";

/**
 * Takes the ticket's id and not the ticket, so that the dialog reads the present state itself and
 * doesn't show an old copy.
 */
interface KotDetailProps {
  kotId: string;
  businessId: string;
  restaurantId: string;
  actor: KitchenActor;
  onClose(): void;
}

/**
 * Reads the ticket from the engine and sends the next step, the priority and the notes through
 * `take`, which saves them and reports a failure in the dialog. Cancelling goes through a second
 * dialog on top of this one, with its own call.
 */
export default function KotDetailModal({ kotId, businessId, restaurantId, actor, onClose }: KotDetailProps) {
  // The pair that the engine's calls expect right after the ticket's id. `as const` makes it a
  // tuple; a plain array of strings could not be spread into fixed parameters.
  const here = [businessId, restaurantId] as const;
  // Read again when the kitchen reports a change, so a step taken on a card or another display
  // shows up here while the dialog is open.
  const kot = useStore(() => kitchen.getKitchenOrderTicket(kotId, ...here), PARTNER_KITCHEN_EVENT);
  // The part that goes to the printer. The dialog's title lies outside it, which is why the
  // ticket's numbers are repeated inside in a line for print, while the priority chips, the Edit
  // key and the timeline are marked for the screen.
  const paper = useRef<HTMLDivElement>(null);
  // One saving state for the next step, the priority and the notes: while one of them is saved the
  // whole dialog is busy, and they share one place for the error.
  const { isBusy, error, save } = useSaving();
  const [isCancelling, setCancelling] = useState(false);
  // Has to stay below the hooks: returning before them would change their number between renders,
  // which React doesn't allow. A ticket that isn't found draws nothing.
  if (!kot) return null;

  // Runs a step within `kitchenAndSave` under this actor, and within `save` for the busy state and
  // the error. Its answer matters to the notes, which stay open unless it is true; the other
  // callers drop it.
  const take = (step: () => unknown) => save(() => kitchenAndSave(...here, actor, step));
  // A finished or cancelled ticket can't be cancelled or given another priority here. Its notes
  // can still be edited.
  const isOver = kot.status === "COMPLETED" || kot.status === "CANCELLED";
  // No entry for a status means no key for it. The step taken here is for the whole ticket,
  // whereas a card that holds part of a PREPARING ticket ticks off just its own station's dishes.
  const next = nextSteps[kot.status];

  return (
    <Dialog
      title={
        <>
          {kot.kotNumber} <StateBadge tone={statusTones[kot.status]}>{kot.status}</StateBadge>
        </>
      }
      subtitle={[kot.orderNumber, kot.tableName].filter(Boolean).join(" • ")}
      tools={
        <Button
          variant="subtle"
          color="gray"
          title="Print Thermal Ticket"
          aria-label="Print Thermal Ticket"
          onClick={() => printPart(paper.current)}
        >
          <Printer size={20} aria-hidden />
        </Button>
      }
      width={720}
      busy={isBusy}
      error={error}
      onClose={onClose}
      footer={
        <>
          {!isOver && (
            <Button variant="subtle" color="gray" mr="auto" onClick={() => setCancelling(true)}>
              Cancel Ticket
            </Button>
          )}
          <Button variant="default" onClick={onClose}>
            Close
          </Button>
          {next && (
            <Button loading={isBusy} onClick={() => void take(() => next.take(kotId, ...here, actor))}>
              {next.inFull}
            </Button>
          )}
        </>
      }
    >
      <div ref={paper} className={styles.stack}>
        <p data-print-only="">
          <strong>
            {kot.kotNumber} • {kot.orderNumber} {kot.tableName && `• ${kot.tableName}`}
          </strong>
        </p>
        <p>
          Created {whenText(kot.createdAt)} • Type: {kot.fulfillmentType} • Customer: {kot.customerName || "Guest"}
        </p>
        <Times kot={kot} />
        {!isOver && (
          <div data-screen-only="">
            <h3>Priority</h3>
            <Chips
              items={(["NORMAL", "HIGH", "URGENT"] as const).map((value) => ({
                value,
                label: <StateBadge tone={priorityTones[value]}>{value}</StateBadge>,
              }))}
              value={kot.priority}
              onChange={(priority: KotPriority) =>
                void take(() => kitchen.updateKotPriority(kotId, ...here, priority, actor))
              }
              label="Priority"
            />
          </div>
        )}
        <Dishes kot={kot} />
        <section>
          <h3>Customer / Front-of-House Instructions</h3>
          <p>{kot.specialInstructions || "No specific instructions provided."}</p>
        </section>
        <KitchenNotes
          kot={kot}
          onSave={(notes) => take(() => kitchen.updateKotKitchenNotes(kotId, ...here, notes, actor))}
        />
        <Story kot={kot} />
      </div>
      {isCancelling && (
        <CancelTicket
          kot={kot}
          onConfirm={(reason) => kitchenAndSave(...here, actor, () => kitchen.cancelKot(kotId, ...here, reason, actor))}
          onClose={() => setCancelling(false)}
        />
      )}
    </Dialog>
  );
}

/**
 * The elapsed time keeps running by itself inside `KotElapsed`; the delay status beside it is
 * worked out when this is rendered. Without `bar`, the time leaves out the target, which has its
 * own field here.
 */
const Times = ({ kot }: { kot: KitchenOrderTicket }) => (
  <div className={styles.facts}>
    <div>
      <span>Elapsed Time</span>
      <span>
        <KotElapsed kot={kot} />
      </span>
    </div>
    <div>
      <span>Target SLA</span>
      <b>{kot.targetSlaMinutes} mins</b>
    </div>
    <div>
      <span>Delay Status</span>
      <b>{kitchen.computeKotSlaMetrics(kot).delayStatus.replace("_", " ")}</b>
    </div>
    <div>
      <span>Priority</span>
      <b>{kot.priority}</b>
    </div>
  </div>
);

/**
 * Lists the dishes of the ticket whatever their station, unlike a card, which sets those of other
 * stations back. Each row names the station written on the dish.
 */
function Dishes({ kot }: { kot: KitchenOrderTicket }) {
  // Counts portions and not rows: 2x of one dish and 1x of another are two rows but 3 portions. A
  // ticket without dishes gives 0.
  const portions = kot.items.reduce((sum, { quantity }) => sum + quantity, 0);
  return (
    <section>
      <h3>
        Ordered Dishes & Portions ({portions} Total) <span>Station: {kot.stationName}</span>
      </h3>
      <ul className={styles.lines}>
        {kot.items.map((dish) => (
          <li key={dish.kotItemId}>
            <b>{dish.quantity}x</b>
            <VegMark kind={vegKinds[dish.foodType]} />
            <div>
              <b>{dish.itemName}</b>
              <small>{wishesOf(dish)}</small>
            </div>
            <StateBadge tone={dish.status === "READY" ? "green" : dish.status === "PREPARING" ? "blue" : "gray"}>
              {dish.status}
            </StateBadge>
            <span className={styles.small}>{dish.stationName}</span>
          </li>
        ))}
      </ul>
    </section>
  );
}

interface KitchenNotesProps {
  kot: KitchenOrderTicket;
  /**
   * Resolves to true once the notes are kept. On false the draft stays open, so nothing typed is
   * lost.
   */
  onSave(notes: string): Promise<boolean>;
}

/**
 * Switches between reading the saved notes and editing a draft of them. The draft lives here alone
 * until Save, so Cancel just forgets it.
 */
function KitchenNotes({ kot, onSave }: KitchenNotesProps) {
  // Undefined means reading, a string means editing. An empty string is still a draft: Edit on a
  // ticket without notes starts with "" and must show the field, hence the test against
  // `undefined` and not for emptiness.
  const [notes, setNotes] = useState<string>();
  const save = async () => {
    // Closes the field after a successful save and not before. An emptied field is sent as an
    // empty string; the fallback satisfies the type, as the Save key exists just while there is a
    // draft.
    if (await onSave(notes ?? "")) setNotes(undefined);
  };
  return (
    <section>
      <h3>Internal Kitchen Notes</h3>
      {notes === undefined ? (
        <p>
          {kot.kitchenNotes || "No internal kitchen notes recorded."}{" "}
          <Button variant="subtle" color="accent" data-screen-only="" onClick={() => setNotes(kot.kitchenNotes ?? "")}>
            Edit
          </Button>
        </p>
      ) : (
        <div className={styles.fields}>
          <Textarea
            data-autofocus
            data-wide=""
            aria-label="Internal Kitchen Notes"
            placeholder="e.g. Extra spicy, serve naans fresh from oven..."
            value={notes}
            onChange={({ currentTarget }) => setNotes(currentTarget.value)}
          />
          <div className={styles.formKeys}>
            <Button variant="default" onClick={() => setNotes(undefined)}>
              Cancel
            </Button>
            <Button variant="default" onClick={() => void save()}>
              Save
            </Button>
          </div>
        </div>
      )}
    </section>
  );
}

/**
 * Shows the entries in the order in which the ticket holds them. An entry without a previous
 * status, such as a first one, leaves out the "(from …)" part; one that went from QUEUED to
 * PREPARING reads "PREPARING (from QUEUED)".
 */
const Story = ({ kot }: { kot: KitchenOrderTicket }) => (
  <section data-screen-only="">
    <h3>Kitchen Timeline & Transition Events</h3>
    <ul className={styles.lines}>
      {kot.timeline.map((entry) => (
        <li key={entry.entryId}>
          <div>
            <b>{entry.status}</b> {entry.previousStatus && `(from ${entry.previousStatus}) `}• {entry.actorName} (
            {entry.actorRole})<small>{entry.note}</small>
          </div>
          <span className={styles.small}>{whenText(entry.timestamp)}</span>
        </li>
      ))}
    </ul>
  </section>
);
