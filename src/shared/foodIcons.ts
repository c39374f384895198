/** The emoji that stands for a dish without a photo. */

export interface FoodIcon {
  id: string;
  emoji: string;
  label: string;
  /** Found anywhere in a dish's name or category, also inside longer words. */
  words: readonly string[];
}

const row = (id: string, emoji: string, label: string, words: string): FoodIcon => ({
  id,
  emoji,
  label,
  words: words.split("|"),
});

export const FOOD_ICON_CATALOG: readonly FoodIcon[] = [
  row("chicken", "🍗", "Chicken", "chicken|tangdi|lollipop|wings|tandoori|murgh|tikka"),
  row("mutton", "🍖", "Mutton / Kebab", "mutton|lamb|keema|seekh|kebab|nihari|gosht"),
  row("fish_egg", "🐟", "Fish / Egg", "fish|prawn|seafood|pomfret|egg|omelette|anda|bhurji"),
  row("paneer", "🍛", "Paneer / Curry", "paneer|dal|curry|masala|kadai|butter|shahi|kofta|palak|sabji|chole|rajma"),
  row("biryani", "🍚", "Biryani / Rice", "biryani|pulao|rice|khichdi|jeera|fried rice"),
  row("thali", "🍱", "Thali / Combo", "thali|combo|platter|meal|box"),
  row("roti", "🫓", "Roti / Naan", "roti|naan|paratha|kulcha|chapati|bhakri|rumali"),
  row("burger_pizza", "🍔", "Burger / Pizza", "burger|pizza|sandwich|fries|pasta|wrap|roll"),
  row("momos_noodles", "🍜", "Momos / Noodles", "momo|noodle|chowmein|hakka|manchurian|soup|chinese|chilli"),
  row("chai_coffee", "☕", "Chai / Coffee", "chai|tea|coffee|espresso|latte|cappuccino"),
  row("drink", "🥤", "Cold Drink / Juice", "drink|coke|pepsi|lassi|juice|shake|mojito|soda|water|buttermilk|chaas"),
  row(
    "sweet",
    "🍨",
    "Sweet / Ice Cream",
    "sweet|ice cream|kulfi|gulab|jamun|rasmalai|halwa|cake|dessert|mithai|jalebi",
  ),
  row("veg_plate", "🥗", "Salad / Starter", "salad|raita|papad|starter|pakora|samosa|chaat|tikki"),
];

const plateWithCutlery = "\u{1F37D}\uFE0F";

/** The first row with a word in the name or category; a plate with cutlery when there is none. */
export const suggestFoodIcon = (dishName?: string, category?: string): string =>
  firstIcon(FOOD_ICON_CATALOG, dishName, category);

function firstIcon(icons: readonly FoodIcon[], dishName = "", category = ""): string {
  const text = `${dishName} ${category}`.toLowerCase();
  return icons.find((icon) => icon.words.some((word) => text.includes(word)))?.emoji ?? plateWithCutlery;
}

const meatIcons = new Set(["chicken", "mutton", "fish_egg"]);
const meat = FOOD_ICON_CATALOG.filter(({ id }) => meatIcons.has(id));
const meatless = FOOD_ICON_CATALOG.filter(({ id }) => !meatIcons.has(id));

interface ShownDish {
  name: string;
  category?: string | undefined;
  foodIcon?: string | undefined;
  isVeg?: boolean | undefined;
}

/** What a dish is shown with: a veg "Paneer Tikka" or "Tandoori Roti" never stands beside a chicken leg. */
export function foodIconOf({ name, category, foodIcon, isVeg }: ShownDish): string {
  const icon = foodIcon || suggestFoodIcon(name, category);
  const misleads = isVeg && meat.some(({ emoji }) => emoji === icon);
  return misleads ? firstIcon(meatless, name, category) : icon;
}
