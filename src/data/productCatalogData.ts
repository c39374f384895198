/** What the three sample businesses sell, and the units that every business shares. */
import type {
  Brand,
  CatalogAuditLog,
  Product,
  ProductCategory,
  ProductTaxConfig,
  UnitOfMeasure,
} from "../utils/productCatalogEngine/types.ts";

const since = "2026-08-01T10:00:00Z";
const sweetShop = "biz_delhi_retail_01";
const garmentShop = "biz_mumbai_garments_02";
const computerShop = "biz_bangalore_tech_03";

const unit = (id: string, name: string, code: string, allowDecimal = false): UnitOfMeasure => ({
  id,
  businessId: null,
  name,
  code,
  allowDecimal,
  isSystemDefault: true,
  status: "ACTIVE",
  createdAt: "2026-08-01T00:00:00Z",
  updatedAt: "2026-08-01T00:00:00Z",
});

export const SYSTEM_UNITS: readonly UnitOfMeasure[] = [
  unit("unit_pcs", "Piece", "PCS"),
  unit("unit_kg", "Kilogram", "KG", true),
  unit("unit_gm", "Gram", "GRAM", true),
  unit("unit_ltr", "Litre", "LITRE", true),
  unit("unit_ml", "Millilitre", "ML", true),
  unit("unit_mtr", "Meter", "METER", true),
  unit("unit_box", "Box", "BOX"),
  unit("unit_pack", "Pack", "PACK"),
  unit("unit_doz", "Dozen", "DOZEN"),
];

const ownUnit = (unitOfShop: UnitOfMeasure, businessId: string, at: string): UnitOfMeasure => ({
  ...unitOfShop,
  businessId,
  isSystemDefault: false,
  createdAt: at,
  updatedAt: at,
});

export const INITIAL_CUSTOM_UNITS: readonly UnitOfMeasure[] = [
  ownUnit(unit("unit_delhi_plate", "Half Plate", "PLATE"), sweetShop, "2026-08-02T10:00:00Z"),
  ownUnit(unit("unit_mumbai_m", "Meter Roll", "ROLL", true), garmentShop, "2026-08-02T11:00:00Z"),
];

const category = (
  id: string,
  businessId: string,
  name: string,
  slug: string,
  productCount: number,
  description: string,
): ProductCategory => ({
  id,
  businessId,
  name,
  slug,
  description,
  parentId: null,
  status: "ACTIVE",
  productCount,
  createdAt: since,
  updatedAt: since,
});

export const INITIAL_CATEGORIES: readonly ProductCategory[] = [
  category("cat_sweets_01", sweetShop, "Traditional Sweets", "traditional-sweets", 2, "Mithai by weight and by box."),
  category("cat_bakery_01", sweetShop, "Bakery & Snacks", "bakery-snacks", 2, "Fresh snacks and bakery items."),
  category("cat_beverages_01", sweetShop, "Beverages & Tea", "beverages-tea", 1, "Hot and cold drinks."),
  category("cat_mens_01", garmentShop, "Mens Wear", "mens-wear", 2, "Shirts and trousers for men."),
  category("cat_ethnic_01", garmentShop, "Ethnic Apparel", "ethnic-apparel", 1, "Kurtas and festive wear."),
  category(
    "cat_peripherals_01",
    computerShop,
    "Computer Peripherals",
    "computer-peripherals",
    2,
    "Keyboards and mice.",
  ),
  category("cat_audio_01", computerShop, "Audio Accessories", "audio-accessories", 1, "Headphones and speakers."),
];

const brand = (id: string, businessId: string, name: string, code: string, description: string): Brand => ({
  id,
  businessId,
  name,
  code,
  description,
  status: "ACTIVE",
  createdAt: since,
  updatedAt: since,
});

export const INITIAL_BRANDS: readonly Brand[] = [
  brand("brand_house_sweets", sweetShop, "House Special", "HOUSE", "Made in the shop's own kitchen."),
  brand("brand_garden_tea", sweetShop, "Garden Leaf", "GARDEN", "Tea from the hills."),
  brand("brand_cotton_line", garmentShop, "Cotton Line", "COTTON", "Everyday cotton wear."),
  brand("brand_keyworks", computerShop, "Keyworks", "KEYWORKS", "Accessories for the desk."),
];

const taxed = (gstRate: number, hsnCode: string): ProductTaxConfig => ({
  taxType: gstRate ? "TAXABLE" : "TAX_EXEMPT",
  hsnCode,
  gstRate,
  cgstRate: gstRate / 2,
  sgstRate: gstRate / 2,
  igstRate: gstRate,
  isInclusiveOfTax: !gstRate,
});

/** A plain box, drawn in place so that it also shows without a network. */
export const PRODUCT_PLACEHOLDER_IMAGE =
  "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 48 48' fill='none' stroke='%2394a3b8' stroke-width='2'%3E%3Cpath d='M24 6 40 15v18l-16 9L8 33V15zM8 15l16 9 16-9M24 24v18'/%3E%3C/svg%3E";

const unitsByCode = new Map([...SYSTEM_UNITS, ...INITIAL_CUSTOM_UNITS].map((one) => [one.code, one]));

/** A sample product; the prices are purchase, selling and MRP. */
function product(
  [id, name, sku, barcode]: [string, string, string, string],
  categoryId: string,
  unitCode: string,
  [purchasePrice, sellingPrice, mrp]: [number, number, number],
  taxConfig: ProductTaxConfig,
  description: string,
): Product {
  const { businessId, name: categoryName } = INITIAL_CATEGORIES.find((one) => one.id === categoryId)!;
  const { id: unitId, allowDecimal } = unitsByCode.get(unitCode)!;
  const ownBrand = INITIAL_BRANDS.find((one) => one.businessId === businessId);
  return {
    id,
    businessId,
    name,
    sku,
    barcode,
    description,
    categoryId,
    categoryName,
    brandId: ownBrand?.id,
    brandName: ownBrand?.name,
    unitId,
    unitCode,
    allowDecimalQty: allowDecimal,
    purchasePrice,
    sellingPrice,
    mrp,
    currency: "INR",
    taxConfig,
    status: "ACTIVE",
    imageUrl: PRODUCT_PLACEHOLDER_IMAGE,
    priceHistory: [],
    createdAt: since,
    updatedAt: since,
  };
}

export const INITIAL_PRODUCTS: readonly Product[] = [
  {
    ...product(
      ["prod_gulab_jamun_01", "Special Gulab Jamun", "SKU-SWEET-001", "8901000000011"],
      "cat_sweets_01",
      "KG",
      [220, 320, 350],
      taxed(5, "21069099"),
      "Soft gulab jamun in light syrup.",
    ),
    priceHistory: [
      {
        id: "ph_01",
        productId: "prod_gulab_jamun_01",
        businessId: sweetShop,
        oldPurchasePrice: 210,
        newPurchasePrice: 220,
        oldSellingPrice: 300,
        newSellingPrice: 320,
        oldMrp: 330,
        newMrp: 350,
        changedByUserId: "usr_demo_owner",
        changedByUserName: "Demo Owner",
        reason: "Milk and sugar became dearer",
        changedAt: "2026-08-05T14:30:00Z",
      },
    ],
  },
  product(
    ["prod_kaju_katli_02", "Kaju Katli", "SKU-SWEET-002", "8901000000028"],
    "cat_sweets_01",
    "KG",
    [620, 880, 950],
    taxed(5, "21069099"),
    "Thin cashew slices with silver leaf.",
  ),
  product(
    ["prod_samosa_03", "Hot Crispy Aloo Samosa", "SKU-SNACK-003", "8901000000035"],
    "cat_bakery_01",
    "PCS",
    [7, 15, 15],
    taxed(5, "21069099"),
    "Fried fresh through the day.",
  ),
  product(
    ["prod_bread_04", "Fresh Milk Bread", "SKU-BAKERY-004", "8901000000042"],
    "cat_bakery_01",
    "PACK",
    [28, 40, 40],
    taxed(0, "19059010"),
    "Baked every morning.",
  ),
  {
    ...product(
      ["prod_masala_tea_05", "Masala Tea Pack 250 g", "SKU-TEA-005", "8901000000059"],
      "cat_beverages_01",
      "PACK",
      [95, 140, 150],
      taxed(5, "09024020"),
      "Strong leaf tea with ginger and cardamom.",
    ),
    brandId: "brand_garden_tea",
    brandName: "Garden Leaf",
  },
  product(
    ["prod_cotton_shirt_06", "Cotton Formal Shirt", "SKU-SHIRT-001", "8902000000018"],
    "cat_mens_01",
    "PCS",
    [520, 899, 1199],
    taxed(12, "62052000"),
    "Full sleeves, regular fit.",
  ),
  product(
    ["prod_silk_kurta_07", "Festive Silk Kurta", "SKU-KURTA-002", "8902000000025"],
    "cat_ethnic_01",
    "PCS",
    [1150, 1899, 2499],
    taxed(12, "62114200"),
    "Embroidered kurta for weddings and festivals.",
  ),
  product(
    ["prod_keyboard_08", "Mechanical Keyboard", "SKU-TECH-001", "8903000000015"],
    "cat_peripherals_01",
    "PCS",
    [1650, 2499, 2999],
    taxed(18, "84716040"),
    "Full size with a detachable cable.",
  ),
];

export const INITIAL_AUDIT_LOGS: readonly CatalogAuditLog[] = [
  {
    id: "log_01",
    businessId: sweetShop,
    entityType: "PRODUCT",
    entityId: "prod_gulab_jamun_01",
    action: "PRICE_CHANGE",
    actorUserId: "usr_demo_owner",
    actorUserName: "Demo Owner",
    details: 'Price updated for "Special Gulab Jamun": Selling ₹300 → ₹320, MRP ₹330 → ₹350.',
    timestamp: "2026-08-05T14:30:00Z",
  },
  {
    id: "log_02",
    businessId: sweetShop,
    entityType: "CATEGORY",
    entityId: "cat_sweets_01",
    action: "CREATE",
    actorUserId: "usr_demo_owner",
    actorUserName: "Demo Owner",
    details: 'Created product category "Traditional Sweets".',
    timestamp: since,
  },
];
