interface BrandLogoProps {
  variant?: "full" | "compact" | "mono" | "icon-only";
  /** The ground it stands on. */
  theme?: "dark" | "light";
  className?: string;
  /** Pixels; the width follows the picture. */
  size?: number;
}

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
      height={height}
      style={{ display: "block", width: "auto", height }}
    />
  );
}
