/**
 * The page for somebody who reads Devanagari. Each screen says its words once, where they are shown; this puts the Hindi
 * ones in their place, before anything is painted, and the screens' own ones back when another language is chosen.
 */
import { inHindi, keepNames, OWN_NAMES_EVENT } from "./inHindi.ts";

interface Reading {
  own: string;
  hindi: string;
}

const spokenAttributes = ["aria-label", "title", "placeholder", "alt"];
/** What comes out of the shop's books: its goods, customers, suppliers, staff. */
const named = "[translate=no]";
/** Slips look as they are printed, and what somebody types is his. */
const untouched = `${named}, [lang=hi-Latn], [data-as-printed], script, style, textarea, pre, code`;
/** The open view, or a part of it, that stays in Latin letters. */
const inLatin = "[data-view][lang=hi-Latn], [data-view] [lang=hi-Latn]";
/** What they show was chosen from a list; also where somebody types to search it. */
const chosen = "input[readonly], input.mantine-Select-input";

/** Dialogs and lists over the page, and the messages beside them. */
const floating = "#layers, #layers ~ *";
/** The menu and the search: they are the same over every view. */
const ofEveryView = "[data-every-view]";

/** Answers how to stop. */
export function readInHindi(): () => void {
  const page = document.body;
  const texts = new WeakMap<Node, Reading>();
  const attributes = new WeakMap<Element, Map<string, Reading>>();
  const choices = new Map<HTMLInputElement, () => void>();
  /** Looked for once for all that changes together: a dialog has hundreds of texts, and the page thousands of elements. */
  let speaksLatin: boolean | undefined;

  /** A dialog, a list or a message that floats over the page speaks as the view that has opened it. */
  const isOurs = (element: Element | null): boolean => {
    if (element?.closest(untouched)) return false;
    if (!element?.closest(floating) || element.closest(ofEveryView)) return true;
    speaksLatin ??= document.querySelector(inLatin) !== null;
    return !speaksLatin;
  };
  const readText = (node: Node) => {
    const own = node.nodeValue ?? "";
    if (node.parentElement?.matches(named)) return keepNames([own.replaceAll("\u00a0", " ")]);
    if (texts.get(node)?.hindi === own || !isOurs(node.parentElement)) return;
    const hindi = inHindi(own);
    if (hindi === own) return void texts.delete(node);
    texts.set(node, { own, hindi });
    node.nodeValue = hindi;
  };
  const readAttribute = (element: Element, name: string) => {
    const own = element.getAttribute(name);
    const readings = attributes.get(element) ?? new Map<string, Reading>();
    if (!own || readings.get(name)?.hindi === own || !isOurs(element)) return;
    // A tile is called by the name that stands on it.
    if (element.querySelector(named)?.textContent === own) return;
    const hindi = inHindi(own);
    if (hindi === own) return void readings.delete(name);
    attributes.set(element, readings.set(name, { own, hindi }));
    element.setAttribute(name, hindi);
  };
  const readAll = (root: Node) => {
    // First the names, as the labels around them speak of them.
    if (root instanceof Element) for (const name of root.querySelectorAll(named)) name.childNodes.forEach(readText);
    for (const node of within(root)) {
      if (!(node instanceof Element)) readText(node);
      else {
        for (const name of spokenAttributes) if (node.hasAttribute(name)) readAttribute(node, name);
        if (node instanceof HTMLInputElement && node.matches(chosen) && !choices.has(node) && isOurs(node))
          choices.set(node, readChoice(node));
      }
    }
  };

  const watch = new MutationObserver((changes) => {
    speaksLatin = undefined;
    for (const { type, target, attributeName, addedNodes } of changes) {
      if (type === "characterData") readText(target);
      else if (type === "attributes") readAttribute(target as Element, attributeName ?? "");
      else addedNodes.forEach(readAll);
    }
    for (const [field, giveBack] of choices) {
      if (field.isConnected) continue;
      giveBack();
      choices.delete(field);
    }
  });
  readAll(page);
  watch.observe(page, {
    subtree: true,
    childList: true,
    characterData: true,
    attributes: true,
    attributeFilter: spokenAttributes,
  });

  const giveBack = () => {
    for (const node of within(page)) {
      const text = texts.get(node);
      if (text?.hindi === node.nodeValue) node.nodeValue = text?.own ?? null;
      if (!(node instanceof Element)) continue;
      for (const [name, { own, hindi }] of attributes.get(node) ?? []) {
        if (node.getAttribute(name) === hindi) node.setAttribute(name, own);
      }
    }
  };
  // What was read before a name was known is read again, as whatever changes.
  window.addEventListener(OWN_NAMES_EVENT, giveBack);
  return () => {
    window.removeEventListener(OWN_NAMES_EVENT, giveBack);
    watch.disconnect();
    for (const giveFieldBack of choices.values()) giveFieldBack();
    giveBack();
  };
}

function* within(root: Node): Generator<Node> {
  const walk = document.createTreeWalker(root, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
  for (let node: Node | null = root; node; node = walk.nextNode()) yield node;
}

/**
 * A list of choices shows the chosen one in a field that its component owns and sets anew whenever it likes: the field
 * goes on answering with the component's text, and shows the Hindi one, until somebody types something else into it.
 */
function readChoice(field: HTMLInputElement): () => void {
  const shown = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value");
  const before = Object.getOwnPropertyDescriptor(field, "value");
  let own = field.value;
  let hindi = "";
  const show = (text: string) => shown?.set?.call(field, text);
  const read = (text: string) => {
    own = text;
    hindi = inHindi(text);
    show(hindi);
  };
  const answer = (): string => {
    const text = shown?.get?.call(field);
    return text === hindi ? own : text;
  };
  Object.defineProperty(field, "value", {
    configurable: true,
    get: answer,
    set: (text: string) => {
      // The component compares what is typed with what it has set last.
      before?.set?.call(field, text);
      read(String(text));
    },
  });
  read(own);
  return () => {
    const text = answer();
    if (before) Object.defineProperty(field, "value", before);
    else Reflect.deleteProperty(field, "value");
    show(text);
  };
}
