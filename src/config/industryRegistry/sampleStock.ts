/** What a shop of each kind has on its shelves, for demonstrations. */
import type { IndustrySampleItem, IndustryType } from "./types.ts";

const item = (
  id: string,
  name: string,
  price: number,
  gstRate: IndustrySampleItem["gstRate"],
  unit: string,
  details: IndustrySampleItem["details"],
): IndustrySampleItem => ({ id, name, price, gstRate, unit, details });

const car = (id: string, name: string, price: number, rc: string, chassis: string, km: number) =>
  item(id, name, price, 0, "Gaadi", { rcNumber: rc, chassisNumber: chassis, fuelType: "PETROL", kmDriven: km });
const grocery = (id: string, name: string, price: number, gst: 0 | 5, unit: string, mrp: number, cost: number) =>
  item(id, name, price, gst, unit, { mrp, purchaseRate: cost });
const sweet = (
  id: string,
  name: string,
  price: number,
  gst: 5 | 12,
  unit: string,
  pack: string,
  veg: string,
  life: string,
) => item(id, name, price, gst, unit, { weightPack: pack, isEggless: veg, shelfLife: life });
const dish = (id: string, name: string, price: number, unit: string, orderChannel: string, portionSize: string) =>
  item(id, name, price, 5, unit, { orderChannel, portionSize });

const pureVeg = "100% Pure Veg (Desi Ghee)";

export const INDUSTRY_SAMPLE_STOCK: Readonly<Record<IndustryType, readonly IndustrySampleItem[]>> = {
  USED_CAR_DEALER_AUTO: [
    car("car_1", "Lehar Hatchback 2021 (White, Petrol)", 540000, "DL 01 AB 1234", "MA1AB2CD3EF456789", 38000),
    car("car_2", "Toofan SUV 2020 (Black, Petrol)", 1120000, "HR 26 CD 5678", "MA1AB2CD3EF456790", 42000),
    car("car_3", "Sagar Sedan 2019 (Silver, Petrol)", 780000, "UP 14 EF 9012", "MA1AB2CD3EF456791", 51000),
  ],
  MOBILE_ELECTRONICS: [
    item("mob_1", "Nova X5 5G (12GB/256GB)", 54999, 18, "Piece", {
      imei1: "350000000000011",
      brandModel: "Nova X5 5G",
      ramStorage: "12GB/256GB",
    }),
    item("mob_2", "Tara M2 (8GB/256GB)", 29999, 18, "Piece", {
      ramStorage: "8GB/256GB",
    }),
    item("mob_3", "Nova Prime (128GB)", 69999, 18, "Piece", {
      ramStorage: "128GB",
    }),
  ],
  KIRANA_GENERAL_RETAIL: [
    item("kir_1", "Chakki Fresh Atta 5kg", 240, 0, "Packet", { barcode: "8900000000012", mrp: 260, purchaseRate: 215 }),
    grocery("kir_2", "Sarson Ka Tel 1 Litre", 165, 5, "Litre", 180, 148),
    grocery("kir_3", "Kadak Chai Patti 500g", 290, 5, "Packet", 310, 260),
    grocery("kir_4", "Cheeni 5kg Pack", 225, 0, "Packet", 240, 205),
  ],
  CLOTHING_GARMENTS: [
    item("cl_1", "Cotton Premium Formal Shirt (Navy Blue)", 1499, 5, "Piece", {
      brand: "Rangrez",
      fabricType: "PURE_COTTON",
      garmentSize: "L (42)",
      colorVariant: "Navy Blue",
    }),
    item("cl_2", "Slim Fit Stretchable Denim Jeans (Dark Indigo)", 2199, 5, "Piece", {
      brand: "Sutra",
      fabricType: "DENIM",
      garmentSize: "L (42)",
      colorVariant: "Dark Indigo",
    }),
    item("cl_3", "Designer Silk Kurta Pyjama Set (Golden Cream)", 3499, 12, "Set", {
      brand: "Resham",
      fabricType: "SILK",
      garmentSize: "XL (44)",
      colorVariant: "Golden Cream",
    }),
  ],
  FOOTWEAR_SHOES: [
    item("sh_1", "Pawan Running Shoes", 1899, 12, "Pair", {
      articleNumber: "ART-4521",
      brand: "Pawan",
      shoeSize: "UK 8",
      gender: "MEN_SPORTS",
    }),
    item("sh_2", "Chaal Formal Leather Shoes (Tan)", 3499, 12, "Pair", {
      articleNumber: "ART-7710",
      brand: "Chaal",
      shoeSize: "UK 9",
      gender: "MEN_FORMAL",
    }),
    item("sh_3", "Kadam Casual Flip-Flops (Black)", 499, 5, "Pair", {
      articleNumber: "ART-1180",
      brand: "Kadam",
      shoeSize: "UK 7",
      gender: "CASUAL_SLIPPERS",
    }),
  ],
  MEDICAL_PHARMACY: [
    item("med_1", "Paracetamol 500mg (Strip of 15)", 18, 5, "Strip", {
      batchNo: "BT-2291",
      drugSchedule: "OTC",
      saltComposition: "Paracetamol 500mg",
    }),
    item("med_2", "Khansi Ka Syrup 100ml", 95, 12, "Bottle", { batchNo: "BT-1180", drugSchedule: "OTC" }),
    item("med_3", "Amoxicillin 500mg (Strip of 10)", 110, 12, "Strip", {
      batchNo: "BT-3304",
      drugSchedule: "SCHEDULE_H",
      saltComposition: "Amoxicillin 500mg",
    }),
  ],
  JEWELLERY_SHOP: [
    item("jwl_1", "Sone Ki Chain 22K (10 gm)", 72500, 0, "Piece", { metalPurity: "GOLD_22K", netWeight: 10 }),
    item("jwl_2", "Chandi Ki Payal (Pair)", 4800, 0, "Pair", { metalPurity: "SILVER_925", netWeight: 48 }),
    item("jwl_3", "Jhumka 18K with Stones", 31500, 0, "Pair", { metalPurity: "GOLD_18K", netWeight: 5.2 }),
  ],
  COSMETICS_BEAUTY: [
    item("cos_1", "Matte Lipstick Rose Nude", 399, 18, "Piece", { shadeNumber: "04 Rose Nude", mrp: 449 }),
    item("cos_2", "Aloe Face Wash 100ml", 185, 18, "Piece", { skinType: "ALL_SKIN", mrp: 199 }),
    item("cos_3", "Bridal Makeup Gift Set", 2499, 18, "Set", { skinType: "ALL_SKIN", mrp: 2999 }),
  ],
  FURNITURE_WOODEN: [
    item("fur_1", "Sheesham Double Bed with Storage", 38500, 12, "Piece", {
      woodType: "SHEESHAM",
      dimensions: "78 x 72 x 36 inch",
    }),
    item("fur_2", "Dining Table Set (6 Kursi)", 32000, 12, "Set", {
      woodType: "TEAK",
      dimensions: "72 x 36 x 30 inch",
    }),
    item("fur_3", "Study Table with Drawer", 6500, 12, "Piece", {
      woodType: "ENGINEERED_WOOD",
      dimensions: "48 x 24 x 30 inch",
    }),
  ],
  SALON_BEAUTY_PARLOUR: [
    item("sal_1", "Haircut & Styling", 250, 18, "Service", { serviceType: "HAIR" }),
    item("sal_2", "Fruit Facial", 650, 18, "Service", { serviceType: "FACIAL" }),
    item("sal_3", "Bridal Makeup Package", 12500, 18, "Package", { serviceType: "BRIDAL_PACKAGE" }),
  ],
  CAR_DECOR_DETAILING: [
    item("dec_1", "9-inch Android Car Player (4GB/64GB)", 11500, 18, "Piece", {
      carModel: "Universal All Cars",
      accessoryCategory: "ANDROID_INFOTAINMENT",
      warrantyPeriodMonths: "12 Months (1 Year)",
    }),
    item("dec_2", "Ultra-Fit Nappa Leather Custom Seat Covers", 8500, 18, "Set", {
      carModel: "Toofan 2022",
      accessoryCategory: "SEAT_COVER_CUSTOM",
      warrantyPeriodMonths: "24 Months (2 Years)",
    }),
    item("dec_3", "130W High-Power LED Headlight Bulbs (Pair)", 4200, 18, "Pair", {
      carModel: "H4 / H7 Socket",
      accessoryCategory: "LED_HEADLIGHTS",
      warrantyPeriodMonths: "24 Months (2 Years)",
    }),
  ],
  REAL_ESTATE_BROKER: [
    item("prop_1", "200 Sq.Yard Corner Residential Plot (North Facing)", 8500000, 0, "Sq.Yard", {
      propertyType: "RESIDENTIAL_PLOT",
      propertyLocation: "Sector 57, Gurugram",
      areaDimensions: 200,
      registryStatus: "FREEHOLD_CLEAR_TITLE",
    }),
    item("prop_2", "3BHK Luxury High-Rise Apartment 1850 Sq.Ft", 12500000, 0, "Flat", {
      propertyType: "2BHK_3BHK_FLAT",
      propertyLocation: "Gomti Nagar",
      areaDimensions: 1850,
      registryStatus: "FREEHOLD_CLEAR_TITLE",
    }),
    item("prop_3", "Ground Floor Commercial Road-Facing SCO Shop", 6500000, 0, "Sq.Ft", {
      propertyType: "COMMERCIAL_SHOP",
      propertyLocation: "Main Road, Sector 14",
      areaDimensions: 450,
      registryStatus: "FREEHOLD_CLEAR_TITLE",
    }),
  ],
  BOUTIQUE_TAILORING: [
    item("bt_1", "Designer Punjabi Suit with Heavy Dupatta Stitching", 1450, 5, "Suit", {
      dressPattern: "DESIGNER_SUIT_PLAZO",
      karigarLaborCharge: 600,
    }),
    item("bt_2", "Bridal Blouse with Hand Aari & Zardozi Work", 2800, 5, "Piece", {
      dressPattern: "BLOUSE_PADDED_DESIGNER",
      karigarLaborCharge: 1200,
    }),
    item("bt_3", "Pure Banarasi Raw Silk Fabric (Per Meter)", 850, 5, "Piece", { dressPattern: "FABRIC_ONLY" }),
  ],
  SWEETS_BAKERY_FOOD: [
    sweet("swt_1", "Kaju Katli (Pure Desi Ghee)", 980, 5, "KG", "1 KG Dabba", pureVeg, "7 Days"),
    sweet(
      "swt_2",
      "Fresh Fruit Cream Cake (1kg Eggless)",
      650,
      5,
      "Box (Dabba)",
      "1 KG Dabba",
      "Eggless Bakery",
      "48 Hours",
    ),
    sweet("swt_3", "Saffron Rasmalai Tin (1kg)", 520, 5, "KG", "1 KG Dabba", pureVeg, "24 Hours (Chilled)"),
    sweet("swt_4", "Motichoor Laddu Gift Box (1kg)", 420, 5, "Box (Dabba)", "1 KG Dabba", pureVeg, "5 Days"),
    sweet("swt_5", "Dry Fruit Masala Namkeen Mix", 360, 12, "KG", "500g Box", "100% Pure Veg", "30 Days"),
  ],
  RESTAURANT_CAFE_KESTRAVA: [
    dish("dish_05", "Paneer Butter Masala (Half / Full)", 260, "Plate (Full/Half)", "Dine-In Table", "Full Plate"),
    dish("dish_13", "Veg Dum Biryani + Raita", 210, "Bowl", "Parcel / Takeaway", "Full Plate"),
    dish("dish_23", "Deluxe Veg Thali", 240, "Combo", "Dine-In Table", "Combo Box"),
  ],
};
