/**
 * What a screen says, in Devanagari. Most of it is Hindi in Latin letters and needs only other letters, word by word;
 * English texts stand whole in `phrases.ts`. Names, codes and what nobody has translated stay as they are written.
 */
import { raiseEvent } from "../../../shared/events.ts";
import { phrases } from "./phrases.ts";
import { asked, borrowed, homonyms, spoken } from "./words.ts";

const read = new Map<string, string>();
const readAtMost = 5000;
/** What the shop has named in words that we know: the lamp "Diya", the category "Naya Maal". */
const ownNames = new Set<string>();

export const OWN_NAMES_EVENT = "quenvo:own-names";

/** They stay as they are wherever a text speaks of them; a word that the screens say by themselves goes on being theirs. */
export function keepNames(names: readonly string[]): void {
  const isOurs = (name: string) => [whole, borrowed, asked].some((words) => words.has(name.toLowerCase()));
  const fresh = names.filter((name) => inHindi(name) !== name && !isOurs(name));
  if (fresh.length === 0) return;
  for (const name of fresh) ownNames.add(name);
  read.clear();
  raiseEvent(OWN_NAMES_EVENT);
}

export function inHindi(text: string): string {
  if (!/[A-Za-z]{2}|^e\.g\. /.test(text) || ownNames.has(text)) return text;
  let hindi = read.get(text);
  if (hindi === undefined) {
    // Bills and customers pass by the thousand; the app's own words come again at once.
    if (read.size >= readAtMost) read.clear();
    hindi = text.startsWith("e.g. ") ? `जैसे ${inHindi(text.slice(5))}` : (asPhrase(text) ?? partByPart(text));
    read.set(text, hindi);
  }
  return hindi;
}

const partByPart = (text: string): string =>
  text
    .split(/( [·•|] |: |\n| \()/)
    .map((part, at) => (at % 2 ? part : (asPhrase(part) ?? asButton(part) ?? wordByWord(part) ?? part)))
    .join("");

const literally = (text: string) => text.replace(/[.*+?^$()|[\]\\]/g, "\\$&");
const whole = new Map(phrases.filter(([text]) => !text.includes("{}")));
/** The longest first: "Move {}'s Udhaar entry to Recycle Bin" also looks like "Move {} to Recycle Bin". */
const withNames = phrases
  .filter(([text]) => text.includes("{}"))
  .sort(([one], [other]) => other.length - one.length)
  .map(([text, hindi]) => ({ looks: new RegExp(`^${text.split("{}").map(literally).join("(.+?)")}$`, "is"), hindi }));

/** What stands around the words. The letters of "समोसा saved" belong to them. */
const aroundWords = /^([^\p{L}\p{M}\p{N}_]*)(.*?)([^\p{L}\p{M}\p{N}_%)]*)$/su;

function asPhrase(text: string): string | undefined {
  const [, before = "", middle = "", after = ""] = aroundWords.exec(text) ?? [];
  const end = after.replace(/^\.(?!\.)/, "।");
  const known = whole.get(middle.toLowerCase());
  if (known) return before + known + end;
  for (const { looks, hindi } of withNames) {
    const names = looks.exec(middle);
    let at = 0;
    // "{2}" is the second name of the English text.
    if (names) {
      return before + hindi.replace(/\{(\d?)\}/g, (_, place) => inHindi(names[Number(place) || ++at] ?? "")) + end;
    }
  }
  return undefined;
}

/** "Add Customer": what is asked for stands last. */
function asButton(text: string): string | undefined {
  const [, before = "", first = "", rest = "", after = ""] = /^(\W*)([A-Z][a-z]+) ([^&].*?)(\W*)$/s.exec(text) ?? [];
  const verb = asked.get(first.toLowerCase());
  const what =
    verb && (wordByWord(rest) ?? (ownNames.has(rest) || /^[A-Z]+-\d+(-\w+)?$/.test(rest) ? rest : undefined));
  // "Add Karein" has its verb at the end already.
  return what && !/ें$/u.test(what) ? `${before}${what} ${verb}${after}` : undefined;
}

/** "KV-1001", a hallmark "AB12CD", a car's "DL 01 AB 1234", an address: their letters are no words. */
const codes =
  /[A-Z]{2,}-[\w-]*\d[\w-]*|\b(?=\d*[A-Z])(?=[A-Z]*\d)[A-Z\d]{5,}\b|\b[A-Z]{2} \d+ [A-Z]+ \d+\b|[\w.]+@[\w.]+|\bhttps?:\S+/g;
const letter = /[A-Za-z]/;
const word = /[A-Za-z][A-Za-z'’]*/g;
const phraseWithin = new RegExp(
  `(^|[^A-Za-z-])(${[...whole.keys()]
    .filter((text) => /[ -]/.test(text))
    .sort((a, b) => b.length - a.length)
    .map(literally)
    .join("|")})(?![A-Za-z-])`,
  "gi",
);
const common =
  /^(?:[A-Z]{1,5}|v|am|pm|ml|gm|WhatsApp|Zomato|Swiggy|Google|Gmail|Quenvo|Vornaxa|Rezu|PhonePe|GPay|Excel|Windows|Android|Bluetooth)$/;

function wordByWord(text: string): string | undefined {
  const hidden: string[] = [];
  const hide = (part: string) => `⟦${hidden.push(part) - 1}⟧`;
  let plain = text.replace(codes, hide);
  for (const name of ownNames) {
    plain = plain.split(name).reduce((before, after) => {
      const isWithinWord = letter.test(before.slice(-1)) || letter.test(after.charAt(0));
      return before + (isWithinWord ? name : hide(name)) + after;
    });
  }
  const eased = plain.replace(
    phraseWithin,
    (_, before: string, phrase: string) => before + (whole.get(phrase.toLowerCase()) ?? phrase),
  );
  const tokens: string[] = eased.match(word) ?? [];
  // "Void" is a key and asks for it; "VOID" is a badge and says that it is so.
  const isAlone = /^\W*\w+\W*$/.test(eased) && !/^\W*[A-Z]+\W*$/.test(eased);
  const isSpoken = tokens.filter((token) => spoken.has(token.toLowerCase())).length > 1;
  const hindiOf = (token: string) => {
    const low = token.toLowerCase();
    return (isAlone && asked.get(low)) || spoken.get(low) || borrowed.get(low) || (isSpoken && homonyms.get(low)) || "";
  };
  const names = tokens.filter((token) => !hindiOf(token) && !common.test(token));
  const known = tokens.filter(hindiOf).length + (eased === plain ? 0 : 3);
  // A sentence around a name is ours; a name with a word that we know is somebody's shop or dish.
  if (known === 0 || known < names.length * 3 || names.some((name) => !/^[A-Z]/.test(name))) return undefined;
  return eased
    .replace(word, (token) => hindiOf(token) || token)
    .replaceAll(" & ", " और ")
    .replace(/गल्ला(?= (?:में|से|का|की|के|पर)(?!\p{M}|\p{L}))/gu, "गल्ले")
    .replace(/(\p{Script=Devanagari}["')]?)\.(?=\s|$)/gu, "$1।")
    .replace(/⟦(\d+)⟧/g, (_, at) => hidden[Number(at)] ?? "");
}
