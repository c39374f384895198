import { Button } from "@mantine/core";
import { Check, Copy, ExternalLink, Printer } from "lucide-react";
import { useEffect, useState } from "react";
import { printWindow } from "../../engines/printing/printWindow.ts";
import { getCachedAuthSession } from "../../utils/apiBase.ts";
import { RestaurantOmniEngine, type RestaurantTableSlot } from "../../utils/restaurantOmniEngine/index.ts";
import { useQrImages } from "../kit/hooks/useQrImages.ts";
import { Dialog } from "../kit/layers/Dialog.tsx";
import { buildQrOrderUrl, qrOrderPath } from "./qrOrderAddress.ts";
import styles from "./TableQrCardsModal.module.css";
import { initialOf, type TentCard, tentCardSheet } from "./tentCards.ts";
import { usePhoneAddress } from "./usePhoneAddress.ts";

interface TableQrCardsModalProps {
  isOpen: boolean;
  onClose(): void;
  businessId: string;
  businessName: string;
  businessLogoUrl?: string | null;
  /** The shop in public addresses. */
  tenantSlug?: string;
  /** The whole floor; only dine-in tables get a card. */
  tables: readonly RestaurantTableSlot[];
  /** The table to begin with. */
  initialTableId?: string;
}

/** Every table's QR code, to look at, copy and print as a card for the table. */
export function TableQrCardsModal(props: TableQrCardsModalProps) {
  const { isOpen, onClose, businessId, businessName, initialTableId } = props;
  const logoUrl = props.businessLogoUrl || undefined;
  const slug = (props.tenantSlug || getCachedAuthSession()?.tenant.slug || businessId || "restaurant").trim();
  const dineIn = props.tables.filter(({ slotType }) => slotType === "TABLE");
  // A card whose code leads nowhere must not reach a table.
  const { publicOrigin, isDead, isLoading, refusal } = usePhoneAddress(isOpen);
  const addressOf = ({ id }: RestaurantTableSlot) => buildQrOrderUrl(slug, id, window.location, publicOrigin);
  const images = useQrImages(isDead ? [] : dineIn.map(addressOf), isOpen);

  const [selectedId, select] = useState(initialTableId);
  useEffect(() => {
    if (isOpen && initialTableId) select(initialTableId);
  }, [isOpen, initialTableId]);
  const selected = dineIn.find(({ id }) => id === selectedId) ?? dineIn[0];

  // A scanned address names the restaurant by its slug, so the server has to know whose it is.
  useEffect(() => {
    if (isOpen) void RestaurantOmniEngine.followShopProfile(businessId, { name: businessName, logoUrl, slug });
  }, [isOpen, businessId, businessName, logoUrl, slug]);

  const cardOf = (table: RestaurantTableSlot): TentCard => {
    const address = addressOf(table);
    return { label: table.label, image: images.get(address), address };
  };
  const print = (tables: readonly RestaurantTableSlot[]) =>
    printWindow(`${businessName} - Table QR Tent Cards`, tentCardSheet(businessName, logoUrl, tables.map(cardOf)), {
      width: 900,
      height: 720,
    });

  return (
    <Dialog
      opened={isOpen}
      onClose={onClose}
      title="Table QR Codes & Printable Tent Cards"
      subtitle="Customers scan table QR -> browse live menu -> order goes straight to Kitchen KDS & POS"
      closeLabel="Close QR Tent Card modal"
      width={820}
      flush
      error={
        isDead && !isLoading
          ? (refusal?.message ??
            "Phones can't reach this computer, so no QR code would work. Connect it to the shop's Wi-Fi and open this again.")
          : undefined
      }
      footer={
        <>
          <Button variant="default" size="lg" miw="max-content" onClick={onClose}>
            Close
          </Button>
          <Button
            size="lg"
            miw="max-content"
            leftSection={<Printer size={18} aria-hidden />}
            disabled={isDead}
            onClick={() => print(dineIn)}
          >
            {`Print All ${dineIn.length} Table Tent Cards`}
          </Button>
        </>
      }
    >
      <div className={styles.columns}>
        <section className={styles.tables} aria-label="Tables">
          <h3>Select Table ({dineIn.length})</h3>
          <div className={styles.list}>
            {dineIn.map((table) => (
              <button
                key={table.id}
                type="button"
                aria-pressed={table === selected}
                className={styles.table}
                onClick={() => select(table.id)}
              >
                <b>
                  {table.label} ({table.code})
                </b>
                <span>{table.seats ?? 4} Seats</span>
              </button>
            ))}
          </div>
        </section>
        {selected && (
          <section className={styles.preview} aria-label={`Card of ${selected.label}`}>
            <CardPreview card={cardOf(selected)} shopName={businessName} logoUrl={logoUrl} />
            <div className={styles.actions}>
              <CopyButton key={selected.id} text={addressOf(selected)} />
              <Button
                variant="default"
                leftSection={<Printer size={18} aria-hidden />}
                disabled={isDead}
                onClick={() => print([selected])}
              >
                {`Print ${selected.label} Tent Card`}
              </Button>
              <Button
                component="a"
                variant="subtle"
                color="accent"
                href={qrOrderPath(slug, selected.id)}
                target="_blank"
                rel="noopener noreferrer"
                leftSection={<ExternalLink size={18} aria-hidden />}
              >
                Open Menu Preview
              </Button>
            </div>
          </section>
        )}
      </div>
    </Dialog>
  );
}

function CardPreview({ card, shopName, logoUrl }: { card: TentCard; shopName: string; logoUrl?: string }) {
  return (
    // As it prints.
    <div className={styles.card} translate="no">
      <div className={styles.brand}>
        {logoUrl ? <img src={logoUrl} alt="" /> : <i aria-hidden>{initialOf(shopName)}</i>}
        <span>
          <b>{shopName}</b>
          Digital Table Ordering
        </span>
      </div>
      <strong className={styles.pill}>{card.label}</strong>
      <div className={styles.code}>
        {card.image ? <img src={card.image} alt={`QR ${card.label}`} /> : "Generating QR..."}
      </div>
      <b>Scan to Order</b>
      <p>{"Scan with Phone Camera -> Pick dishes & place order straight to Kitchen!"}</p>
      <p className={styles.address}>{card.address}</p>
    </div>
  );
}

function CopyButton({ text }: { text: string }) {
  const [isCopied, setCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), 2000);
    return () => clearTimeout(timer);
  }, [isCopied]);
  const copy = async () => {
    try {
      await navigator.clipboard.writeText(text);
      setCopied(true);
    } catch {
      // The browser keeps its clipboard to itself; the address stands above to be copied by hand.
    }
  };
  const Icon = isCopied ? Check : Copy;
  return (
    <Button variant="default" leftSection={<Icon size={18} aria-hidden />} onClick={() => void copy()}>
      {isCopied ? "Copied" : "Copy"}
    </Button>
  );
}
