export interface SpecSection {
  /** Unique over all phases. */
  id: number;
  slug: string;
  title: string;
  category: string;
  summary: string;
  keyTakeaways: readonly string[];
  diagramType?: string;
  promptSnippet?: string;
  content?: string;
  codeSnippet?: string;
  language?: string;
}

/** Of a code sample that names none. */
export const usualLanguage = "typescript";
