interface BrandLogoProps {
  variant?: "full" | "compact" | "mono" | "icon-only";
  /** The ground it stands on. */
  theme?: "dark" | "light";
  className?: string;
  /** Pixels; the width follows the picture. */
  size?: number;
}

/** Of the pictures, to their height: the page keeps their place before they come. */
const widths = { full: 3.86, compact: 3.86, mono: 3, "icon-only": 1 };

const words = "Quenvo — Billing, Inventory, Accounting";

export function BrandLogo({ variant = "full", theme = "dark", className, size = 44 }: BrandLogoProps) {
  if (variant === "icon-only") {
    return (
      <img
        className={className}
        src="/images/quenvo-emblem.png"
        alt="Quenvo"
        width={size}
        height={size}
        style={{ display: "block", borderRadius: "50%" }}
      />
    );
  }
  const file = variant === "mono" ? "quenvo-logo-mono.png" : `quenvo-logo${theme === "dark" ? "-on-dark" : ""}.webp`;
  const heights = { full: Math.max(48, Math.round(size * 1.25)), mono: Math.max(24, size) };
  const height = variant === "compact" ? Math.max(30, Math.round(size * 0.95)) : heights[variant];
  return (
    <img
      className={className}
      src={`/images/${file}`}
      alt={words}
      width={Math.round(height * widths[variant])}
      height={height}
      style={{ display: "block", width: "auto", height }}
    />
  );
}
