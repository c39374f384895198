/** Photos of a menu card are read by a vision model; its answer is checked like any other input. */
import { suggestFoodIcon } from "../../../shared/foodIcons.ts";
import { roundRupee } from "../../../shared/money.ts";
import { askModel } from "../../model.ts";
import { defaultCategory, type MenuScanItem } from "./lines.ts";

const instruction = `Extract EVERY dish and beverage from this Indian/multi-cuisine restaurant menu card image or PDF.
Group each item into clean categories such as "Starters", "Main Course", "Chicken / Mutton Specials", "Biryani / Rice", "Roti / Naan", "Chinese", "Beverages", "Sweets".
Return ONLY valid JSON (no markdown fences) with this exact shape:
{
  "items": [
    {
      "name": "Paneer Butter Masala",
      "category": "Main Course",
      "isVeg": true,
      "supportsHalf": true,
      "halfPrice": 140,
      "fullPrice": 240
    }
  ]
}
Rules:
- Keep prices as numeric integers (INR). If only one price exists, set supportsHalf=false, halfPrice=null, fullPrice=<price>.
- If both Half & Full (or Quarter/Half/Full) exist, set supportsHalf=true, halfPrice=<smaller>, fullPrice=<larger>.
- Set isVeg=false for chicken, mutton, fish, egg, prawn, meat, non-veg items; otherwise true.`;

export async function scanWithModel(apiKey: string, mimeType: string, fileBase64: string): Promise<MenuScanItem[]> {
  const parts = [{ text: instruction }, { inlineData: { mimeType, data: fileBase64 } }];
  const answer = await askModel(apiKey, { parts, temperature: 0.1, answersInJson: true, longestMs: 120_000 });
  return itemsOfAnswer(answer);
}

const nonVeg = /chicken|mutton|fish|egg|prawn|keema|lamb|seekh|murgh|non-?veg/i;

function itemsOfAnswer(text: string): MenuScanItem[] {
  const json = text
    .trim()
    .replace(/^```(json\s*)?/i, "")
    .replace(/```$/, "")
    .trim();
  const parsed: unknown = JSON.parse(json);
  const listed = (parsed as { items?: unknown } | null)?.items;
  const raw = Array.isArray(listed) ? listed : Array.isArray(parsed) ? parsed : [];
  return raw.flatMap((item: Record<string, unknown> | null) => {
    const name = String(item?.name ?? "").trim();
    const price = Number(item?.fullPrice ?? item?.price ?? 0);
    if (!item || !name || !Number.isFinite(price)) return [];
    const category = String(item.category ?? "").trim() || defaultCategory;
    const fullPrice = Math.max(1, roundRupee(price));
    const halfPrice = Number(item.halfPrice) || 0;
    const supportsHalf = !!item.supportsHalf && halfPrice > 0 && halfPrice < fullPrice;
    return [
      {
        name,
        category,
        isVeg: typeof item.isVeg === "boolean" ? item.isVeg : !nonVeg.test(name),
        supportsHalf,
        ...(supportsHalf && { halfPrice: roundRupee(halfPrice) }),
        fullPrice,
        foodIcon: suggestFoodIcon(name, category),
      },
    ];
  });
}
