import { PublisherChip } from "./PublisherChip.tsx";

interface PublisherBadgeProps {
  variant?: "badge" | "horizontal";
  className?: string;
  /** Pixels; only for the round badge. */
  size?: number;
}

/** Who stands behind the product. */
export function PublisherBadge({ variant = "badge", className, size = 130 }: PublisherBadgeProps) {
  if (variant === "badge") return <RoundBadge size={size} className={className} />;
  return <PublisherChip className={className} />;
}

const red = "#DC2626";
const ink = "#18171F";

function RoundBadge({ size, className }: { size: number; className: string | undefined }) {
  return (
    <svg
      className={className}
      width={size}
      height={size}
      viewBox="0 0 260 260"
      role="img"
      aria-label="Powered by Vornaxa Solutions"
      fontFamily="var(--qnw-font-family, sans-serif)"
      textAnchor="middle"
    >
      <circle cx="130" cy="130" r="123" fill="#fff" stroke={red} strokeWidth="12" />
      <rect x="113" y="28" width="34" height="26" rx="6" fill={red} />
      <text x="130" y="47" fill="#fff" fontSize="16" fontWeight="800">
        VS
      </text>
      <g fill="none" stroke={red} strokeWidth="4" strokeLinecap="round" strokeLinejoin="round">
        <path d="M168 66h9l7 24h24l6-17h-33" />
        <circle cx="187" cy="99" r="2.5" />
        <circle cx="204" cy="99" r="2.5" />
      </g>
      <text x="104" y="95" fill={ink} fontSize="36" fontWeight="800">
        Vorn
      </text>
      <text x="104" y="116" fill={red} fontSize="17" fontWeight="700" letterSpacing="8">
        AXA
      </text>
      <path d="M46 139h28M186 139h28" stroke={ink} strokeWidth="2" />
      <text x="131" y="144" fill={ink} fontSize="14" fontWeight="700" letterSpacing="3">
        SOLUTIONS
      </text>
      <rect x="30" y="158" width="200" height="56" rx="16" fill={red} />
      <path d="M96 166v40M164 166v40" stroke="#fff" strokeWidth="1" opacity="0.7" />
      <g fill="none" stroke="#fff" strokeWidth="2" strokeLinecap="round" strokeLinejoin="round">
        <path d="M52 165h22v14H52zM59 183h8M60 169l-3 3 3 3M66 169l3 3-3 3" />
        <path d="M119 173h22v9h-22zM119 173a11 8 0 0 1 22 0M122 163l3 4M138 163l-3 4" />
        <path d="M186 171v7h5l11 5v-17l-11 5zM189 178l2 6M206 172v5" />
      </g>
      <g fill="#fff" fontSize="8" fontWeight="600">
        <text x="63" y="196">
          Software
          <tspan x="63" dy="10">
            Website
          </tspan>
        </text>
        <text x="130" y="196">
          Android
          <tspan x="130" dy="10">
            Apps
          </tspan>
        </text>
        <text x="196" y="196" fontSize="6.5">
          Marketing &amp;
          <tspan x="196" dy="9" fontSize="5.5">
            advertising Services
          </tspan>
        </text>
      </g>
    </svg>
  );
}
