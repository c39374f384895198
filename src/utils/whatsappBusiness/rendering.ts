import { fillPlaceholders } from "../../shared/placeholders.ts";
import type { TemplateVariables, WhatsAppTemplate } from "./types.ts";

/** The names of a text's "{{placeholders}}", each once. */
export const extractTemplateVariables = (body: string): string[] => [
  ...new Set([...body.matchAll(/\{\{(\w+)\}\}/g)].map(([, name]) => name!)),
];

/** Placeholders without a value stay as they are. */
export const renderTemplateBody = ({ body }: Pick<WhatsAppTemplate, "body">, variables: TemplateVariables): string =>
  fillPlaceholders(
    body,
    Object.entries(variables).map(([name, value]) => [`{{${name}}}`, String(value ?? "")] as const),
  );
