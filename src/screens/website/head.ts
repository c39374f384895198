/** What stands in the document's head: read by search engines, shown in tabs and where an address is shared. */
import { useEffect } from "react";

export interface PageHead {
  title: string;
  description: string;
  /** The address under which the page is to be found, whole. */
  canonical: string;
}

/** For the pages that have an address of their own. */
export function useHead({ title, description, canonical }: PageHead): void {
  useEffect(() => {
    document.title = title;
    setMeta("name", "description", description);
    setCanonical(canonical);
  }, [title, description, canonical]);
}

export const setMeta = (attribute: "name" | "property", key: string, content: string): void =>
  theOne(`meta[${attribute}="${key}"]`, "meta", { [attribute]: key }).setAttribute("content", content);

export const setCanonical = (address: string): void =>
  theOne('link[rel="canonical"]', "link", { rel: "canonical" }).setAttribute("href", address);

export function setStructuredData(data: object): void {
  const id = "festiqo-schema-jsonld";
  // Written into a script element, where "</script>" would end it.
  const text = JSON.stringify(data).replace(/</g, "\\u003c");
  theOne(`#${id}`, "script", { id, type: "application/ld+json" }).textContent = text;
}

/** The first element that fits, whoever has put it there, or a new one. */
function theOne(selector: string, tag: string, attributes: Record<string, string>): Element {
  const found = document.head.querySelector(selector);
  if (found) return found;
  const made = document.createElement(tag);
  for (const [name, value] of Object.entries(attributes)) made.setAttribute(name, value);
  document.head.append(made);
  return made;
}
