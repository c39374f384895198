/** Told once: which people, suppliers and goods of both books are one now, and who only shares a name. */
import { Button, Checkbox } from "@mantine/core";
import { useState } from "react";
import { answerJoins, joinsToTell, type NameJoin } from "../../engines/account/joins.ts";
import { KHATA_EVENTS } from "../../engines/account/khata.ts";
import { SUPPLIER_EVENTS } from "../../engines/account/supplierKhata.ts";
import { countOf } from "../../shared/words.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import styles from "./JoinedNotice.module.css";

/**
 * The word shown beside a name, looked up by the join's kind.
 */
const kinds = { PERSON: "Grahak", SUPPLIER: "Supplier", PRODUCT: "Item" } as const;

/**
 * Shows a notice for as long as joinsToTell returns something, with a dialog behind its button for
 * the pairs that match by name alone. Ticks stay in local state until the last button hands them
 * to answerJoins; closing the dialog in another way answers nothing.
 */
export default function JoinedNotice({ businessId }: { businessId: string }) {
  // The joins span customers and suppliers, so the events of both books cause a fresh look.
  const joins = useStore(() => joinsToTell(businessId), [KHATA_EVENTS, SUPPLIER_EVENTS]);
  const [isOpen, setOpen] = useState(false);
  // Keys of the pairs ticked as different. The set outlives the dialog, so opening it again shows
  // the same ticks.
  const [apart, setApart] = useState<ReadonlySet<string>>(new Set());
  // This has to stand below the hooks, because React needs the same hooks in the same order on
  // each render.
  if (!joins) return null;
  const { people, suppliers, products, byName } = joins;
  // A count of 0 gives false and is filtered out: 2 people, 0 suppliers and 3 products leave two
  // parts with a comma between them.
  const joined = [
    people > 0 && `${people} grahak`,
    suppliers > 0 && countOf(suppliers, "supplier"),
    products > 0 && countOf(products, "item"),
  ].filter(Boolean);
  const toggle = ({ key }: NameJoin) => {
    // A copy is needed, since React skips the update when it is given the same Set object again.
    const next = new Set(apart);
    // delete returns true if the key was there, so one call both tests and unticks; otherwise the
    // key is added.
    if (!next.delete(key)) next.add(key);
    setApart(next);
  };
  return (
    <>
      <section className={styles.notice} aria-label="Ek hisab">
        <p>
          <b>Counter aur purchase ka hisab ab ek hai.</b> {joined.join(", ")} dono jagah the, ab ek-ek hain.
          {byName.length > 0 && ` ${byName.length} sirf naam se mile.`}
        </p>
        <Button variant="default" onClick={() => setOpen(true)}>
          Ek baar dekh lein
        </Button>
      </section>
      {isOpen && (
        <Dialog
          title="Kya ye ek hi hain?"
          subtitle={
            byName.length > 0
              ? "Inka sirf naam milta hai. Jo alag hain, unpar nishan lagayein."
              : "Sab mobile, barcode ya number se mile. Kuch karna nahi hai."
          }
          onClose={() => setOpen(false)}
        >
          <ul className={styles.pairs}>
            {byName.map((join) => (
              <li key={join.key}>
                <p>
                  <b translate="no">{join.name}</b> <small>{kinds[join.kind]}</small>
                </p>
                <p>
                  Counter: {join.sides[0]} <br />
                  Office: {join.sides[1]}
                </p>
                <Checkbox
                  label="Alag hain"
                  aria-label={`${join.name} alag hain`}
                  checked={apart.has(join.key)}
                  onChange={() => toggle(join)}
                />
              </li>
            ))}
          </ul>
          <Button
            size="lg"
            fullWidth
            onClick={() => {
              // An empty set is an answer too: it leaves no pair marked as different.
              answerJoins(businessId, joins, apart);
              setOpen(false);
            }}
          >
            {apart.size > 0 ? `${apart.size} alag rakhein, baaki ek` : "Theek hai"}
          </Button>
        </Dialog>
      )}
    </>
  );
}
