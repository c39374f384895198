/** The sheet of table cards: a code to scan, and how to order with it. */
import { type Markup, markup } from "../../shared/markup.ts";

export interface TentCard {
  label: string;
  /** The code as an image; a card without one keeps its box empty. */
  image?: string;
  address: string;
}

const styles = markup`<style>
  * { box-sizing: border-box; }
  body { margin: 20px; font-family: "Plus Jakarta Sans", system-ui, sans-serif; color: #18171f; }
  .sheet { display: grid; grid-template-columns: repeat(auto-fill, minmax(280px, 1fr)); gap: 20px; }
  .card { break-inside: avoid; padding: 18px; border: 1px solid #babac8; border-radius: 12px; text-align: center; }
  .brand { display: flex; align-items: center; gap: 10px; text-align: left; font-size: 12px; }
  .brand b { display: block; font-size: 16px; }
  .brand img, .brand i { flex: none; width: 40px; height: 40px; border-radius: 8px; object-fit: contain; }
  .brand i { display: grid; place-items: center; background: #dc2626; color: #fff; font: 800 20px/1 sans-serif; }
  .table { display: inline-block; margin: 14px 0 10px; padding: 5px 18px; border-radius: 99px; background: #dc2626;
    color: #fff; font-size: 18px; font-weight: 800; }
  .code { width: 224px; height: 224px; margin: 0 auto; padding: 10px; border: 2px dashed #babac8; border-radius: 12px; }
  .code img { display: block; width: 200px; height: 200px; }
  h2 { margin: 10px 0 6px; font-size: 16px; }
  p { margin: 2px 0; font-size: 12px; }
  .address { margin-top: 8px; color: #6f6e7c; font-size: 10px; overflow-wrap: anywhere; }
  footer { margin-top: 8px; font-size: 11px; font-weight: 600; }
  @media print { body { margin: 0; } .brand i, .table { print-color-adjust: exact; -webkit-print-color-adjust: exact; } }
</style>`;

/** In the place of a logo. */
export const initialOf = (shopName: string): string => shopName.trim().charAt(0).toUpperCase() || "R";

export function tentCardSheet(shopName: string, logoUrl: string | undefined, cards: readonly TentCard[]): Markup {
  const mark = logoUrl ? markup`<img src="${logoUrl}" alt="Logo">` : markup`<i>${initialOf(shopName)}</i>`;
  const sheet = cards.map(
    ({ label, image, address }) => markup`<section class="card">
      <div class="brand">${mark}<span><b>${shopName}</b>Digital Table Self-Order</span></div>
      <div class="table">${label}</div>
      <div class="code">${image && markup`<img src="${image}" alt="QR ${label}">`}</div>
      <h2>SCAN TO ORDER</h2>
      <p>1. Open Phone Camera or Google Lens</p>
      <p>2. Scan QR &amp; browse live Menu with Half/Full rates</p>
      <p>3. Tap Place Order — goes directly to our Kitchen!</p>
      <p class="address">${address}</p>
      <footer>Powered by Vornaxa · Quenvo</footer>
    </section>`,
  );
  return markup`${styles}<main class="sheet">${sheet}</main>`;
}
