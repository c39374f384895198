/** HTML written by hand (print windows, receipts, mails) in which a name like "<img onerror=…>" stays a name. */

/** Text that is already HTML. */
export class Markup {
  constructor(readonly html: string) {}
  toString(): string {
    return this.html;
  }
}

/** Markup goes in as it is, a list one after the other, nothing for an absent value, and any other text escaped. */
export type MarkupValue = Markup | string | number | false | null | undefined | readonly MarkupValue[];

export const escapeHtml = (text: unknown): string =>
  String(text ?? "")
    .replaceAll("&", "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll(">", "&gt;")
    .replaceAll('"', "&quot;");

/** markup`<b title="${name}">${name}</b>`; put attributes in double quotes. */
export function markup(html: TemplateStringsArray, ...values: MarkupValue[]): Markup {
  return new Markup(html.reduce((built, part, index) => built + inserted(values[index - 1]) + part));
}

function inserted(value: MarkupValue): string {
  if (value === null || value === undefined || value === false) return "";
  if (value instanceof Markup) return value.html;
  return typeof value === "object" ? value.map(inserted).join("") : escapeHtml(value);
}
