/**
 * The day's figures as they were kept at the last save. They stand there while a year of books is still being read, as
 * long as nobody has saved since, the day is the same and so is the person. Nothing on them can be tapped.
 */
import { todayKey } from "../../shared/days.ts";
import styles from "../../ui/kit/figures/StatCard.module.css";
import { storedOrSystemTheme } from "../../ui/page/firstTheme.ts";
import { AUTH_SESSION_CACHE_KEY, OWNER_LOCK_KEY, STAFF_SESSION_STORAGE_KEY } from "../../utils/authSessionKeys.ts";
import { readBeside } from "../../utils/documents/indexedStore.ts";
import { ordinaryStore } from "../../utils/documents/ordinaryStore.ts";
import type { DayInWords } from "./shop/dayInWords.ts";

export interface FirstFigures extends DayInWords {
  /** For whom, on which day and by which version of the page they were worked out. */
  of: string;
  /** Where they stand on the dashboard of a window of this width. */
  place: { left: number; top: number; width: number; pageWidth: number };
}

/** Nothing unless an owner is signed in: staff see what their rights let them see, and only the whole page knows those. */
export function whoseFigures(): string | undefined {
  if (ordinaryStore.get(STAFF_SESSION_STORAGE_KEY) || ordinaryStore.get(OWNER_LOCK_KEY)) return undefined;
  try {
    const { user, tenant, expiresAt } = JSON.parse(ordinaryStore.get(AUTH_SESSION_CACHE_KEY) ?? "");
    if (user.role !== "OWNER" || (expiresAt && !(Date.parse(expiresAt) > Date.now()))) return undefined;
    const program = document.querySelector<HTMLScriptElement>("script[type=module]")?.src;
    return JSON.stringify([tenant.id, tenant.businessCategory, user.id, todayKey(), program]);
  } catch {
    return undefined;
  }
}

export async function showFirstFigures(root: HTMLElement): Promise<void> {
  const figures = (await readBeside()) as FirstFigures | undefined;
  // The page itself may have been quicker.
  const isWaiting = root.querySelector(".late") !== null;
  if (!isWaiting || !figures || figures.of !== whoseFigures() || figures.place.pageWidth !== innerWidth) return;
  document.documentElement.classList.add(storedOrSystemTheme());
  // Beside the page's own content, so that they stay when the shell is there and its dashboard still on its way.
  const first = drawn(figures);
  document.body.append(first);
  const isWaitedFor = () => {
    const main = root.querySelector("main");
    return root.querySelector(".late") !== null || (main !== null && !main.textContent);
  };
  const leave = () => {
    // The dashboard may have taken them over.
    if (!root.contains(first)) first.remove();
    watch.disconnect();
    removeEventListener("click", leaveWithTap, true);
    removeEventListener("keydown", leaveWithTap, true);
  };
  const watch = new MutationObserver(() => isWaitedFor() || leave());
  // Whoever can tap already may be on the way to another screen.
  const leaveWithTap = () => root.querySelector(".late") || leave();
  watch.observe(root, { childList: true, subtree: true, characterData: true });
  addEventListener("click", leaveWithTap, true);
  addEventListener("keydown", leaveWithTap, true);
}

function drawn({ sales, cells, place }: FirstFigures): HTMLElement {
  const around = document.createElement("div");
  around.id = "first-figures";
  around.ariaBusy = "true";
  const { left, top, width } = place;
  around.style.cssText = `position: absolute; left: ${left}px; top: ${top}px; width: ${width}px; pointer-events: none`;
  const frame = element("section", "frame");
  frame.ariaLabel = "The day's figures";
  around.append(frame, element("p", "line", "Baaki page khul raha hai …"));
  const main = element("span", "inkMain", element("span", "inkLabel", sales.label), amount(sales.text));
  const parts = sales.parts.map(([name, text]) => {
    const value = document.createElement("b");
    value.textContent = text;
    return element("span", "part", element("span", "inkLabel", name), value);
  });
  const profit = { label: "Est. profit", value: "…", tone: "plain", line: "\u00a0" };
  const cards = [...cells, profit].map(({ label, value, tone, line }) => {
    const figure = element("span", "value", value);
    figure.dataset.tone = tone;
    figure.style.setProperty("--letters", String(value.length));
    return element("div", "card", element("span", "label", label), figure, element("span", "line", line));
  });
  frame.append(element("div", "strip", element("div", "ink", main, element("span", "parts", ...parts)), ...cards));
  return around;
}

function amount(text: string): HTMLElement {
  const figure = element("span", "inkAmount", text);
  figure.style.setProperty("--letters", String(text.length));
  figure.style.fontWeight = "700";
  return figure;
}

function element(tag: string, name: string, ...content: (Node | string)[]): HTMLElement {
  const made = document.createElement(tag);
  made.className = styles[name] ?? "";
  made.append(...content);
  return made;
}
