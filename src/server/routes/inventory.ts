/** The stock that the server keeps for a shop, apart from the page's own catalogue. A movement is only noted down. */
import type { Route } from "../http/route.ts";
import { amount, flag, optionalAmount, optionalText, optionalTime, text } from "../records/fields.ts";
import { shopRecords } from "../records/shopRecords.ts";

const guard = { modules: ["INVENTORY_STOCK"] } as const;

export const categoryFields = {
  name: text(),
  slug: text(({ name }) =>
    String(name)
      .toLowerCase()
      .replace(/[^a-z0-9]+/g, "-"),
  ),
  description: optionalText,
};

const categories = shopRecords("productCategory", {
  path: "/api/inventory/categories",
  guard,
  answers: ["category", "categories"],
  fields: categoryFields,
  required: [["name"], "Category name is required"],
  first: () => ({ isActive: true }),
});

const products = shopRecords("product", {
  path: "/api/inventory/products",
  guard,
  answers: ["product", "products"],
  fields: {
    categoryId: optionalText,
    name: text(),
    sku: text(),
    barcode: optionalText,
    sellingPrice: amount(),
    costPrice: amount(),
    mrp: amount(({ sellingPrice }) => Number(sellingPrice)),
    taxRate: amount(),
    hsnCode: optionalText,
    currentStock: amount(),
    minStockAlert: amount(),
    unit: text("PCS"),
    isActive: flag(true),
  },
  required: [["name", "sku", "sellingPrice"], "Product name, sku, and sellingPrice are required"],
  first: () => ({ minStockAlert: 5, isActive: true }),
});

const batches = shopRecords("stockBatch", {
  path: "/api/inventory/batches",
  guard,
  answers: ["batch", "batches"],
  fields: {
    productId: text(),
    batchNumber: text(),
    quantity: amount(),
    costPrice: amount(),
    sellingPrice: optionalAmount,
    expiryDate: optionalTime,
  },
  required: [["productId", "batchNumber", "quantity"], "productId, batchNumber, and quantity are required"],
});

const movements = shopRecords("stockMovement", {
  path: "/api/inventory/movements",
  guard,
  answers: ["movement", "movements"],
  fields: {
    productId: text(),
    batchId: optionalText,
    movementType: text(),
    quantity: amount(),
    unitCost: amount(),
    referenceType: optionalText,
    referenceId: optionalText,
  },
  required: [["productId", "movementType", "quantity"], "productId, movementType, and quantity are required"],
});

export const inventoryRoutes: Route[] = [
  categories.list(),
  categories.create,
  products.list({ search: ["name", "sku", "barcode"], filter: "categoryId" }),
  products.read,
  products.create,
  products.change,
  products.remove,
  batches.list(),
  batches.create,
  movements.list(),
  movements.create,
];
