/** The widget library in the shop's colours. Brand and accent follow the theme variables on the document element. */
import { createTheme, type MantineColorsTuple } from "@mantine/core";

const shades = (hexes: string): MantineColorsTuple =>
  hexes.split(",").map((hex) => (hex.startsWith("var") ? hex : `#${hex}`)) as unknown as MantineColorsTuple;

export const theme = createTheme({
  primaryColor: "brand",
  primaryShade: 6,
  white: "#FFFFFF",
  black: "#18171F",
  colors: {
    brand: shades("FEF2F2,FEE2E2,FECACA,FCA5A5,F87171,EF4444,var(--qnw-btn-bg),var(--qnw-primary-hover),991B1B,7F1D1D"),
    red: shades("FEF2F2,FEE2E2,FECACA,FCA5A5,F87171,EF4444,DC2626,B91C1C,991B1B,7F1D1D"),
    accent: shades("EEF2FF,E0E7FF,C7D2FE,A5B4FC,818CF8,6366F1,var(--qnw-accent),4338CA,3730A3,312E81"),
    green: shades("F0FDF4,DCFCE7,BBF7D0,86EFAC,4ADE80,16A34A,15803D,166534,14532D,0F3D22"),
    yellow: shades("FFFBEB,FEF3C7,FDE68A,FCD34D,FBBF24,D97706,B45309,92400E,78350F,5F2A0B"),
    blue: shades("F0F9FF,E0F2FE,BAE6FD,7DD3FC,38BDF8,0284C7,0369A1,075985,0C4A6E,0A3A57"),
    gray: shades("F7F7FA,EFEFF4,E2E2EA,D2D2DC,BABAC8,6F6E7C,55545F,403F4A,2B2A33,18171F"),
    dark: shades("F2F2F6,D8D7E0,B4B3C0,9695A4,4B4A58,33323D,25242D,1A1A20,131318,0B0B0F"),
  },

  fontFamily: "var(--qnw-font-family)",
  headings: {
    fontFamily: "var(--qnw-font-family)",
    fontWeight: "700",
    sizes: {
      h1: { fontSize: "1.25rem", lineHeight: "1.625rem" },
      h2: { fontSize: "1rem", lineHeight: "1.375rem" },
      h3: { fontSize: "0.875rem", lineHeight: "1.25rem" },
    },
  },
  fontSizes: { xs: "0.75rem", sm: "0.8125rem", md: "0.875rem", lg: "1rem", xl: "1.25rem" },
  lineHeights: { xs: "1rem", sm: "1.125rem", md: "1.25rem", lg: "1.375rem", xl: "1.625rem" },
  spacing: { xs: "0.25rem", sm: "0.5rem", md: "0.75rem", lg: "1rem", xl: "1.5rem" },
  radius: { xs: "0.25rem", sm: "0.375rem", md: "0.5rem", lg: "0.75rem", xl: "1rem" },
  defaultRadius: "md",
  shadows: {
    sm: "none",
    md: "var(--shadow-float)",
    lg: "var(--shadow-float)",
    xl: "var(--shadow-dialog)",
  },
  cursorType: "pointer",
  focusRing: "never", // styles.css draws one ring for every control
  respectReducedMotion: true,

  components: {
    Button: { defaultProps: { size: "md" } },
    ActionIcon: { defaultProps: { variant: "subtle", color: "gray", size: "xl" } },
    Switch: { defaultProps: { color: "accent", size: "sm", withThumbIndicator: false } },
    Checkbox: { defaultProps: { color: "accent" } },
    Radio: { defaultProps: { color: "accent" } },
    Badge: { defaultProps: { radius: "sm" } },
    Modal: {
      defaultProps: { radius: "lg", centered: true, overlayProps: { color: "#18171f", backgroundOpacity: 0.45 } },
    },
    Drawer: {
      defaultProps: { position: "right", size: 800, overlayProps: { color: "#18171f", backgroundOpacity: 0.45 } },
    },
    // Opened with a key it begins with its first line; where the window ends it scrolls.
    Menu: {
      defaultProps: {
        shadow: "md",
        position: "bottom-end",
        withInitialFocusPlaceholder: false,
        middlewares: { size: true },
      },
    },
    Popover: { defaultProps: { shadow: "md" } },
    Portal: { defaultProps: { target: "#layers" } },
    Select: {
      defaultProps: {
        allowDeselect: false,
        comboboxProps: { shadow: "md" },
        clearButtonProps: { "aria-label": "Clear the choice" },
      },
    },
  },
});
