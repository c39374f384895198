/** Where to eat tonight: pictures first, then what a guest decides by, and the menu one tap further. */
import { Star } from "lucide-react";
import { useMemo, useState } from "react";
import { Key, Toggle } from "../../../ui/kit/fields/Light.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { type PublicRestaurant, PublicWebsiteEngine } from "../../../utils/publicWebsite/index.ts";
import { PageHead, type SitePageProps } from "./PageHead.tsx";
import { PictureSheet } from "./PictureSheet.tsx";
import { Plate } from "./Plate.tsx";
import styles from "./Restaurants.module.css";

const cuisines = [
  "ALL",
  "North Indian",
  "Sweets & Desserts",
  "Mughlai",
  "Biryani",
  "Pure Veg",
  "South Indian",
] as const;
type Cuisine = (typeof cuisines)[number];

const signatureDishes = [
  ["Special Chef Thali", "Authentic 6-curry royal assortment", "₹249", "dish-thali"],
  ["Clay Pot Dum Biryani", "Aromatic saffron basmati rice", "₹299", "dish-biryani"],
  ["Paneer Butter Masala", "Creamy tomato cashew gravy", "₹219", "dish-paneer"],
  ["Artisanal Gulab Jamun (2 pcs)", "Pure desi ghee hot dessert", "₹79", "dish-jamun"],
] as const;

export function RestaurantsDirectoryPage({ onNavigate }: SitePageProps) {
  const [search, setSearch] = useState("");
  const [cuisine, setCuisine] = useState<Cuisine>("ALL");
  const [isVegOnly, setVegOnly] = useState(false);
  const [opened, setOpened] = useState<PublicRestaurant>();
  const found = useMemo(
    () =>
      PublicWebsiteEngine.getPublicRestaurants({
        cuisine: cuisine === "ALL" ? undefined : cuisine,
        pureVegOnly: isVegOnly,
        searchQuery: search.trim(),
      }),
    [cuisine, isVegOnly, search],
  );
  const reset = () => {
    setSearch("");
    setCuisine("ALL");
    setVegOnly(false);
  };
  return (
    <>
      <PageHead label="Curated Food Directory" title="Explore Verified Neighborhood Eateries">
        Meals straight from verified kitchens, with real prices, transparent billing and contactless OTP delivery.
      </PageHead>
      <div className={styles.filters}>
        <SearchBox value={search} placeholder="Search by restaurant name, dish, or location..." onChange={setSearch} />
        {/* biome-ignore lint/a11y/noLabelWithoutControl: the switch is the control */}
        <label className={styles.veg}>
          <VegMark kind="veg" /> 100% Pure Veg
          <Toggle label="100% Pure Veg" checked={isVegOnly} onChange={setVegOnly} />
        </label>
        <div className={styles.cuisines}>
          <span>Cuisine:</span>
          <Chips<Cuisine> items={cuisines} value={cuisine} onChange={setCuisine} label="Cuisine" />
        </div>
      </div>
      <p className={styles.count} role="status">
        Showing {found.length} active published eateries
      </p>
      {found.length === 0 ? (
        <EmptyText
          hint="Try clearing your search query or switching off the pure veg toggle to view all neighborhood dining partners."
          actionLabel="Reset Filters"
          onAction={reset}
        >
          No restaurants match your filter
        </EmptyText>
      ) : (
        <ul className={styles.cards}>
          {found.map((one) => (
            <Card key={one.id} restaurant={one} onOpen={() => setOpened(one)} />
          ))}
        </ul>
      )}
      <p className={styles.count}>
        These listings are samples: names, ratings and prices show what a partner kitchen's page will look like.
      </p>
      {opened && (
        <Menu
          restaurant={opened}
          onClose={() => setOpened(undefined)}
          onOrder={() => {
            setOpened(undefined);
            onNavigate("download");
          }}
        />
      )}
    </>
  );
}

const placeOf = ({ addressSummary, city }: PublicRestaurant): string => `${addressSummary}, ${city}`;

function Card({ restaurant, onOpen }: { restaurant: PublicRestaurant; onOpen(): void }) {
  const { name, featuredBadge, isPureVeg } = restaurant;
  return (
    <li className={styles.card}>
      <div className={styles.picture}>
        <Plate picture={restaurant.heroImage} alt={name} width={640} height={400} isLazy />
        {featuredBadge && <b>{featuredBadge}</b>}
        {isPureVeg && featuredBadge !== "100% PURE VEG" && (
          <b>
            <VegMark kind="veg" /> 100% PURE VEG
          </b>
        )}
      </div>
      <h2>{name}</h2>
      <p className={styles.facts}>
        <span className={styles.rating}>
          <Star size={14} fill="currentColor" aria-hidden /> {restaurant.rating} ({restaurant.reviewCount})
        </span>
        <span>{restaurant.deliveryTimeMinutes}</span>
        <span>Min. order ₹{restaurant.minOrderAmount}</span>
      </p>
      <p className={styles.tagline}>{restaurant.tagline}</p>
      <p className={styles.small}>{placeOf(restaurant)}</p>
      <p className={styles.tags}>
        {[...restaurant.cuisineTypes, restaurant.priceTier].map((tag) => (
          <span key={tag}>{tag}</span>
        ))}
      </p>
      <Key label={`View Menu of ${name}`} onClick={onOpen}>
        View Menu
      </Key>
    </li>
  );
}

interface MenuProps {
  restaurant: PublicRestaurant;
  onClose(): void;
  onOrder(): void;
}

const Menu = ({ restaurant, onClose, onOrder }: MenuProps) => (
  <PictureSheet
    title={restaurant.name}
    picture={restaurant.heroImage}
    beside={
      <>
        <Star size={14} fill="currentColor" aria-hidden /> {restaurant.rating} rating | {restaurant.deliveryTimeMinutes}
      </>
    }
    footer={<MainButton onClick={onOrder}>Order via Festiqo App</MainButton>}
    onClose={onClose}
  >
    <p className={styles.tagline}>{restaurant.tagline}</p>
    <p className={styles.small}>{placeOf(restaurant)}</p>
    <h3>Popular Signature Delights</h3>
    <ul className={styles.dishes}>
      {signatureDishes.map(([dish, line, price, picture]) => (
        <li key={dish}>
          <img src={`/images/public/${picture}.svg`} alt="" width={56} height={56} />
          <span>
            <b>{dish}</b>
            <small>{line}</small>
          </span>
          <strong>{price}</strong>
        </li>
      ))}
    </ul>
  </PictureSheet>
);
