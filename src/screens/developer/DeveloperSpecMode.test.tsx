/*
 * Drives the whole developer mode as a reader would, with a plain paragraph in place of the real
 * screens. The first test walks through the phases, their tools and the sections of phase0, and
 * compares localStorage before and after. The second answers the viewer's question form from a
 * stubbed `fetch`, and the third checks the texts themselves without rendering anything. The phase
 * texts are loaded asynchronously, so the walks wait for their marks on the page before they go
 * on.
 */
import { act, render, screen, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { safeStorage } from "../../utils/safeStorage.ts";
import DeveloperSpecMode from "./DeveloperSpecMode.tsx";
import { workspacePackages } from "./explainers/workspacePackages.ts";
import { buildSpecificationMarkdown } from "./FullDocument.tsx";
import { allPhases, phases } from "./phases.ts";
import { filterSpecSections, sectionsOfPhase } from "./texts/sections.ts";

/**
 * The default tells the two uses apart: without a `view` the mode asked for the whole shell, with
 * one it asked for a single screen by name.
 */
const Placed = ({ view = "whole shell" }: { view?: string }) => <p>Real screen: {view}</p>;

async function openMode(onExitDev = vi.fn()) {
  // Every phase's texts are requested once before rendering, so that a failing import shows up
  // here and not as a missing button later.
  await Promise.all(allPhases.map(sectionsOfPhase));
  await act(async () => {
    render(
      <KitProvider>
        <DeveloperSpecMode onExitDev={onExitDev} DemoScreen={Placed} Phase4aSuite={Placed} />
      </KitProvider>,
    );
  });
  // Waiting for the navigation makes sure that `side()` has something to search in as soon as a
  // test goes on.
  await screen.findByRole("navigation");
  return onExitDev;
}
const side = () => within(screen.getByRole("navigation"));

test("every entry of every phase leads somewhere, and nothing is stored", async () => {
  const user = userEvent.setup();
  // A copy of the entries as text, taken before the mode is mounted; the same expression after the
  // walk must give the same string.
  const before = JSON.stringify({ ...localStorage });
  const onExitDev = await openMode();
  expect(screen.getByText("Real screen: whole shell")).toBeTruthy();
  for (const phase of allPhases) {
    await user.click(side().getByRole("button", { name: phases[phase].key }));
    const sections = await sectionsOfPhase(phase);
    // The section count in the sidebar shows that the texts of the new phase have arrived.
    // Clicking a tool before that could still act on the old phase.
    await side().findByText(new RegExp(`\\(${sections.length}\\)`));
    for (const [tool] of phases[phase].tools) {
      await user.click(side().getByRole("button", { name: tool }));
      expect(side().getByRole("button", { name: tool }).getAttribute("aria-current")).toBe("page");
      // The main area must hold something other than nothing or the bare waiting text, which means
      // that the lazily loaded view has really been drawn. Only then does the missing alert on the
      // next line prove anything.
      await eventually(() => expect(screen.getByRole("main").textContent).not.toMatch(/^(Loading…)?$/));
      expect(screen.queryByRole("alert")).toBeNull();
    }
  }
  await user.click(side().getByRole("button", { name: "P0" }));
  for (const { id, title } of await sectionsOfPhase("phase0")) {
    // The anchor and the escaped dot keep the numbers apart: `^2\. ` finds "2. …" but not "12. …".
    await user.click(await side().findByRole("button", { name: new RegExp(`^${id}\\. `) }));
    expect((await screen.findByRole("heading", { level: 1 })).textContent).toBe(title);
  }
  expect(JSON.stringify({ ...localStorage })).toBe(before);
  expect(safeStorage.getItem("zr_active_tenant_id")).toBeNull();
  await user.click(screen.getByRole("button", { name: /Exit Dev Mode/ }));
  expect(onExitDev).toHaveBeenCalledOnce();
});

test("an answer of the model names the section that it is about, and a refusal is shown as it came", async () => {
  const user = userEvent.setup();
  await openMode();
  await user.click(side().getByRole("button", { name: "P0" }));
  await user.click(await side().findByRole("button", { name: /^2\. / }));
  // Taken from the front, one for each request: first a refusal with status 400, then a success. A
  // third request would get undefined.
  const answers = [
    new Response(JSON.stringify({ error: "GEMINI_API_KEY environment variable is not configured." }), { status: 400 }),
    new Response(JSON.stringify({ success: true, analysis: "By profiles." })),
  ];
  // The typed rest parameter gives `mock.calls` the argument types of `fetch`, which the checks of
  // the first call below rely on.
  const server = vi.fn(async (..._call: Parameters<typeof fetch>) => answers.shift()!);
  vi.stubGlobal("fetch", server);
  await user.type(screen.getByRole("textbox", { name: /^Ask Gemini/ }), "How?{Enter}");
  expect((await screen.findByRole("alert")).textContent).toContain("GEMINI_API_KEY");
  // No second typing is needed, because a refused question stays in the field and can be sent
  // again as it is.
  await user.click(screen.getByRole("button", { name: "Analyze" }));
  await screen.findByText("By profiles.");
  await user.click(screen.getByRole("button", { name: "Next Section" }));
  // The page now shows the next section, yet the answer must still name the one that was asked
  // about.
  expect(screen.getByRole("status").textContent).toContain("2. Businesses served by one core");
  const [, call] = server.mock.calls[0]!;
  expect(call?.headers).toEqual({ "Content-Type": "application/json" });
  expect(JSON.parse(String(call?.body))).toEqual({
    prompt: 'Regarding Section "2. Businesses served by one core": How?',
    sectionId: 2,
  });
  // The stub is global, so it is taken away again before the next test.
  vi.unstubAllGlobals();
});

test("the texts hold together: ids, drawings, packages, search and export", async () => {
  const tables = await Promise.all(
    (["phase0", "phase1", "phase2", "phase4a", "phase4b"] as const).map(sectionsOfPhase),
  );
  for (const [at, phase] of (["phase0", "phase1", "phase2", "phase4a", "phase4b"] as const).entries()) {
    const { firstSection } = phases[phase];
    // Ids must run without a gap from the phase's first number: with a first number of 20, three
    // sections have to be 20, 21 and 22.
    expect(tables[at]!.map(({ id }) => id)).toEqual(tables[at]!.map((_, place) => firstSection + place));
  }
  const all = tables.flat();
  // Phases may not share an id either; a repeated one would make the set smaller than the list.
  expect(new Set(all.map(({ id }) => id)).size).toBe(all.length);
  expect(all.filter(({ diagramType }) => diagramType === "schema_erd").map(({ slug }) => slug)).toEqual([
    "initial-database-schema",
  ]);
  expect(workspacePackages.filter(({ type }) => type === "app")).toHaveLength(4);
  expect(workspacePackages.filter(({ type }) => type === "package")).toHaveLength(7);

  // Questions of somebody new, by a word that he would type.
  for (const [word, id] of [
    ["voided bill", 6],
    ["who may call", 7],
    ["damaged", 8],
    ["profitIn", 9],
    ["npm run migration", 5],
    ["running numbers", 10],
  ] as const) {
    expect(filterSpecSections(tables[0]!, word).map((section) => section.id)).toContain(id);
  }
  // `toBe` asks for the very same array, so a search of blanks must hand back its input and not a
  // copy.
  expect(filterSpecSections(tables[0]!, "   ")).toBe(tables[0]);
  const [first] = tables[3]!;
  // The four line breaks before the fence come from a section without content: two stand before
  // the empty content and two open the code block.
  expect(buildSpecificationMarkdown("T", [first!])).toBe(
    `# T\n\n\n\n---\n\n## ${first!.title}\n\n**Category:** ${first!.category}\n\n*${first!.summary}*\n\n\n\n\`\`\`typescript\n${first!.codeSnippet}\n\`\`\``,
  );
});
