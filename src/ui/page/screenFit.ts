/** How large this device shows the app; kept on the device. */
import { readJson, writeJson } from "../../utils/documents/index.ts";

export const SCREEN_FIT_STORAGE_KEY = "quenvo_screen_fit_v1";
export const MIN_ZOOM_PERCENT = 75;
export const MAX_ZOOM_PERCENT = 130;
export const ZOOM_STEP_PERCENT = 5;

export interface ScreenFitSettings {
  zoomPercent: number;
  /** Tighter spacing for dense tables. */
  compactMode: boolean;
  /** The zoom was last set by "Fit". */
  fitActive: boolean;
}

export const defaultScreenFit: ScreenFitSettings = { zoomPercent: 100, compactMode: false, fitActive: false };

/** The nearest step of 5 % within the limits. */
export function clampZoomPercent(percent: number): number {
  const stepped = Math.floor(percent / ZOOM_STEP_PERCENT + 0.5) * ZOOM_STEP_PERCENT;
  return Math.min(MAX_ZOOM_PERCENT, Math.max(MIN_ZOOM_PERCENT, stepped));
}

export function loadScreenFitSettings(): ScreenFitSettings {
  const stored = readJson<Partial<ScreenFitSettings> | null>(SCREEN_FIT_STORAGE_KEY, null);
  if (!stored) return defaultScreenFit;
  return {
    zoomPercent: clampZoomPercent(Number(stored.zoomPercent) || 100),
    compactMode: Boolean(stored.compactMode),
    fitActive: Boolean(stored.fitActive),
  };
}

export const saveScreenFitSettings = (settings: ScreenFitSettings): void => writeJson(SCREEN_FIT_STORAGE_KEY, settings);

/** The zoom at which this window shows the whole page without scrolling sideways. */
export function computeAutoFitZoom(): number {
  if (typeof window === "undefined") return 100;
  const { documentElement: root, body } = document;
  const width = window.innerWidth || root.clientWidth || 1366;
  const height = window.innerHeight || root.clientHeight || 768;
  const contentWidth = Math.max(root.scrollWidth || 0, body?.scrollWidth || 0);

  if (width < 1280) {
    const designWidth = Math.min(1380, Math.max(1220, contentWidth > width ? contentWidth : 1280));
    const heightRatio = height < 720 ? (height / 760) * 100 : 100;
    return clampZoomPercent(Math.min((width / designWidth) * 100, heightRatio, 100));
  }
  if (contentWidth > width + 8) return clampZoomPercent((width / contentWidth) * 100);
  if (width >= 1800 && height >= 960) return 110;
  return width >= 1600 && height >= 880 ? 105 : 100;
}
