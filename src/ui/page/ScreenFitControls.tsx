import { Maximize2, Minus, Plus, RotateCcw, Rows3, X } from "lucide-react";
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { freeCorner } from "../kit/layers/freeCorner.ts";
import styles from "./ScreenFitControls.module.css";
import {
  clampZoomPercent,
  computeAutoFitZoom,
  defaultScreenFit,
  loadScreenFitSettings,
  MAX_ZOOM_PERCENT,
  MIN_ZOOM_PERCENT,
  type ScreenFitSettings,
  saveScreenFitSettings,
  ZOOM_STEP_PERCENT,
} from "./screenFit.ts";

interface ScreenFitControlsProps {
  /** Sits higher, above a phone's navigation. */
  isMobileView?: boolean;
  /** Told the percent by which the page has to scale itself; 100 when the desktop window does it. */
  onWebZoomChange(percent: number): void;
}

interface ZoomBridge {
  setZoomFactor?(factor: number): unknown;
}

export function ScreenFitControls({ isMobileView = false, onWebZoomChange }: ScreenFitControlsProps) {
  const [settings, setSettings] = useState(loadScreenFitSettings);
  const [isOpen, setOpen] = useState(true);
  const bar = useRef<HTMLDivElement>(null);
  const place = useClearPlace(bar);

  useEffect(() => {
    saveScreenFitSettings(settings);
    document.documentElement.classList.toggle("zr-compact-mode", settings.compactMode);
    onWebZoomChange(zoomDesktopWindow(settings.zoomPercent) ? 100 : settings.zoomPercent);
  }, [settings, onWebZoomChange]);

  const change = (changes: Partial<ScreenFitSettings>) => setSettings((old) => ({ ...old, ...changes }));
  const step = (by: number) =>
    change({ zoomPercent: clampZoomPercent(settings.zoomPercent + by * ZOOM_STEP_PERCENT), fitActive: false });
  const style = { right: place.right, bottom: place.bottom + (isMobileView ? 64 : 0) };
  const { zoomPercent, compactMode, fitActive } = settings;

  if (!isOpen) {
    return (
      <div ref={bar} className={styles.bar} style={style} data-keep-clear="">
        <button
          type="button"
          className={styles.pill}
          title="Open Display Zoom & Screen Fit Controls"
          onClick={() => setOpen(true)}
        >
          {zoomPercent}%{compactMode && <b>COMPACT</b>}
        </button>
      </div>
    );
  }
  return (
    <section
      ref={bar}
      className={styles.bar}
      style={style}
      data-keep-clear=""
      aria-label="Screen Zoom and Display Fit Controls"
    >
      <button
        type="button"
        title="Zoom Out (-5%)"
        aria-label="Zoom Out"
        disabled={zoomPercent <= MIN_ZOOM_PERCENT}
        onClick={() => step(-1)}
      >
        <Minus size={16} aria-hidden />
      </button>
      <output title="Current Display Zoom (75% - 130%)">{zoomPercent}%</output>
      <button
        type="button"
        title="Zoom In (+5%)"
        aria-label="Zoom In"
        disabled={zoomPercent >= MAX_ZOOM_PERCENT}
        onClick={() => step(1)}
      >
        <Plus size={16} aria-hidden />
      </button>
      <button
        type="button"
        title="Auto-Fit Screen to prevent horizontal scrolling or clipping"
        aria-pressed={fitActive}
        onClick={() => change({ zoomPercent: computeAutoFitZoom(), fitActive: true })}
      >
        <Maximize2 size={16} aria-hidden />
        Fit
      </button>
      <button
        type="button"
        title="Compact / Crop Mode: tighten padding & margins for higher POS table density"
        aria-pressed={compactMode}
        onClick={() => change({ compactMode: !compactMode })}
      >
        <Rows3 size={16} aria-hidden />
        Compact
      </button>
      <button
        type="button"
        title="Reset Zoom to 100% and Normal Spacing"
        aria-label="100%"
        onClick={() => setSettings(defaultScreenFit)}
      >
        <RotateCcw size={16} aria-hidden />
        <span className={styles.wideOnly}>100%</span>
      </button>
      <button
        type="button"
        title="Minimize Display Controls"
        aria-label="Minimize Display Controls"
        onClick={() => setOpen(false)}
      >
        <X size={16} aria-hidden />
      </button>
    </section>
  );
}

/** True when the desktop shell takes the zoom for its whole window; whether it succeeds is its own affair. */
function zoomDesktopWindow(percent: number): boolean {
  const bridge = (window as { quenvoDesktop?: ZoomBridge }).quenvoDesktop;
  if (!bridge?.setZoomFactor) return false;
  try {
    void Promise.resolve(bridge.setZoomFactor(percent / 100)).catch(() => {});
  } catch {
    // An older shell may refuse; the page stays usable at its present size.
  }
  return true;
}

/** Bottom right, beside whatever total or main button the present screen has there; looked up after every press. */
function useClearPlace(bar: React.RefObject<HTMLElement | null>) {
  const [place, setPlace] = useState({ right: 12, bottom: 12 });
  useLayoutEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const look = () => {
      // Out of sight it needs no place, and looking for one lays out the page.
      if (!bar.current || bar.current.closest("[hidden]")) return;
      const next = freeCorner(bar.current);
      setPlace((old) => (old.right === next.right && old.bottom === next.bottom ? old : next));
    };
    const lookSoon = () => {
      clearTimeout(timer);
      timer = setTimeout(look, 250); // by then the screen that was opened is drawn
    };
    look();
    lookSoon();
    const causes = ["resize", "click", "keyup", "popstate"];
    for (const cause of causes) window.addEventListener(cause, lookSoon);
    return () => {
      clearTimeout(timer);
      for (const cause of causes) window.removeEventListener(cause, lookSoon);
    };
  }, [bar]);
  return place;
}
