/** A restaurant cooks for a party; any other shop delivers goods to it, and hears of no dishes. */

const catering = {
  title: "Shaadi / Party & Bulk Catering Orders",
  line: "Manage Shaadi, Engagement, Birthday, Bhandara & Corporate event menus, advance cash/UPI & remaining balance due",
  confirmed: "Confirmed catering bookings",
  search: "Search host, venue or dish...",
  none: "No Shaadi / Party Catering Orders Found",
  noneHint:
    "Book your next Shaadi, Engagement, Birthday Party, or Bulk Catering event to track items cooked, advance received, and remaining balance due.",
  newTitle: "New Shaadi / Party / Bulk Catering Order",
  newLine: "Add host details, bulk menu items (plates/kg/trays) & advance cash/UPI",
  notesExample: "e.g. Jain food counter separate, disposables included",
  items: "Event Menu & Quantity (Kya-Kya Banaya)",
  item: "Dish / Item",
  itemExample: "Dish / Item Name (e.g. Paneer Tikka)",
  addItem: "Add Dish",
  units: ["Plates", "Kg", "Tray", "Pcs", "Litre", "Counter"],
  listed: "Event Menu (Kya-Kya Banaya)",
  slip: "Shaadi / Party / Catering Booking Slip",
  unnamed: "Har rate ke saath dish ka naam likhein.",
  empty: "Add at least one dish/item in Event Menu (Kya-Kya Banaya).",
};

export type EventWords = typeof catering;

const delivery: EventWords = {
  title: "Shaadi / Party & Bulk Orders",
  line: "Shaadi, party ya bada order: kya dena hai, kitna advance aaya, kitna baaki",
  confirmed: "Confirmed orders",
  search: "Search host, venue or item...",
  none: "Abhi koi party order nahi hai",
  noneHint: "Bada order yahan likhein: saman, advance aur baaki ek jagah dikhenge.",
  newTitle: "New Shaadi / Party / Bulk Order",
  newLine: "Grahak, saman aur advance",
  notesExample: "e.g. Subah 8 baje se pehle pahunchana hai",
  items: "Saman & Quantity",
  item: "Item",
  itemExample: "Item name (e.g. Basmati Chawal)",
  addItem: "Add Item",
  units: ["Kg", "Pcs", "Litre", "Packet", "Box", "Bora"],
  listed: "Saman",
  slip: "Party / Bulk Order Slip",
  unnamed: "Har rate ke saath item ka naam likhein.",
  empty: "Kam se kam ek item likhein.",
};

export const eventWords = (isRestaurant: boolean): EventWords => (isRestaurant ? catering : delivery);
