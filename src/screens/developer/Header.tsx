/*
 * Draws the bar above the developer mode: the product name with the title of the current phase,
 * the phase tabs, the search field and three buttons. It holds no state of its own. Values come in
 * through the props, and each action goes straight back to the parent, which decides what it
 * means. The labels and titles of the phases are read from the shared `phases` table.
 */
import { Button } from "@mantine/core";
import { FileText, Sparkles, Terminal } from "lucide-react";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import { BrandLogo } from "../../ui/page/BrandLogo.tsx";
import styles from "./Developer.module.css";
import { allPhases, phases, type SpecPhase } from "./phases.ts";

/**
 * Values and their setters come in pairs, and the parent must pass the new value back down;
 * otherwise the tabs, the search field and the toggle stay as they were.
 */
interface HeaderProps {
  searchQuery: string;
  setSearchQuery(query: string): void;
  currentPhase: SpecPhase;
  setCurrentPhase(phase: SpecPhase): void;
  isFullDocument: boolean;
  onToggleFullDocument(): void;
  onOpenAiAssistant(): void;
  onOpenMasterPrompt(): void;
}

/**
 * Worked out once when the module loads. A phase without `hasTab` can still be the current one:
 * its title is shown, though no tab stands for it.
 */
const tabs = allPhases.filter((phase) => phases[phase].hasTab);

export function DevSpecHeader(props: HeaderProps) {
  return (
    <header className={styles.header}>
      <BrandLogo variant="icon-only" size={32} />
      <p title="Multi-Tenant SaaS POS & Accounting Product, Client App Shell & Dashboard">
        <b>TOLVENU OS</b>
        <small>{phases[props.currentPhase].title}</small>
      </p>
      <Tabs
        label="Phase"
        items={tabs.map((value) => ({ value, label: phases[value].name }))}
        value={props.currentPhase}
        onChange={props.setCurrentPhase}
      />
      <SearchBox
        value={props.searchQuery}
        placeholder="Search specification sections..."
        onChange={props.setSearchQuery}
      />
      <Button
        variant="subtle"
        color="gray"
        title="Ask Gemini AI"
        leftSection={<Sparkles size={18} aria-hidden />}
        onClick={props.onOpenAiAssistant}
      >
        Ask AI
      </Button>
      <Button
        variant={props.isFullDocument ? "light" : "subtle"}
        color={props.isFullDocument ? "accent" : "gray"}
        title="Toggle Continuous Master Document View"
        aria-pressed={props.isFullDocument}
        leftSection={<FileText size={18} aria-hidden />}
        onClick={props.onToggleFullDocument}
      >
        {props.isFullDocument ? "Section View" : "Full Doc"}
      </Button>
      <Button
        title="Get Master Prompt for Google AI Studio / Gemini"
        leftSection={<Terminal size={18} aria-hidden />}
        onClick={props.onOpenMasterPrompt}
      >
        Get Master Prompt
      </Button>
    </header>
  );
}
