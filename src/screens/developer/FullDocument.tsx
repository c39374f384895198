/** All sections of a phase as one document: to read through, to copy, to save and to print. */
import { Button } from "@mantine/core";
import { Download, Printer } from "lucide-react";
import { CopyButton } from "../../ui/kit/fields/CopyButton.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { downloadText } from "../../ui/page/download.ts";
import styles from "./Developer.module.css";
import type { SpecPhase } from "./phases.ts";
import { type SpecSection, usualLanguage } from "./texts/section.ts";

/**
 * Keeps title, stage and file name together, so that the heading on the page and the saved file
 * speak of the same phase. Only phase1 has its own set; the other phases get the second one.
 */
const words = (phase: SpecPhase) =>
  phase === "phase1"
    ? {
        title: "TOLVENU OS - PHASE 1 TECHNICAL ARCHITECTURE & PROJECT FOUNDATION SPECIFICATION",
        stage: "Phase 1 Technical Architecture (LOCKED)",
        file: "TOLVENU_OS_PHASE_1_SPECIFICATION.md",
      }
    : {
        title: "TOLVENU OS - PHASE 0 PRODUCT FOUNDATION SPECIFICATION",
        stage: "Phase 0 Product Contract (FROZEN)",
        file: "TOLVENU_OS_PHASE_0_SPECIFICATION.md",
      };

/**
 * Each section brings its own leading blank lines and rule, which is why the parts are joined with
 * nothing between them. Title, category and summary are always written; missing content becomes an
 * empty string, and without a snippet there is no code fence. An empty list still gives the title
 * line. A test compares the result character by character, line breaks included.
 */
export function buildSpecificationMarkdown(title: string, sections: readonly SpecSection[]): string {
  const texts = sections.map(({ title, category, summary, content = "", codeSnippet, language = usualLanguage }) => {
    // A snippet that names no language is fenced with `usualLanguage`, set by the default in the
    // destructuring above.
    const code = codeSnippet ? `\n\n\`\`\`${language}\n${codeSnippet}\n\`\`\`` : "";
    return `\n\n---\n\n## ${title}\n\n**Category:** ${category}\n\n*${summary}*\n\n${content}${code}`;
  });
  return `# ${title}\n\n${texts.join("")}`;
}

/**
 * Shared with the master prompt dialog, so both downloads are saved as the same type, with UTF-8
 * stated.
 */
export const markdownType = "text/markdown;charset=utf-8";

interface DocumentProps {
  sections: readonly SpecSection[];
  currentPhase?: SpecPhase;
}

/**
 * Copying and exporting use one and the same `text`, while the page below is drawn separately from
 * the same `sections`. A field added to the document therefore has to be added in both places.
 * Trimming happens only on the page; the Markdown keeps content and snippet as they were written.
 */
export function SpecificationDocumentView({ sections, currentPhase = "phase1" }: DocumentProps) {
  const { title, stage, file } = words(currentPhase);
  const text = buildSpecificationMarkdown(title, sections);
  return (
    <div className={styles.document}>
      <header>
        <small>MASTER ARCHITECTURE & SPECIFICATION DOCUMENT</small>
        <h1>{title}</h1>
        <p className={styles.keys}>
          <CopyButton text={text} label="Copy Document MD" copiedLabel="Copied Full Document!" />
          <Button
            variant="default"
            leftSection={<Download size={18} aria-hidden />}
            onClick={() => downloadText(file, text, markdownType)}
          >
            Export .MD
          </Button>
          <Button variant="default" leftSection={<Printer size={18} aria-hidden />} onClick={() => window.print()}>
            Print / PDF
          </Button>
        </p>
        <dl>
          <dt>Target Application:</dt>
          <dd>Tolvenu OS Multi-Tenant SaaS</dd>
          <dt>Architecture Stage:</dt>
          <dd>{stage}</dd>
          <dt>Hand-off Status:</dt>
          <dd>Ready for AI Coder / Dev Execution</dd>
        </dl>
      </header>
      {sections.map(({ id, title, category, summary, content, codeSnippet }) => (
        <article key={id} id={`section-${id}`}>
          <p>
            <StateBadge>SECTION #{id}</StateBadge> <StateBadge>{category}</StateBadge>
          </p>
          <h2>{title}</h2>
          <p className={styles.quoted}>{summary}</p>
          {content && <p className={styles.asTyped}>{content.trim()}</p>}
          {codeSnippet && <pre>{codeSnippet.trimStart()}</pre>}
        </article>
      ))}
    </div>
  );
}
