/** What the front page says first. It stands there as soon as the page's first lines of code have arrived. */
import styles from "./firstWords.module.css";

export const firstWords = {
  title: "Internet jaye, bill nahi rukta.",
  line: "Bill, udhaar, stock aur restaurant ke tables, ek hi counter par. Network ho ya na ho, galla chalta rehta hai.",
};

export function showFirstWords(root: HTMLElement): void {
  const words = document.createElement("div");
  words.className = `${styles.words} ${styles.alone}`;
  const title = document.createElement("h1");
  const line = document.createElement("p");
  title.textContent = firstWords.title;
  line.textContent = firstWords.line;
  words.append(title, line);
  root.replaceChildren(words);
}
