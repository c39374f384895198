/**
 * Style sheets ask for the window's size. In the phone preview they must get the phone's, or a screen would lay itself out
 * for the desktop around it: every condition on the width is answered here, and every height measured by the window is
 * measured by the phone.
 */
const phone = { width: 390, height: 844 };

/** Until the function that it answers is called; also for styles that arrive with a screen opened meanwhile. */
export function dressForPhone(): () => void {
  const waysBack: (() => void)[] = [];
  const done = new WeakSet<StyleSheet>();
  const dress = () => {
    for (const sheet of document.styleSheets) {
      if (done.has(sheet)) continue;
      const rules = rulesOf(sheet);
      if (!rules) continue;
      done.add(sheet);
      dressRules(rules, waysBack);
    }
  };
  dress();
  const arrivals = new MutationObserver(dress);
  arrivals.observe(document.head, { childList: true });
  // A style sheet with an address has no rules before it is loaded.
  document.addEventListener("load", dress, true);
  return () => {
    arrivals.disconnect();
    document.removeEventListener("load", dress, true);
    for (const putBack of waysBack) putBack();
  };
}

/** Nothing while it loads, and for the fonts of other servers. */
function rulesOf(sheet: CSSStyleSheet): CSSRuleList | undefined {
  try {
    return sheet.cssRules;
  } catch {
    return undefined;
  }
}

function dressRules(rules: CSSRuleList, waysBack: (() => void)[]): void {
  for (const rule of rules) {
    if (rule instanceof CSSMediaRule) {
      const { media } = rule;
      const asked = media.mediaText;
      const answered = answerForPhone(asked);
      if (answered !== asked) {
        media.mediaText = answered;
        waysBack.push(() => {
          media.mediaText = asked;
        });
      }
    }
    if (rule instanceof CSSStyleRule) dressStyle(rule.style, waysBack);
    if (rule instanceof CSSGroupingRule || rule instanceof CSSStyleRule) dressRules(rule.cssRules, waysBack);
  }
}

const windowLength = /([\d.]+)[dsl]?v([hw])\b/g;

function dressStyle(style: CSSStyleDeclaration, waysBack: (() => void)[]): void {
  if (!/\dd?v[hw]/.test(style.cssText)) return;
  for (const name of [...style]) {
    const value = style.getPropertyValue(name);
    const measured = value.replace(windowLength, (_, share: string, side: string) =>
      side === "h" ? `calc(var(--phone-height) * ${Number(share) / 100})` : `${(phone.width * Number(share)) / 100}px`,
    );
    if (measured === value) continue;
    const priority = style.getPropertyPriority(name);
    style.setProperty(name, measured, priority);
    waysBack.push(() => style.setProperty(name, value, priority));
  }
}

/** `(max-width: 599.98px)` or `(width <= 599.98px)`, as browsers write either. */
const condition = /\((?:(min|max)-(width|height): *|(width|height) *([<>])=? *)([\d.]+)(px|r?em)\)/g;

/** A media query that holds, or does not hold, whatever size the window has. */
export const answerForPhone = (query: string): string =>
  query.replace(condition, (_, limit, side, otherSide, sign, amount, unit) => {
    const length = Number(amount) * (unit === "px" ? 1 : 16);
    const there = phone[(side ?? otherSide) as keyof typeof phone];
    const holds = limit === "max" || sign === "<" ? there <= length : there >= length;
    return holds ? "(min-width: 0px)" : "(max-width: 0px)";
  });
