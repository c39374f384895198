/** Dresses every shop's page: colours, letters and their size, seen here at once and everywhere after saving. */
import { Button, ColorInput } from "@mantine/core";
import { Check } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { applyThemeConfig, getThemeConfig, type ThemeConfig } from "../../../ui/page/themeConfig.ts";
import { adminRequest, useAdmin } from "../adminRequest.ts";
import styles from "./Theme.module.css";

/**
 * Name, colour and hover colour. The colours have to stay in capitals: the chosen one is found by
 * comparing config.primaryColor.toUpperCase() with them, so "#dc2626" marks the first preset,
 * while a preset written in small letters could never be marked.
 */
const BRAND_COLOR_PRESETS = [
  ["Crimson Red (Default)", "#DC2626", "#B91C1C"],
  ["Royal Blue", "#2563EB", "#1D4ED8"],
  ["Emerald Green", "#059669", "#047857"],
  ["Deep Indigo", "#4F46E5", "#4338CA"],
  ["Saffron Orange", "#EA580C", "#C2410C"],
  ["Magenta Rose", "#DB2777", "#BE185D"],
  ["Teal Cyan", "#0D9488", "#0F766E"],
  ["Slate Charcoal", "#1E293B", "#0F172A"],
] as const;
const ACCENT_COLOR_PRESETS = [
  ["Indigo", "#4F46E5"],
  ["Emerald", "#10B981"],
  ["Amber", "#D97706"],
  ["Sky Blue", "#0284C7"],
  ["Violet", "#7C3AED"],
  ["Rose", "#E11D48"],
] as const;
/**
 * The first entry is what is stored and compared, the second only what is read on the button.
 */
const THEME_FONT_OPTIONS = [
  ["Plus Jakarta Sans", "Plus Jakarta Sans (Modern SaaS)"],
  ["Inter", "Inter (Clean UI)"],
  ["Poppins", "Poppins (Geometric Friendly)"],
  ["Roboto", "Roboto (Crisp Android)"],
  ["Outfit", "Outfit (Bold Display)"],
  ["System Default", "System Default (Native OS)"],
] as const;
const UI_SCALE_OPTIONS = [
  [92, "Compact 92%", "Fits more rows & POS tiles"],
  [100, "Default 100%", "Standard balanced scale"],
  [106, "Medium 106%", "Easier counter reading"],
  [112, "Large 112%", "High-visibility large text"],
] as const;

/**
 * Names the hover colour too, since change lays these values over the present config and would
 * otherwise leave the hover colour of the earlier choice.
 */
const standard = {
  primaryColor: "#DC2626",
  primaryHoverColor: "#B91C1C",
  accentColor: "#4F46E5",
  fontFamily: "Plus Jakarta Sans",
  fontScale: 100,
};
/**
 * Asks for a hash and exactly six hex digits in either case: "#DC2626" passes, "#DC262" and the
 * short "#D22" do not.
 */
const isColor = (text: string) => /^#[0-9a-f]{6}$/i.test(text);

/**
 * An edit goes through change to wear, which fills the fields and dresses the page; publish sends
 * the whole config and wears what the server gives back. The published theme arrives by itself
 * through the effect and gives way to edits made before it.
 */
export function ThemeCustomizerPanel() {
  const published = useAdmin<{ config: ThemeConfig }>("/theme-config");
  // Starts from the config getThemeConfig gives, so the fields are filled before the server
  // answers. The function itself is handed over, and React uses it only for the first render.
  const [config, setConfig] = useState(getThemeConfig);
  const { isBusy, save } = useSaving();
  // Sets the fields and, when both colours are complete, the page. It leaves isEdited alone, so a
  // saved config can be worn without counting as an edit.
  const wear = (next: ThemeConfig) => {
    setConfig(next);
    // Half a colour changes the field but not the page.
    if (isColor(next.primaryColor) && isColor(next.accentColor)) applyThemeConfig(next);
  };
  // A ref and not state: nothing is drawn from it, and the effect has to see its newest value when
  // an answer comes late.
  const isEdited = useRef(false);
  // Builds on the config of the present render, so two calls in one handler would lose the first.
  // A preset therefore has to give its colour and hover colour in one call.
  const change = (changes: Partial<ThemeConfig>) => {
    isEdited.current = true;
    wear({ ...config, ...changes });
  };
  const { answer } = published;
  useEffect(() => {
    // It is read again after a new sign-in, which must not undo what was chosen before.
    if (!answer?.config || isEdited.current) return;
    // Does not go through change, so isEdited stays false and a later answer can still replace
    // this one.
    setConfig(answer.config);
    applyThemeConfig(answer.config);
  }, [answer]);

  const publish = () =>
    save(async () => {
      const saved = await adminRequest<{ config: ThemeConfig }>("/theme-config", {
        body: config,
        refused: "Unable to save global theme settings.",
        lost: "Save failed.",
      });
      if (!saved.success) return showToast(saved.message, "error", 8000);
      // What was chosen is now published, so a newer answer from the server may fill the fields
      // again. A refusal leaves before this line and keeps the choice protected.
      isEdited.current = false;
      // The server's own version is worn, so the fields show what it gave back even where that
      // differs from what was sent.
      wear(saved.config);
      showToast("Global theme, button colors & typography saved live to PostgreSQL!", "success");
    });
  const reset = () => {
    // Goes through change, so it counts as an edit and reaches the server only when it is
    // published.
    change(standard);
    showToast("Preview reset to default Crimson Red + Plus Jakarta Sans (100%). Click Save to publish.");
  };

  return (
    <>
      <PageTitle
        title="Global Theme, Brand Colors & Typography Customizer"
        line="Changes apply immediately across Web App, Desktop .exe, POS Buttons, Active Tabs, Landing Page & Admin Portal via PostgreSQL (--qnw-primary, --qnw-btn-bg, --qnw-accent, --qnw-font-family, --qnw-font-scale)."
      >
        <Button variant="default" onClick={reset}>
          Reset Default
        </Button>
        <Button loading={isBusy} disabled={published.isLoading} onClick={() => void publish()}>
          Save & Publish Globally
        </Button>
      </PageTitle>
      <div className={styles.columns}>
        <div>
          <h2>
            1. Primary Brand & Button Color <small>{config.primaryColor}</small>
          </h2>
          <div className={styles.choices}>
            {BRAND_COLOR_PRESETS.map(([name, color, hover]) => (
              <Choice
                key={name}
                name={name}
                color={color}
                isChosen={config.primaryColor.toUpperCase() === color}
                onChoose={() => change({ primaryColor: color, primaryHoverColor: hover })}
              />
            ))}
          </div>
          <ColorInput
            aria-label="Primary colour"
            placeholder="#DC2626"
            value={config.primaryColor}
            onChange={(color) => change({ primaryColor: color.toUpperCase(), primaryHoverColor: "" })}
          />
          <h2>
            2. Accent / Secondary Color <small>{config.accentColor}</small>
          </h2>
          <div className={styles.choices}>
            {ACCENT_COLOR_PRESETS.map(([name, color]) => (
              <Choice
                key={name}
                name={name}
                color={color}
                isChosen={config.accentColor.toUpperCase() === color}
                onChoose={() => change({ accentColor: color })}
              />
            ))}
          </div>
          <ColorInput
            aria-label="Accent colour"
            placeholder="#4F46E5"
            value={config.accentColor}
            onChange={(color) => change({ accentColor: color.toUpperCase() })}
          />
        </div>
        <div>
          <h2>3. Global Font Family</h2>
          <div className={styles.choices}>
            {THEME_FONT_OPTIONS.map(([font, label]) => (
              <Choice
                key={font}
                name={label}
                line="Quenvo ₹1,999"
                font={font}
                isChosen={config.fontFamily === font}
                onChoose={() => change({ fontFamily: font })}
              />
            ))}
          </div>
          <h2>4. Global Font Size Scale ({config.fontScale}%)</h2>
          <div className={styles.choices}>
            {UI_SCALE_OPTIONS.map(([scale, label, hint]) => (
              <Choice
                key={scale}
                name={label}
                line={hint}
                isChosen={Number(config.fontScale) === scale}
                onChoose={() => change({ fontScale: scale })}
              />
            ))}
          </div>
          <h2>Live Theme & Button Preview</h2>
          <div className={styles.preview}>
            <span style={{ background: config.primaryColor, color: "#fff" }}>Primary POS Button</span>
            <span style={{ background: config.accentColor, color: "#fff", borderRadius: "2rem" }}>
              Accent Action Pill
            </span>
            <span style={{ border: `1px solid ${config.primaryColor}`, color: config.primaryColor }}>
              Active Highlight Badge
            </span>
          </div>
        </div>
      </div>
    </>
  );
}

interface ChoiceProps {
  name: string;
  line?: string;
  color?: string;
  /**
   * Sets only the small line in this font; the name keeps the page's font, and without a line it
   * has no effect.
   */
  font?: string;
  isChosen: boolean;
  onChoose(): void;
}

/**
 * Draws all four groups of choices: a swatch for colours, a sample line for fonts, a hint for
 * scales. The tick is hidden from screen readers, which learn the state from aria-pressed. In the
 * sample, system-ui steps in when the named font is not there.
 */
const Choice = ({ name, line, color, font, isChosen, onChoose }: ChoiceProps) => (
  <button type="button" className={styles.choice} aria-pressed={isChosen} onClick={onChoose}>
    {color && <i style={{ background: color }} />}
    <span>
      {name}
      {line && <small style={font ? { fontFamily: `"${font}", system-ui` } : undefined}>{line}</small>}
    </span>
    {isChosen && <Check size={18} aria-hidden />}
  </button>
);
