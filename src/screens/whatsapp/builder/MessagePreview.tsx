/*
 * Draws the message as a chat bubble with its buttons below, from the same parts and the same
 * filledText that the outgoing text is made from. Nothing is sent or changed here. The one thing
 * it remembers is the image address that failed to load, and the words come from the props on each
 * render.
 */
import { CheckCheck, Link, MessageCircle, Phone } from "lucide-react";
import { useState } from "react";
import styles from "./Builder.module.css";
import { type ButtonKind, type Filling, filledText, type MessageParts } from "./composeMessage.ts";

/**
 * One icon for each kind, which the compiler enforces through the Record type.
 */
const icons: Record<ButtonKind, typeof Phone> = { CALL: Phone, URL: Link, QUICK_REPLY: MessageCircle };

interface MessagePreviewProps {
  parts: MessageParts;
  /** May hold samples: nothing of it is sent. */
  filling: Filling;
  /**
   * Changes only the line under the shop's name, not the message shown.
   */
  isConnected: boolean;
}

/** The message as its reader's phone shows it. */
export function MessagePreview({ parts, filling, isConnected }: MessagePreviewProps) {
  const { shopName } = filling;
  // Holds the address that failed and not a mere flag. Once the user types another address the two
  // differ, and the new image is tried without any reset.
  const [brokenImage, setBroken] = useState("");
  const image = parts.imageUrl.trim();
  // Trimmed after filling, so a text that comes out blank leaves no empty line in the bubble. A
  // header typed earlier stays in the parts but is not shown while another kind is chosen.
  const header = parts.headerKind === "TEXT" ? filledText(parts.header, filling).trim() : "";
  // A blank body is replaced by a sample sentence further down, in the preview alone.
  const body = filledText(parts.body, filling).trim();
  const footer = filledText(parts.footer, filling).trim();
  return (
    <aside className={styles.phone} aria-label="Preview">
      <header>
        <span className={styles.avatar} aria-hidden>
          {(shopName || "QR").slice(0, 2).toUpperCase()}
        </span>
        <div>
          <b>{shopName}</b>
          <small>{isConnected ? "WhatsApp Business Live" : "Live Mobile Preview"}</small>
        </div>
      </header>
      <div className={styles.chat}>
        <div className={styles.bubble}>
          {parts.headerKind === "IMAGE" && image && brokenImage !== image && (
            <img src={image} alt="" onError={() => setBroken(image)} />
          )}
          {header && <b>{header}</b>}
          <p>{body || "Your message preview appears here..."}</p>
          {footer && <small>{footer}</small>}
          <span className={styles.time}>
            12:30 PM <CheckCheck size={14} aria-hidden />
          </span>
        </div>
        {parts.buttons.map(({ id, type, label }) => {
          const Icon = icons[type];
          return (
            <div key={id} className={styles.tap}>
              <Icon size={16} aria-hidden /> {label}
            </div>
          );
        })}
      </div>
    </aside>
  );
}
