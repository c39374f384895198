/** The extra details that a bill records in each kind of shop; only the detailed bill screen loads them. */
import type { IndustryBillingField, IndustryType } from "./types.ts";

type Extras = Pick<IndustryBillingField, "placeholder" | "required" | "suffix">;
const required = { required: true } as const;

const field =
  (type: IndustryBillingField["type"]) =>
  (key: string, label: string, hindiLabel: string, extras: Extras = {}): IndustryBillingField => ({
    key,
    label,
    hindiLabel,
    type,
    ...extras,
  });
const text = field("text");
const number = field("number");
const date = field("date");

const yesNo = (key: string, label: string, hindiLabel: string, defaultValue: boolean): IndustryBillingField => ({
  ...field("boolean")(key, label, hindiLabel),
  defaultValue,
});

const choice = (
  key: string,
  label: string,
  hindiLabel: string,
  defaultValue: string,
  options: readonly string[],
  extras: Extras = {},
): IndustryBillingField => ({ ...field("select")(key, label, hindiLabel, extras), options, defaultValue });

const rupees = (placeholder: string): Extras => ({ placeholder, suffix: "₹" });

export const INDUSTRY_BILLING_FIELDS: Readonly<Record<IndustryType, readonly IndustryBillingField[]>> = {
  USED_CAR_DEALER_AUTO: [
    text("rcNumber", "RC Number", "गाड़ी RC नंबर", { ...required, placeholder: "e.g. DL 01 AB 1234" }),
    text("chassisNumber", "Chassis Number", "चेसिस नंबर", { ...required, placeholder: "e.g. MA1AB2CD3EF456789" }),
    text("engineNumber", "Engine Number", "इंजन नंबर", { placeholder: "e.g. K12MN1234567" }),
    choice("fuelType", "Fuel Type", "ईंधन", "PETROL", ["PETROL", "DIESEL", "CNG", "ELECTRIC", "HYBRID"]),
    number("kmDriven", "KM Driven", "चली हुई KM", { placeholder: "45000", suffix: "KM" }),
    text("rtoState", "RTO Transfer State", "RTO ट्रांसफर राज्य", { placeholder: "e.g. Delhi DL-01" }),
    number("refurbishmentLabor", "Fitting / Repair Labor", "मैकेनिक / फिटिंग लेबर", rupees("3000")),
    number("bankLoanDisbursed", "Bank Loan Disbursal", "बैंक लोन अमाउंट", rupees("250000")),
    number("customerDownPayment", "Customer Down Payment", "ग्राहक डाउन पेमेंट", rupees("50000")),
  ],
  MOBILE_ELECTRONICS: [
    text("imei1", "Primary IMEI (15 Digits)", "IMEI 1 (15 अंक)", { ...required, placeholder: "e.g. 350000000000011" }),
    text("imei2", "Secondary IMEI 2", "IMEI 2", { placeholder: "e.g. 350000000000012" }),
    text("brandModel", "Brand & Model", "ब्रांड व मॉडल", { ...required, placeholder: "e.g. Nova X5 5G" }),
    choice("ramStorage", "RAM / Storage", "रैम व मेमोरी", "8GB/256GB", [
      "4GB/64GB",
      "6GB/128GB",
      "8GB/128GB",
      "8GB/256GB",
      "12GB/256GB",
      "12GB/512GB",
      "16GB/1TB",
    ]),
    text("colorVariant", "Color Variant", "रंग", { placeholder: "e.g. Cosmic Black" }),
    number("batteryHealth", "Battery Health %", "बैटरी हेल्थ", { placeholder: "100", suffix: "%" }),
    yesNo("isEmiFinanced", "Finance on In-House EMI?", "दुकान की किश्त (EMI)?", false),
  ],
  KIRANA_GENERAL_RETAIL: [
    text("barcode", "Barcode Number", "बारकोड नंबर", { placeholder: "Scan or Type EAN-13" }),
    text("batchNo", "Batch Number", "बैच नंबर", { placeholder: "e.g. B-994" }),
    date("expiryDate", "Expiry Date", "एक्सपायरी डेट"),
    number("mrp", "Print MRP (₹)", "MRP रेट", rupees("250")),
    number("purchaseRate", "Khareed Rate (Cost)", "खरीद भाव", rupees("210")),
    number("looseWeightGram", "Loose Grams / ML", "खुला वजन (ग्राम)", { placeholder: "500", suffix: "gm" }),
  ],
  CLOTHING_GARMENTS: [
    text("barcode", "Tag Barcode", "टैग बारकोड", { placeholder: "Scan Garment Tag" }),
    text("brand", "Brand Name", "ब्रांड", { placeholder: "e.g. Rangrez / Sutra / Resham" }),
    choice("fabricType", "Fabric Material", "कपड़े का प्रकार", "PURE_COTTON", [
      "PURE_COTTON",
      "LINEN",
      "SILK",
      "DENIM",
      "POLYESTER_BLEND",
      "WOOLEN",
      "KHADI",
    ]),
    choice(
      "garmentSize",
      "Size",
      "साइज़",
      "L (42)",
      ["S (38)", "M (40)", "L (42)", "XL (44)", "XXL (46)", "FREE_SIZE"],
      required,
    ),
    text("colorVariant", "Color / Shade", "रंग", { placeholder: "e.g. Navy Blue / Maroon" }),
    number("seasonalDiscount", "Festive / Seasonal Discount %", "त्योहार छूट %", { placeholder: "10", suffix: "%" }),
  ],
  FOOTWEAR_SHOES: [
    text("articleNumber", "Article Number", "आर्टिकल नंबर", { ...required, placeholder: "e.g. ART-4521" }),
    text("brand", "Brand", "ब्रांड", { ...required, placeholder: "e.g. Pawan / Chaal / Kadam / Safar" }),
    choice(
      "shoeSize",
      "Shoe Size (UK/IND)",
      "जूता साइज़ (UK)",
      "UK 8",
      ["UK 5", "UK 6", "UK 7", "UK 8", "UK 9", "UK 10", "UK 11", "UK 12"],
      required,
    ),
    choice("gender", "Category", "श्रेणी", "MEN_SPORTS", [
      "MEN_FORMAL",
      "MEN_SPORTS",
      "WOMEN_HEELS",
      "WOMEN_FLATS",
      "KIDS",
      "CASUAL_SLIPPERS",
    ]),
    text("colorVariant", "Shoe Color", "रंग", { placeholder: "e.g. White / Grey" }),
    text("boxLocation", "Rack / Shelf Box No.", "रैक बॉक्स नंबर", { placeholder: "Shelf A-4" }),
  ],
  MEDICAL_PHARMACY: [
    text("batchNo", "Batch Number", "बैच नंबर", { ...required, placeholder: "e.g. BT-2291" }),
    date("expiryDate", "Expiry Date", "एक्सपायरी डेट", required),
    choice("drugSchedule", "Drug Schedule", "दवा की श्रेणी", "OTC", ["OTC", "SCHEDULE_H", "SCHEDULE_H1", "NARCOTIC"]),
    text("doctorName", "Doctor Name", "डॉक्टर का नाम", { placeholder: "e.g. Dr. Sharma" }),
    text("patientName", "Patient Name", "मरीज का नाम", { placeholder: "e.g. Ramesh Kumar" }),
    text("saltComposition", "Salt Composition", "दवा का सॉल्ट", { placeholder: "e.g. Paracetamol 500mg" }),
    number("looseTablets", "Loose Tablets", "खुली गोलियां", { placeholder: "4" }),
  ],
  JEWELLERY_SHOP: [
    choice("metalPurity", "Metal & Purity", "धातु व शुद्धता", "GOLD_22K", [
      "GOLD_24K",
      "GOLD_22K",
      "GOLD_18K",
      "SILVER_999",
      "SILVER_925",
    ]),
    text("huidNumber", "Hallmark HUID", "हॉलमार्क HUID", { placeholder: "e.g. AB12CD" }),
    number("grossWeight", "Gross Weight", "कुल वजन", { ...required, placeholder: "12.5", suffix: "gm" }),
    number("netWeight", "Net Weight", "शुद्ध वजन", { ...required, placeholder: "11.8", suffix: "gm" }),
    number("metalRatePerGram", "Today's Rate per Gram", "आज का भाव (प्रति ग्राम)", rupees("6500")),
    number("makingCharges", "Making Charges", "बनवाई", rupees("4500")),
    number("oldGoldExchange", "Old Gold Exchange Value", "पुराने सोने की कीमत", rupees("15000")),
  ],
  COSMETICS_BEAUTY: [
    text("barcode", "Barcode Number", "बारकोड नंबर", { placeholder: "Scan or Type EAN-13" }),
    text("shadeNumber", "Shade / Tone", "शेड नंबर", { placeholder: "e.g. 04 Rose Nude" }),
    choice("skinType", "Skin Type", "त्वचा का प्रकार", "ALL_SKIN", [
      "ALL_SKIN",
      "OILY",
      "DRY",
      "COMBINATION",
      "SENSITIVE",
    ]),
    text("batchNo", "Batch Number", "बैच नंबर", { placeholder: "e.g. C-118" }),
    date("expiryDate", "Expiry Date", "एक्सपायरी डेट"),
    number("mrp", "Print MRP (₹)", "MRP रेट", rupees("399")),
  ],
  FURNITURE_WOODEN: [
    choice(
      "woodType",
      "Wood Type",
      "लकड़ी का प्रकार",
      "SHEESHAM",
      ["TEAK", "SHEESHAM", "MANGO_WOOD", "ENGINEERED_WOOD", "PLYWOOD"],
      required,
    ),
    text("dimensions", "Size (W x H x D)", "नाप (चौड़ाई x ऊंचाई x गहराई)", {
      ...required,
      placeholder: "e.g. 72 x 36 x 30 inch",
    }),
    text("polishFabric", "Polish / Fabric", "पॉलिश / कपड़ा", { placeholder: "e.g. Walnut polish, beige fabric" }),
    number("advancePaid", "Booking Advance (₹)", "बुकिंग एडवांस", rupees("5000")),
    date("deliveryDate", "Delivery Date", "डिलीवरी तारीख"),
    yesNo("installationIncluded", "Home Fitting Included?", "घर पर फिटिंग शामिल है?", true),
    choice("warrantyPeriod", "Warranty Period", "वारंटी", "12 Months (1 Year)", [
      "No Warranty",
      "12 Months (1 Year)",
      "36 Months (3 Years)",
      "60 Months (5 Years)",
    ]),
  ],
  SALON_BEAUTY_PARLOUR: [
    text("stylistName", "Stylist / Beautician", "स्टाइलिस्ट का नाम", { ...required, placeholder: "e.g. Pooja" }),
    choice("serviceType", "Service Type", "सेवा का प्रकार", "HAIR", [
      "HAIR",
      "FACIAL",
      "SPA",
      "MAKEUP",
      "BRIDAL_PACKAGE",
    ]),
    text("chairNumber", "Chair Number", "कुर्सी नंबर", { placeholder: "e.g. Chair 2" }),
    date("appointmentDate", "Appointment Date", "अपॉइंटमेंट तारीख"),
    number("stylistCommission", "Stylist Commission", "स्टाइलिस्ट कमीशन", { placeholder: "10", suffix: "%" }),
    text("membershipCard", "Membership Card No.", "मेंबरशिप कार्ड नंबर", { placeholder: "e.g. MC-108" }),
  ],
  CAR_DECOR_DETAILING: [
    text("carModel", "Car Make & Model", "कार मॉडल व नाम", {
      ...required,
      placeholder: "e.g. Toofan 2022 / Lehar 2021",
    }),
    choice(
      "accessoryCategory",
      "Category",
      "सामान श्रेणी",
      "ANDROID_INFOTAINMENT",
      [
        "ANDROID_INFOTAINMENT",
        "SEAT_COVER_CUSTOM",
        "LED_HEADLIGHTS",
        "PPF_CERAMIC_ROLL",
        "CAR_MATTING_7D",
        "AUDIO_SUBWOOFER",
        "DASHCAM_CAMERA",
      ],
      required,
    ),
    number("technicianFittingLabor", "Electrician / Fitting Labor (₹)", "फिटिंग लेबर चार्ज", rupees("800")),
    choice("warrantyPeriodMonths", "Warranty Period (Months)", "वारंटी (महीने)", "12 Months (1 Year)", [
      "No Warranty",
      "6 Months",
      "12 Months (1 Year)",
      "24 Months (2 Years)",
      "36 Months (3 Years)",
    ]),
    yesNo("wiringCouplerIncluded", "OEM Socket-to-Socket Coupler?", "कपलर फिटिंग (नो वायर कट)?", true),
  ],
  REAL_ESTATE_BROKER: [
    choice(
      "propertyType",
      "Property Type",
      "प्रॉपर्टी प्रकार",
      "RESIDENTIAL_PLOT",
      [
        "RESIDENTIAL_PLOT",
        "COMMERCIAL_SHOP",
        "2BHK_3BHK_FLAT",
        "INDEPENDENT_KOTHI",
        "AGRICULTURE_LAND",
        "WAREHOUSE_SHED",
      ],
      required,
    ),
    text("propertyLocation", "Colony / Sector Location", "कॉलोनी / लोकेशन", {
      ...required,
      placeholder: "e.g. Sector 57, Gurugram / Gomti Nagar",
    }),
    number("areaDimensions", "Area Measure (Sq.Yd / Sq.Ft / Bigha)", "क्षेत्रफल नाप", {
      ...required,
      placeholder: "200",
      suffix: "Sq.Yd",
    }),
    number("ownerExpectedRate", "Owner Demand Price (₹)", "मालिक की मांग (कीमत)", rupees("8500000")),
    number("biyanaTokenAmount", "Biyana / Advance Token Held (₹)", "बयाना टोकन राशि", rupees("500000")),
    choice("brokerageCommissionPercent", "Broker Commission %", "दलाली कमीशन %", "1% from Both Buyer & Seller", [
      "1% from Both Buyer & Seller",
      "1% from Buyer Only",
      "2% Standard Brokerage",
      "Fixed Lumpsum Commission",
    ]),
    choice("registryStatus", "Registry / Mutation Status", "रजिस्ट्री स्थिति", "FREEHOLD_CLEAR_TITLE", [
      "FREEHOLD_CLEAR_TITLE",
      "AUTHORITY_ALLOTMENT",
      "POWER_OF_ATTORNEY",
      "UNDER_LOAN_NOC_PENDING",
    ]),
  ],
  BOUTIQUE_TAILORING: [
    choice(
      "dressPattern",
      "Dress / Stitching Style",
      "सिलाई स्टाइल / पैटर्न",
      "DESIGNER_SUIT_PLAZO",
      [
        "DESIGNER_SUIT_PLAZO",
        "BRIDAL_LEHENGA_CHOLI",
        "ANARKALI_GOWN",
        "BLOUSE_PADDED_DESIGNER",
        "SHARARA_SET",
        "WESTERN_ONE_PIECE",
      ],
      required,
    ),
    text("measurementNotes", "Measurements (Length / Chest / Waist / Hip)", "नाप चार्ट (लंबाई/सीना/कमर)", {
      ...required,
      placeholder: "L:42, C:38, W:34, H:40, Neck:7/8, Slv:17",
    }),
    yesNo("customerFabricSupplied", "Customer Provided Fabric?", "ग्राहक का कपड़ा है?", true),
    date("trialDate", "Fitting Trial Date", "ट्रायल तारीख", required),
    date("finalDeliveryDate", "Final Delivery Date", "फाइनल डिलीवरी तारीख", required),
    number("karigarLaborCharge", "Master / Tailor Labor Cost (₹)", "कारीगर सिलाई मजदूरी", rupees("650")),
    number("advanceStitchingPaid", "Advance Paid by Customer (₹)", "एडवांस जमा राशि", rupees("500")),
  ],
  SWEETS_BAKERY_FOOD: [
    choice(
      "weightPack",
      "Pack Weight / Size",
      "वजन / पैक साइज",
      "1 KG Dabba",
      ["250g Box", "500g Box", "1 KG Dabba", "Loose KG", "Single Piece", "Full Tray"],
      required,
    ),
    number("netWeightGrams", "Net Weight (Grams)", "नेट वजन (ग्राम)", { placeholder: "1000", suffix: "gm" }),
    date("mfgDate", "Freshness / Mfg Date", "ताज़ा बनने की तारीख"),
    date("shelfLifeExpiry", "Best Before / Expiry", "एक्सपायरी / ताज़गी समय"),
    choice("isEggless", "Eggless / Pure Veg", "शुद्ध शाकाहारी / एगलेस", "100% Pure Veg (Desi Ghee)", [
      "100% Pure Veg (Desi Ghee)",
      "Eggless Bakery",
      "Contains Egg",
    ]),
    number("partyAdvancePaid", "Party / Shaadi Advance (₹)", "पार्टी एडवांस टोकन", rupees("0")),
    text("deliverySchedule", "Order Pickup / Delivery Date", "डिलीवरी तारीख व समय", {
      placeholder: "e.g. Today 6:30 PM",
    }),
  ],
  RESTAURANT_CAFE_KESTRAVA: [
    choice(
      "orderChannel",
      "Order Channel",
      "ऑर्डर प्रकार",
      "Dine-In Table",
      ["Dine-In Table", "Parcel / Takeaway", "Zomato / Swiggy"],
      required,
    ),
    choice("tableNumber", "Table / Counter Slot", "टेबल / काउंटर नंबर", "Table 1", [
      "Table 1",
      "Table 2",
      "Table 3",
      "Table 4",
      "Table 5",
      "Table 6",
      "Parcel Counter",
      "Online Delivery",
    ]),
    choice(
      "portionSize",
      "Portion Size",
      "प्लेट साइज",
      "Full Plate",
      ["Full Plate", "Half Plate", "Combo Box"],
      required,
    ),
    text("kitchenNote", "Chef / KOT Customization Note", "किचन निर्देश (KOT नोट)", {
      placeholder: "e.g. Less Spicy, Extra Butter, No Onion",
    }),
  ],
};
