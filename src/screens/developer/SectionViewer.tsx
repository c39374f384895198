/** One section to read, with its drawing, its code, and a question to the model about it. */
import { Button, TextInput } from "@mantine/core";
import { ArrowLeft, ArrowRight, Check } from "lucide-react";
import { type ComponentType, type FormEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { CopyButton } from "../../ui/kit/fields/CopyButton.tsx";
import { Refusal } from "../../ui/kit/fields/Refusal.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import styles from "./Developer.module.css";
import { MonorepoPackageExplorer } from "./explainers/PackageExplorer.tsx";
import { RequestPipelineVisualizer } from "./explainers/RequestPipeline.tsx";
import { DatabaseSchemaExplorer } from "./explainers/SchemaExplorer.tsx";
import { TenantIsolationExplainer } from "./explainers/TenantIsolation.tsx";
import { TransactionCascadeView } from "./explainers/TransactionCascade.tsx";
import { type SpecSection, usualLanguage } from "./texts/section.ts";

/**
 * The keys are the `diagramType` values that the section texts use. The `undefined` in the type
 * makes the viewer check the lookup: a section with no type, or with one that is not listed, is
 * shown without a drawing.
 */
const drawings: Readonly<Record<string, ComponentType | undefined>> = {
  transaction_cascade: TransactionCascadeView,
  tenant_architecture: TenantIsolationExplainer,
  monorepo_map: MonorepoPackageExplorer,
  backend_pipeline: RequestPipelineVisualizer,
  schema_erd: DatabaseSchemaExplorer,
};

/**
 * The parent owns the current section and its place in the list; the viewer only asks to turn the
 * page, and shows a button only where the matching flag allows it.
 */
interface ViewerProps {
  section: SpecSection;
  hasPrev: boolean;
  hasNext: boolean;
  onPrevSection(): void;
  onNextSection(): void;
}

export function SpecSectionViewer({ section, hasPrev, hasNext, onPrevSection, onNextSection }: ViewerProps) {
  // The defaults let the code below do without checks: `content` can be split into lines and
  // `diagramType` can be looked up even when the section has neither.
  const { id, title, category, summary, keyTakeaways, diagramType = "", codeSnippet, content = "" } = section;
  const Drawing = drawings[diagramType];
  // The hook's state belongs to the viewer and not to a section. As long as the viewer stays
  // mounted, turning the page keeps the typed question and the last answer.
  const { question, setQuestion, answer, error, isWaiting, ask } = useQuestion(section);
  const page = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each section is read from its top
  useEffect(() => {
    // Runs after mounting and whenever the id changes; without it the next section would open at
    // the depth to which the last one was scrolled. The second `?.` covers surroundings whose
    // elements have no `scrollTo`, such as a simulated DOM in tests.
    page.current?.scrollTo?.({ top: 0 });
  }, [id]);

  return (
    <>
      <article ref={page} className={styles.section}>
        <p className={styles.tags}>
          <StateBadge>SECTION #{id}</StateBadge> <StateBadge>{category}</StateBadge>
          <CopyButton
            variant="subtle"
            color="accent"
            title="Copy Section Master Prompt Snippet"
            text={section.promptSnippet || summary}
            label="Copy Section Prompt"
            copiedLabel="Copied Section Prompt"
          />
        </p>
        <h1>{title}</h1>
        <p className={styles.summary}>{summary}</p>
        {keyTakeaways.length > 0 && (
          <>
            <h2>Key Architectural Takeaways:</h2>
            <ul className={styles.takeaways}>
              {keyTakeaways.map((text) => (
                <li key={text}>
                  <Check size={16} aria-hidden /> {text}
                </li>
              ))}
            </ul>
          </>
        )}
        {Drawing && (
          <div className={styles.drawing}>
            <Drawing />
          </div>
        )}
        {codeSnippet && (
          <>
            <h2>
              Technical Code / Configuration Block ({section.language ?? usualLanguage})
              <CopyButton
                variant="subtle"
                color="accent"
                text={codeSnippet}
                label="Copy Code"
                copiedLabel="Copied Code!"
              />
            </h2>
            <pre>{codeSnippet.trimStart()}</pre>
          </>
        )}
        <div className={styles.text}>{renderSectionContent(content)}</div>
        <p className={styles.turn}>
          {hasPrev ? (
            <Button
              variant="subtle"
              color="gray"
              leftSection={<ArrowLeft size={18} aria-hidden />}
              onClick={onPrevSection}
            >
              Previous Section
            </Button>
          ) : (
            <span />
          )}
          {hasNext && (
            <Button
              variant="subtle"
              color="gray"
              rightSection={<ArrowRight size={18} aria-hidden />}
              onClick={onNextSection}
            >
              Next Section
            </Button>
          )}
        </p>
      </article>
      <form className={styles.ask} onSubmit={ask}>
        <Refusal band>{error}</Refusal>
        {answer && (
          <section className={styles.answer} role="status">
            <h2>Gemini Architectural Analysis:</h2>
            <small>About "{answer.about}"</small>
            <p>{answer.text}</p>
          </section>
        )}
        <TextInput
          label={`Ask Gemini AI Studio Assistant about Section #${id}`}
          description="Have questions about edge cases, schema attributes, or backend decisions for this section? Ask Gemini directly:"
          placeholder="e.g., How does this section handle database replication or tenant isolation?"
          value={question}
          onChange={(event) => setQuestion(event.currentTarget.value)}
        />
        <Button type="submit" variant="default" loading={isWaiting} disabled={!question.trim()}>
          Analyze
        </Button>
      </form>
    </>
  );
}

/** Only marks at the beginning of a line count; whatever stands between two fences keeps its columns. */
function renderSectionContent(content: string): ReactNode[] {
  // Carried from line to line by the callback below, so the lines must be taken in order. A fence
  // that is never closed leaves all the following lines as code.
  let isCode = false;
  return content.split("\n").map((line, at) => {
    const isFence = line.startsWith("```");
    if (isFence) isCode = !isCode;
    // Both fences count as code lines themselves. The opening one has just set `isCode`, but the
    // closing one has just cleared it and needs `isFence`. For the lines "```", "a", "```", "b"
    // the first three come out as code and "b" as a paragraph.
    if (isCode || isFence) {
      return (
        <p key={at} data-code="">
          {line}
        </p>
      );
    }
    // The space belongs to each mark, so "### Rules" does not match "# " here and reaches its own
    // test on the next line. The number given to `slice` is the length of the mark with its space:
    // 4 for "### ", which leaves "Rules".
    if (line.startsWith("# ")) return <h2 key={at}>{line.slice(2)}</h2>;
    if (line.startsWith("### ")) return <h3 key={at}>{line.slice(4)}</h3>;
    if (line.startsWith("- ")) return <li key={at}>{line.slice(2)}</li>;
    if (line.startsWith("> ")) return <blockquote key={at}>{line.slice(2)}</blockquote>;
    // Blank lines outside code produce nothing, while inside a fence they were already returned
    // above and keep their place.
    return line.trim() ? <p key={at}>{line}</p> : null;
  });
}

/** The answer keeps the name of the section that it is about: the reader may have turned the page. */
function useQuestion({ id, title }: SpecSection) {
  const [question, setQuestion] = useState("");
  const [answer, setAnswer] = useState<{ about: string; text: string }>();
  const [error, setError] = useState("");
  const [isWaiting, setWaiting] = useState(false);
  const ask = async (event: FormEvent) => {
    // Otherwise the browser would send the form itself and load the page anew.
    event.preventDefault();
    // A question of blanks, or a second submit while one is under way, is dropped without a
    // message.
    if (!question.trim() || isWaiting) return;
    setWaiting(true);
    // The old refusal and the old answer go before the request starts, so the reader never sees an
    // earlier result beside the new question's outcome. The question itself is kept and can be
    // sent again after a refusal.
    setError("");
    setAnswer(undefined);
    try {
      // Not by `callServer`: the till's session has no part in it.
      const response = await fetch("/api/gemini/analyze", {
        method: "POST",
        headers: { "Content-Type": "application/json" },
        body: JSON.stringify({ prompt: `Regarding Section "${title}": ${question}`, sectionId: id }),
      });
      // The body is read before the status is looked at, because a refusal carries its reason in
      // the same JSON. A body that is not JSON throws here and ends in the `catch` like any other
      // failure.
      const body = (await response.json()) as { analysis?: string; error?: string };
      // Thrown only to reach the `catch` below, so that a refusal by the server and a failed
      // connection are shown in the same way.
      if (!response.ok) throw new Error(body.error || "API Error");
      // `title` is the one from the render in which the question was sent. If the reader turns
      // from section 2 to section 3 while waiting, the answer is still marked with the title of
      // section 2.
      if (body.analysis) setAnswer({ about: title, text: body.analysis });
    } catch (failure) {
      setError((failure as Error).message || "Failed to analyze with Gemini");
    } finally {
      // Runs after success and failure alike; without it one failed request would block every
      // later question through the `isWaiting` check above.
      setWaiting(false);
    }
  };
  return { question, setQuestion, answer, error, isWaiting, ask };
}
