/** Hears a barcode scanner anywhere in the page: a keyboard that types faster than people do. */

export type Symbology = "EAN_13" | "EAN_8" | "UPC_A" | "CODE_128" | "OTHER";
type Listener = (code: string, symbology?: Symbology) => void;

/** Between two signs of one code. People type into fields, so there only a faster run counts. */
const longestGapMs = 120;
const longestGapInFieldMs = 60;
const shortestCode = 3;
/** Some scanners send no Enter. So many signs in one fast run come from no person. */
const shortestWithoutEnter = 6;

let buffer = "";
let isFastRun = true;
let lastKeyTime = 0;
let listeners: Listener[] = [];
let boundHandler: ((event: KeyboardEvent) => void) | undefined;
let endOfRun: ReturnType<typeof setTimeout> | undefined;

export const BarcodeScannerListener = {
  /** Once for the page; it goes on listening for as long as the page lives. */
  initialize(): void {
    if (boundHandler || typeof window === "undefined") return;
    boundHandler = hear;
    window.addEventListener("keydown", boundHandler);
  },

  /** Answers the way to stop. */
  subscribe(callback: Listener): () => void {
    BarcodeScannerListener.initialize();
    listeners = [...listeners, callback];
    return () => {
      listeners = listeners.filter((listener) => listener !== callback);
    };
  },

  emitBarcode(code: string, symbology?: Symbology): void {
    for (const listener of listeners) {
      try {
        listener(code, symbology);
      } catch (error) {
        console.error("Error in scanner listener callback:", error);
      }
    }
  },

  detectSymbology(code: string): Symbology {
    if (/^\d{13}$/.test(code)) return "EAN_13";
    if (/^\d{8}$/.test(code)) return "EAN_8";
    if (/^\d{12}$/.test(code)) return "UPC_A";
    return /^[A-Za-z0-9\-.$/+%*]+$/.test(code) ? "CODE_128" : "OTHER";
  },
};

/** By the time at which the key was pressed: a busy page hears the keys of one scan later and in jumps. */
function hear({ key, target, timeStamp }: KeyboardEvent): void {
  const now = timeStamp || performance.now();
  const gap = now - lastKeyTime;
  lastKeyTime = now;
  const isSlow = gap > (isPlainField(target) ? longestGapInFieldMs : longestGapMs);

  if (key === "Enter") {
    const code = buffer;
    const isTyped = isSlow && isPlainField(target);
    startAnew();
    if (!isTyped && code.length >= shortestCode) emit(code);
  } else if (key?.length === 1) {
    // The first sign of a scan comes after a pause too, so a slow key begins a run and is not left out.
    if (isSlow) startAnew();
    else if (gap > longestGapInFieldMs) isFastRun = false;
    buffer += key;
    clearTimeout(endOfRun);
    if (isFastRun && buffer.length >= shortestWithoutEnter) endOfRun = setTimeout(endRun, longestGapMs);
  }
}

function endRun(): void {
  const code = buffer;
  startAnew();
  emit(code);
}

function startAnew(): void {
  clearTimeout(endOfRun);
  buffer = "";
  isFastRun = true;
}

function emit(typed: string): void {
  const code = typed.trim();
  BarcodeScannerListener.emitBarcode(code, BarcodeScannerListener.detectSymbology(code));
}

/** A text field that is not there to be scanned into. */
function isPlainField(target: EventTarget | null): boolean {
  const field = target as HTMLElement | null;
  return /^(INPUT|TEXTAREA)$/.test(field?.tagName ?? "") && field?.dataset.scannerTarget === undefined;
}
