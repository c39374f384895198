import { Button } from "@mantine/core";
import { useState } from "react";
import { type RestaurantPartnerProfile, restaurantEngine } from "../../../engines/partner/index.ts";
import type { MenuCategory, MenuItem } from "../../../engines/partnerMenu/index.ts";
import { nowMs } from "../../../shared/clock.ts";
import { formatInr } from "../../../shared/money.ts";
import { DishThumb } from "../../../ui/dishes/DishThumb.tsx";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { paise, vegKinds } from "../food.ts";
import styles from "./menu.module.css";
import { openingLine } from "./openingLine.ts";

interface MenuPreviewProps {
  profile: RestaurantPartnerProfile;
  categories: readonly MenuCategory[];
  /** The dishes that the screen behind lists at this moment. */
  items: readonly MenuItem[];
  onClose(): void;
}

const licenceWords = { VERIFIED: "Verified", PENDING: "Not checked yet", REJECTED: "Refused" };

function licenceLine({ id, businessId }: RestaurantPartnerProfile): string {
  const papers = restaurantEngine.getRestaurantDocuments(id, businessId);
  const licence = papers.find(({ documentType }) => documentType === "FSSAI_LICENSE");
  return `FSSAI Lic: ${licence ? licenceWords[licence.verificationStatus] : "Not uploaded"}`;
}

/** The menu as a guest would see it. Nothing can be ordered here. */
export default function LiveMenuPreviewModal({ profile, categories, items, onClose }: MenuPreviewProps) {
  const [categoryId, setCategoryId] = useState(categories[0]?.categoryId ?? "ALL");
  const [search, setSearch] = useState("");
  const [isPureVeg, setPureVeg] = useState(false);
  const shown = items.filter(
    (dish) =>
      !dish.isArchived &&
      (categoryId === "ALL" || dish.categoryId === categoryId) &&
      (!isPureVeg || dish.isVeg) &&
      (!search.trim() || dish.name.toLowerCase().includes(search.toLowerCase())),
  );
  const { city, state } = profile.address;
  const opening = openingLine(profile.businessHours, profile.operationalStatus === "OPEN", new Date(nowMs()));
  return (
    <Dialog
      title={
        <>
          Live Digital Menu Experience (Customer View) <StateBadge tone="green">Live Preview</StateBadge>
        </>
      }
      width={900}
      onClose={onClose}
      leaveLabel="Close Preview"
    >
      <header className={styles.restaurant}>
        <div>
          <h2>
            {profile.restaurantName} <StateBadge>Authentic</StateBadge>
          </h2>
          <p>
            {profile.cuisineTypes.join(", ")} • {licenceLine(profile)}
          </p>
          <p>
            {[city, state].filter(Boolean).join(", ")} · {opening}
          </p>
        </div>
        <SwitchField label="Pure Veg Only" checked={isPureVeg} onChange={setPureVeg} />
      </header>
      <div className={styles.previewTools}>
        <SearchBox value={search} placeholder="Search dishes or cuisines..." onChange={setSearch} />
        <Chips
          label="Category"
          value={categoryId}
          onChange={setCategoryId}
          items={[
            { value: "ALL", label: "All Menu" },
            ...categories
              .filter(({ isActive }) => isActive)
              .map(({ categoryId: value, name: label }) => ({ value, label })),
          ]}
        />
      </div>
      {shown.length === 0 && <EmptyText>No matching dishes found in this category.</EmptyText>}
      <div className={styles.previewDishes}>
        {shown.map((dish) => (
          <PreviewDish key={dish.itemId} dish={dish} />
        ))}
      </div>
    </Dialog>
  );
}

function PreviewDish({ dish }: { dish: MenuItem }) {
  const { name, price, compareAtPrice = 0, variants = [] } = dish;
  return (
    <article className={styles.previewDish} data-off={!dish.isAvailable || undefined}>
      <div>
        <p className={styles.hint}>
          <VegMark kind={vegKinds[dish.foodType]} /> {dish.foodType}
        </p>
        <h3>{name}</h3>
        <p className={styles.twoLines}>
          {dish.description || dish.shortDescription || "Prepared fresh with chef secret spices."}
        </p>
        <p>
          <b>{paise(price)}</b> {compareAtPrice > price && <s>{paise(compareAtPrice)}</s>}
        </p>
        {variants.length > 0 && (
          <p className={styles.tags}>
            {variants.map((variant) => (
              <StateBadge key={variant.variantId}>
                {variant.name}: {formatInr(variant.price)}
              </StateBadge>
            ))}
          </p>
        )}
      </div>
      <div className={styles.previewSide}>
        <DishThumb dish={{ name, imageUrl: dish.image, isVeg: dish.isVeg }} size="md" />
        <Button variant="default" size="compact-sm" disabled={!dish.isAvailable} aria-label={`Add ${name}`}>
          {dish.isAvailable ? "Add +" : "Sold Out"}
        </Button>
      </div>
    </article>
  );
}
