import { expect, test } from "vitest";
import { markup } from "./markup.ts";

test("whatever a person typed stays text, also inside attributes and lists", () => {
  const name = `<img src=x onerror="steal()"> & Sons`;
  const row = (item: string) => markup`<li title="${item}">${item}</li>`;
  expect(String(markup`<ul>${[row(name)]}${false}${0}</ul>`)).toBe(
    `<ul><li title="&lt;img src=x onerror=&quot;steal()&quot;&gt; &amp; Sons">` +
      `&lt;img src=x onerror=&quot;steal()&quot;&gt; &amp; Sons</li>0</ul>`,
  );
});
