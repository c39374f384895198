/** Invented records for the kit page. */
import type { BillRowData } from "../../ui/bills/BillRow.tsx";
import type { TileDish } from "../../ui/dishes/DishTile.tsx";
import type { KhataAccount } from "../../ui/khata/khataAccounts.ts";

export interface SampleItem {
  id: string;
  name: string;
  unit: string;
  price: number;
}

const item = (line: string): SampleItem => {
  const [name = "", unit = "", price = "0"] = line.split("|");
  return { id: name, name, unit, price: Number(price) };
};

export const items: SampleItem[] = [
  "Chakki Atta 5 kg|Packet|245",
  "Toor Dal|Kg|168",
  "Cheeni|Kg|46",
  "Sarson Tel 1 L|Litre|165",
  "Chai Patti 500 g|Packet|290",
  "Doodh 500 ml|Packet|34",
  "Basmati Rice|Kg|128",
  "Moong Dal|Kg|142",
  "Namak 1 kg|Packet|28",
  "Desi Ghee 500 ml|Jar|340",
  "Besan 500 g|Packet|62",
  "Paneer 200 g|Packet|92",
  "Poha 500 g|Packet|48",
  "Rajma Chitra|Kg|156",
  "Sooji 500 g|Packet|36",
  "Haldi Powder 100 g|Packet|32",
  "Lal Mirch Powder 200 g|Packet|86",
  "Dahi 400 g|Cup|42",
  "Maida|Kg|44",
  "Kabuli Chana|Kg|138",
  "Jeera 100 g|Packet|58",
  "Garam Masala 50 g|Packet|64",
  "Glucose Biscuit|Packet|10",
  "Namkeen Sev 400 g|Packet|110",
  "Nahane Ka Sabun (4 pc)|Pack|148",
  "Detergent Powder 1 kg|Packet|124",
  "Bartan Bar|Pc|10",
  "Nariyal Tel 200 ml|Bottle|98",
  "Agarbatti|Packet|25",
  "Machis (10 pc)|Pack|20",
].map(item);

const dish = (line: string): TileDish => {
  const [name = "", category = "", half = "", full = "0", foodIcon = "", meat = ""] = line.split("|");
  return {
    id: name,
    name,
    category,
    isVeg: !meat,
    isAvailable: true,
    supportsHalf: half !== "",
    halfPrice: Number(half),
    fullPrice: Number(full),
    foodIcon,
  };
};

export const dishes: TileDish[] = [
  "Paneer Butter Masala|Main Course|150|260|🍛",
  "Butter Chicken|Main Course|190|340|🍗|meat",
  "Dal Tadka|Main Course|110|180|🍲",
  "Veg Dum Biryani|Rice & Biryani|130|210|🍚",
  "Chicken Biryani|Rice & Biryani|160|280|🍚|meat",
  "Jeera Rice|Rice & Biryani||140|🍚",
  "Butter Naan|Roti & Naan||45|🫓",
  "Tandoori Roti|Roti & Naan||20|🫓",
  "Paneer Tikka|Starters|140|240|🍢",
  "Samosa (2 pc)|Starters||40|🥟",
  "Kachumber Salad|Starters||80|🥗",
  "Meetha Lassi|Chai & Drinks||60|🥛",
  "Masala Chai|Chai & Drinks||25|☕",
].map(dish);

export const accounts: KhataAccount[] = [
  { id: "k1", name: "Mahesh Joshi", phone: "98260 11876", totalUdhaar: 2400, accountTag: "Monthly Tiffin" },
  { id: "k2", name: "Sunita Sharma", phone: "98930 22417", totalUdhaar: 0, accountTag: "Regular Diner" },
  { id: "k3", name: "Imran Qureshi", phone: "97520 60314", totalUdhaar: 1382, accountTag: "Corporate Credit" },
];

const bill = (line: string): BillRowData => {
  const [party = "", number = "", paymentMode = "", total = "0", time = "", itemsText = ""] = line.split("|");
  return {
    party,
    billNumber: `BILL-${number}`,
    paymentMode,
    total: Number(total),
    itemsText,
    createdAt: `2026-12-26T${time}:00`,
  };
};

export const bills: BillRowData[] = [
  "Sunita Sharma|1038|UPI|215|18:38|2× Doodh 500 ml, 1× Paneer 200 g, 1× Bread 400 g",
  "Walk-in Guest|1037|CASH|527|18:31|1× Chakki Atta 5 kg, 2× Cheeni, 1× Sarson Tel 1 L",
  "Imran Qureshi|1036|UDHAAR|1382|18:12|5× Basmati Rice, 2× Toor Dal, 1× Desi Ghee 500 ml",
  "Walk-in Guest|1035|CASH|273|17:58|4× Glucose Biscuit, 2× Namkeen Sev 400 g",
  "Kavita Joshi|1034|UPI|615|17:44|1× Chai Patti 500 g, 2× Cheeni, 6× Doodh 500 ml",
  "Mahesh Tiffin Service|1033|SPLIT|2746|17:20|10× Basmati Rice, 5× Toor Dal, 3× Sarson Tel 1 L",
  "Walk-in Guest|1032|UPI|151|17:02|1× Detergent Powder 1 kg, 2× Bartan Bar",
  "Deepak Verma|1031|CASH|221|16:47|2× Besan 500 g, 1× Lal Mirch Powder 200 g",
].map(bill);
